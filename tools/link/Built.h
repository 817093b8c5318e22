// Paths of this build's programs and files, for tests and benchmarks.
#pragma once

namespace Built {

extern const char* const Server;       // the game server's program
extern const char* const Game;         // the game's program
extern const char* const ClientConfig; // the file with the settings that the server sends to clients

} // namespace Built
