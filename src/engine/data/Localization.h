// The texts that players read, by term. Each language is one entry of content:
//
//     language ChineseSimplified code=zh-CN
//         ui_bot="机器人"
#pragma once

#include "engine/Common.h"

namespace Localization {

// The text in the current language; empty when there is none, which is logged once for each term.
std::string Text(std::string_view term);
// The text in a named language, whichever is current; empty when there is none.
std::string TextIn(std::string_view language, std::string_view term);

bool Has(std::string_view language);
std::vector<std::string> Languages();

// The current language, by name ("English") or by code ("en"). One that content lacks changes nothing and
// answers false. English is current until somebody chooses.
std::string CurrentLanguage();
std::string CurrentCode();
bool SetLanguage(std::string_view name);
bool SetLanguageCode(std::string_view code);
std::string NameOfCode(std::string_view code); // empty when no language has it

// Grows with each change of language, for those who show texts.
uint32_t Changes();

// The language that the device is set to, such as "English" or "ChineseSimplified".
std::string DeviceLanguage();
void SetDeviceLanguage(std::string_view name);

} // namespace Localization
