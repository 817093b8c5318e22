// The texts that players read, by term. Each language is one entry of content:
//
//     language ChineseSimplified code=zh-CN
//         ui_bot="机器人"
#pragma once

#include "engine/Common.h"

namespace Localization {

// Returns the text in the current language. If there is none, returns an empty one and logs it
// once for each term.
std::string Text(std::string_view term);
// Returns the text in the given language; empty if there is none.
std::string TextIn(std::string_view language, std::string_view term);

bool Has(std::string_view language);
std::vector<std::string> Languages();

// The current language, by name ("English") or by code ("en"). At first it is English. The setters change
// nothing and return false if content doesn't have the language.
std::string CurrentLanguage();
std::string CurrentCode();
bool SetLanguage(std::string_view name);
bool SetLanguageCode(std::string_view code);
std::string NameOfCode(std::string_view code); // empty when no language has it

// Incremented when the language changes, so that displayed texts can be updated.
uint32_t Changes();

// The language that the device is set to, such as "English" or "ChineseSimplified". Tests can set
// another one.
std::string DeviceLanguage();
void SetDeviceLanguage(std::string_view name);

} // namespace Localization
