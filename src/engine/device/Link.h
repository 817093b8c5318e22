#pragma once

#include "engine/Common.h"

// Opens a page in the device's browser. Only accepts web addresses, since they may come from a server.
// Returns false if it fails.
bool OpenLink(const std::string& address);
