// The only file that is compiled with this checkout's paths, so that ccache can share all other objects
// between checkouts.
#include "tools/link/Built.h"

const char* const Built::Server = SERVER_PROGRAM;
const char* const Built::Game = GAME_PROGRAM;
const char* const Built::ClientConfig = CLIENT_CONFIG;
