// Mobile networks and VPNs carry packets of as little as 1280 bytes. Some drop larger ones, and their notices
// to the sender are filtered, so a long message would never arrive.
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
