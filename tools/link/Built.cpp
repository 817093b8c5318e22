// The only file that is compiled with this checkout's paths: the others' objects are good for any.
#include "tools/link/Built.h"

const char* const Built::Server = SERVER_PROGRAM;
const char* const Built::Game = GAME_PROGRAM;
const char* const Built::ClientConfig = CLIENT_CONFIG;
