// What tests and benchmarks start or read of this build and its sources.
#pragma once

namespace Built {

extern const char* const Server;       // the program
extern const char* const Game;         // the program
extern const char* const ClientConfig; // the file from which the server tells clients their settings

} // namespace Built
