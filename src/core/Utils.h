// Time stamps, texts and files: small helpers that belong to no one part of the game.
#pragma once

#include "engine/Common.h"

#include <chrono>
#include <ctime>
#include <filesystem>

class Text;

// The server's clock, estimated from the local one. All times are seconds since 1970.
struct Utils {
    static int64_t GetTimestampSeconds();
    static int GetTimestampSecondsInt() { return int(GetTimestampSeconds()); }
    static int64_t GetTimestampMiliseconds();
    static double GetTimestampMilisecondsD() { return double(GetTimestampMiliseconds()); }

    static void SetCurrentServerTime(int time);
    static int GetServerTimestampSeconds() { return int(GetTimestampSeconds() - ServerTimeDelta); }
    static bool IsServerTimeValid() { return GetTimestampSeconds() - ServerTime == ServerTimeDelta; }
    static std::tm GetServerTimeLocalDateTime(); // its year, month, day ... are the parts by the same names
    static int64_t GetLocalLeftTimeSeconds(std::tm when);

    static std::string GetTimeFormat00_00_00(float time,
                                             std::string_view split); // minutes, seconds, hundredths
    static std::string GetTimeFormat00_00(int second, std::string_view split);

    static int64_t GetDirectorySize(
        const std::filesystem::path& dir); // its own files, not those of folders in it

    // The text as the widget can show it within the width: what doesn't fit becomes "...".
    static std::string ProcessTextStrByMaxWidth(Text* text, const std::string& str, float width);

    static inline int ServerTime = 0;
    static inline int ServerTimeDelta = 0; // how far the local clock is ahead
};

struct Tools {
    static std::string GetMD5HashFromFile(const std::filesystem::path& path); // throws when it can't be read
    static int IsChineseChar(std::string_view text) { return int(text.size()); } // bytes in UTF-8
    static std::tm GetDateTime(int64_t timeStamp); // from milliseconds, in local time
};

// Text as hex: each UTF-16 unit is "u" and four digits.
struct StringUnicodeHelper {
    static std::string StringToUnicode(std::string_view text);
    static std::string UnicodeToString(std::string_view text);
};
