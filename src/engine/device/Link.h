#pragma once

#include "engine/Common.h"

// Shows a page in the device's browser. Only of the web: an address may come from outside. False: it can't.
bool OpenLink(const std::string& address);
