// Small settings that outlive the run, by key. Each change is on the disk a moment later.
#pragma once

#include "engine/Common.h"

namespace StoredSettings {

bool Has(std::string_view key);
int GetInt(std::string_view key, int otherwise = 0);
std::string GetText(std::string_view key, std::string_view otherwise = {});
void SetInt(std::string_view key, int value);
void SetInts(const std::vector<std::pair<std::string, int>>& values); // all at once, or none
void SetText(std::string_view key, std::string_view value);
void Remove(std::string_view key);
void Finish(); // before the program may end: also what a full disk has refused, if there is room now

} // namespace StoredSettings
