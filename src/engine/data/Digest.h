#pragma once

#include "engine/Common.h"

// Returns the MD5 digest as 32 lower-case hex digits. It reveals damage, but no forgery.
std::string Md5(std::string_view bytes);
