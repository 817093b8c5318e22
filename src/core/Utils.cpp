#include "core/Utils.h"

#include "engine/data/Digest.h"
#include "engine/data/Letters.h"
#include "engine/data/StoredFiles.h"
#include "engine/ui/Graphic.h"

#include <stdexcept>

namespace {

std::tm LocalTime(std::time_t seconds)
{
    std::tm local{};
    localtime_r(&seconds, &local);
    return local;
}

void AppendUtf8(std::string& text, uint32_t point)
{
    if (point < 0x80) {
        text += char(point);
    } else if (point < 0x800) {
        text += {char(0xc0 | point >> 6), char(0x80 | (point & 0x3f))};
    } else if (point < 0x10000) {
        text += {char(0xe0 | point >> 12), char(0x80 | (point >> 6 & 0x3f)), char(0x80 | (point & 0x3f))};
    } else {
        text += {char(0xf0 | point >> 18), char(0x80 | (point >> 12 & 0x3f)),
                 char(0x80 | (point >> 6 & 0x3f)), char(0x80 | (point & 0x3f))};
    }
}

} // namespace

int64_t Utils::GetTimestampSeconds()
{
    return GetTimestampMiliseconds() / 1000;
}

int64_t Utils::GetTimestampMiliseconds()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Utils::SetCurrentServerTime(int time)
{
    ServerTime = time;
    ServerTimeDelta = int(GetTimestampSeconds() - time);
}

std::tm Utils::GetServerTimeLocalDateTime()
{
    return LocalTime(std::time_t(GetTimestampSeconds() - ServerTimeDelta));
}

int64_t Utils::GetLocalLeftTimeSeconds(std::tm when)
{
    when.tm_isdst = -1;
    return int64_t(std::mktime(&when)) - GetTimestampSeconds();
}

std::string Utils::GetTimeFormat00_00_00(float time, std::string_view split)
{
    int minutes = int(time) / 60;
    int seconds = int(time - 60.0f * float(minutes));
    int hundredths = int((time - std::trunc(time)) * 100.0f);
    return fmt::format("{:02}{}{:02}{}{:02}", minutes, split, seconds, split, hundredths);
}

std::string Utils::GetTimeFormat00_00(int second, std::string_view split)
{
    return fmt::format("{:02}{}{:02}", second / 60, split, second % 60);
}

int64_t Utils::GetDirectorySize(const std::filesystem::path& dir)
{
    std::error_code error;
    int64_t bytes = 0;
    for (auto& entry : std::filesystem::directory_iterator(dir, error))
        if (entry.is_regular_file(error))
            bytes += int64_t(entry.file_size(error));
    return bytes;
}

std::string Utils::ProcessTextStrByMaxWidth(Text* text, const std::string& str, float width)
{
    if (!text)
        return str;
    // The widget knows its font and size, so it does the measuring.
    std::string shown = std::exchange(text->text, {});
    size_t fits = 0;
    for (size_t end = 1; end <= str.size(); ++end) {
        bool isWithinLetter = end < str.size() && (uint8_t(str[end]) & 0xc0) == 0x80;
        if (isWithinLetter)
            continue;
        text->text = str.substr(0, end);
        if (text->PreferredWidth() > width)
            break;
        fits = end;
    }
    text->text = std::move(shown);
    return fits == str.size() ? str : str.substr(0, fits) + "...";
}

std::string Tools::GetMD5HashFromFile(const std::filesystem::path& path)
{
    std::string problem;
    if (std::optional<std::string> bytes = StoredFiles::Read(path, &problem))
        return Md5(*bytes);
    throw std::runtime_error("GetMD5HashFromFile() fail,error:" + problem);
}

std::tm Tools::GetDateTime(int64_t timeStamp)
{
    return LocalTime(std::time_t(timeStamp / 1000));
}

std::string StringUnicodeHelper::StringToUnicode(std::string_view text)
{
    std::string hex;
    for (char16_t unit : ToUtf16(text))
        hex += fmt::format("u{:04x}", uint16_t(unit));
    return hex;
}

std::string StringUnicodeHelper::UnicodeToString(std::string_view text)
{
    std::string result;
    uint32_t high = 0; // first half of a surrogate pair
    for (size_t at = text.find('u'); at != std::string_view::npos; at = text.find('u', at + 1)) {
        auto unit = uint32_t(std::strtoul(std::string(text.substr(at + 1, 4)).c_str(), nullptr, 16));
        if (unit >= 0xd800 && unit < 0xdc00) {
            high = unit;
        } else if (unit >= 0xdc00 && unit < 0xe000 && high) {
            AppendUtf8(result, 0x10000 + ((high - 0xd800) << 10) + (unit - 0xdc00));
            high = 0;
        } else {
            AppendUtf8(result, unit);
        }
    }
    return result;
}
