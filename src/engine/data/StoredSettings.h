// Small settings by key that are kept between runs. Each change is written to disk in the background.
#pragma once

#include "engine/Common.h"

namespace StoredSettings {

bool Has(std::string_view key);
int GetInt(std::string_view key, int otherwise = 0);
std::string GetText(std::string_view key);
void SetInt(std::string_view key, int value);
void SetInts(const std::vector<std::pair<std::string, int>>& values); // in a single write
void SetText(std::string_view key, std::string_view value);
void Remove(std::string_view key);
void Finish(); // call it before the program may end; retries failed writes

} // namespace StoredSettings
