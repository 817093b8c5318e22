#include "engine/data/Localization.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"

#include <SDL.h>
#include <set>

namespace {

const ContentTexts languages("language");

std::string current = "English";
std::string device;
uint32_t changes = 1;

// Our names for the device's two-letter language codes.
constexpr std::pair<std::string_view, std::string_view> LanguageNames[] = {
    {"en", "English"}, {"ja", "Japanese"}, {"zh", "ChineseSimplified"},
    {"ko", "Korean"},  {"de", "German"},   {"fr", "French"},
    {"it", "Italian"}, {"es", "Spanish"},  {"pt", "Portuguese"},
    {"tr", "Turkish"}, {"pl", "Polish"},   {"nl", "Dutch"},
};

std::string AskDevice()
{
    std::string name = "English";
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
        std::string_view language = locales->language ? locales->language : "";
        std::string_view country = locales->country ? locales->country : "";
        for (auto& [code, known] : LanguageNames)
            if (language == code)
                name = known;
        if (language == "zh" && (country == "TW" || country == "HK" || country == "MO"))
            name = "ChineseTraditional";
        SDL_free(locales);
    }
    return name;
}

} // namespace

std::string Localization::Text(std::string_view term)
{
    const Value* table = Library::Find("language", current);
    if (table && table->Has(term))
        return (*table)[term].AsText();
    static std::set<std::pair<std::string, std::string>> logged; // languages and their missing terms
    if (!term.empty() && logged.emplace(current, term).second)
        Log::Warning("There is no text for {0} in {1}", term, current);
    return {};
}

std::string Localization::TextIn(std::string_view language, std::string_view term)
{
    const Value* table = Library::Find("language", language);
    return table ? (*table)[term].AsText() : std::string();
}

bool Localization::Has(std::string_view language)
{
    return Library::Find("language", language);
}
std::vector<std::string> Localization::Languages()
{
    return Library::Names("language");
}

std::string Localization::CurrentLanguage()
{
    return current;
}
std::string Localization::CurrentCode()
{
    return TextIn(current, "code");
}

bool Localization::SetLanguage(std::string_view name)
{
    if (!Has(name))
        return false;
    if (current != name) {
        current = name;
        ++changes;
    }
    return true;
}

bool Localization::SetLanguageCode(std::string_view code)
{
    return SetLanguage(NameOfCode(code));
}

std::string Localization::NameOfCode(std::string_view code)
{
    for (const std::string& language : Languages())
        if (!code.empty() && TextIn(language, "code") == code)
            return language;
    return {};
}

uint32_t Localization::Changes()
{
    return changes;
}

std::string Localization::DeviceLanguage()
{
    if (device.empty())
        device = AskDevice();
    return device;
}

void Localization::SetDeviceLanguage(std::string_view name)
{
    device = name;
}
