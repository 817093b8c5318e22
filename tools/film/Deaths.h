// Films the first death of each kind in the given matches, from 1 second before it to 1.5 seconds after it,
// with its sound. `apart` is the time between two pictures in seconds. Returns false if a file can't be
// saved, or without a graphics device or mixer.
#pragma once

#include <filesystem>

struct MatchOptions;

bool FilmDeaths(const MatchOptions& options, const std::filesystem::path& folder, double apart);
