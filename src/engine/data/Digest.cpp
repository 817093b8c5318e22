#include "engine/data/Digest.h"

#include <fmt/ranges.h>
#include <openssl/evp.h>

std::string Md5(std::string_view bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr);
    return fmt::format("{:02x}", fmt::join(digest, digest + size, ""));
}
