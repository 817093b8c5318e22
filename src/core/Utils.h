// Small helpers for time stamps, texts and files.
#pragma once

#include "engine/Common.h"

#include <chrono>
#include <ctime>
#include <filesystem>

class Text;

// The local clock, and the server's clock estimated from it. Times are in seconds since 1970, unless the name
// says otherwise.
struct Utils {
    static int64_t GetTimestampSeconds();
    static int GetTimestampSecondsInt() { return int(GetTimestampSeconds()); }
    static int64_t GetTimestampMiliseconds();
    static double GetTimestampMilisecondsD() { return double(GetTimestampMiliseconds()); }

    static void SetCurrentServerTime(int time);
    static int GetServerTimestampSeconds() { return int(GetTimestampSeconds() - ServerTimeDelta); }
    static bool IsServerTimeValid() { return GetTimestampSeconds() - ServerTime == ServerTimeDelta; }
    static std::tm GetServerTimeLocalDateTime(); // server time, in the local time zone
    static int64_t GetLocalLeftTimeSeconds(std::tm when);

    // Formats seconds as minutes, seconds and hundredths, with `split` between them.
    static std::string GetTimeFormat00_00_00(float time, std::string_view split);
    static std::string GetTimeFormat00_00(int second, std::string_view split);

    // Returns the total size in bytes of the files in `dir`, without those in its subfolders.
    static int64_t GetDirectorySize(const std::filesystem::path& dir);

    // Cuts `str` to the part that `text` can show within `width`, and appends "..." if anything was cut.
    static std::string ProcessTextStrByMaxWidth(Text* text, const std::string& str, float width);

    static inline int ServerTime = 0;
    static inline int ServerTimeDelta = 0; // seconds that the local clock is ahead of the server's
};

struct Tools {
    static std::string GetMD5HashFromFile(const std::filesystem::path& path);    // throws if it can't be read
    static int IsChineseChar(std::string_view text) { return int(text.size()); } // length in bytes of UTF-8
    static std::tm GetDateTime(int64_t timeStamp); // from ms since 1970 to local time
};

// Converts text to hex and back. Each UTF-16 code unit becomes "u" and four digits.
struct StringUnicodeHelper {
    static std::string StringToUnicode(std::string_view text);
    static std::string UnicodeToString(std::string_view text);
};
