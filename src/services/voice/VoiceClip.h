// Recorded speech as a file. It begins with Signature, followed by the packets, each after its length
// (2 bytes, little-endian).
#pragma once

#include "engine/Common.h"

class VoiceClip {
public:
    static constexpr std::string_view Signature = "QVC1";
    static constexpr size_t MaxPackets = 60 * 50; // one minute

    VoiceClip() : bytes(Signature) {}
    explicit VoiceClip(std::string file) : bytes(std::move(file)) {}

    bool HasSignature() const { return bytes.starts_with(Signature); }
    void Add(std::string_view packet)
    {
        bytes += char(packet.size() & 0xff);
        bytes += char(packet.size() >> 8);
        bytes += packet;
    }
    // Returns the next packet; empty at the end, or if the file is damaged.
    std::optional<std::string_view> Next()
    {
        const std::string_view rest = std::string_view(bytes).substr(std::min(at, bytes.size()));
        if (rest.size() < 2)
            return std::nullopt;
        const size_t length = uint8_t(rest[0]) | size_t(uint8_t(rest[1])) << 8;
        if (rest.size() < 2 + length)
            return std::nullopt;
        at += 2 + length;
        return rest.substr(2, length);
    }

    std::string bytes;

private:
    size_t at = Signature.size();
};
