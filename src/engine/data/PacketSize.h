// Limits the size of packets. Some mobile networks and VPNs only carry packets of up to 1280 bytes, drop
// larger ones and filter the notice to the sender, so a long message would never arrive.
#pragma once

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

// Keeps the packets of a TCP socket small enough for all networks, in both directions. It must not be
// connected yet. A socket that listens passes this on to its connections.
inline void LimitPackets(int socket)
{
    constexpr int LongestSegment = 1280 - 60; // bytes; the rest is for the headers
    setsockopt(socket, IPPROTO_TCP, TCP_MAXSEG, &LongestSegment, sizeof LongestSegment);
}
