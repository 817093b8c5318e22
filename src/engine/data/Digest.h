#pragma once

#include "engine/Common.h"

// The MD5 digest as 32 lower-case hex digits. Good for telling damage, not for telling forgery.
std::string Md5(std::string_view bytes);
