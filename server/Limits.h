// What one player may do at most, and what is kept of him. An honest one never notices: each limit keeps
// somebody else's line, screen or disk free. How often each kind of message may come is in Handlers.h, and
// what depends on the machine or on the house's rules in Settings.h.
#pragma once

#include "engine/data/Allowance.h"

namespace Limits {

// So much a second, and so much at once when he has saved it up.
constexpr Allowance Answers{32'000, 1'000'000};  // bytes that he asks for
constexpr Allowance Deeds{8000, 16'000};         // bytes that all in a match receive of one fighter
constexpr Allowance Voice{55, 50};               // packets; live sound has 50 a second
constexpr Allowance ClipPieces{64, 256};         // that he fetches, of 4 KB
constexpr Allowance WorldLines{1, 5};            // all players hear them
constexpr Allowance AllWorldLines{5, 20};        // of all players together
constexpr Allowance StrangersLines{2, 20};       // that he is sent
constexpr Allowance StrangersCards{1.0 / 60, 5}; // on his screen: who likes, follows or invites him
constexpr Allowance Returns{0.2, 60};            // logins to one account: each is sent all that it knows
constexpr Allowance Newcomers{1.0 / 60, 30};     // accounts from one address: they are kept for ever

// Whom he follows, and who follows him: both lists go into one packet. Strangers leave room for
// those whom he follows himself, here and among his letters.
constexpr size_t Idols = 200, Fans = 400, StrangersAmongFans = 300;
constexpr size_t Letters = 100, StrangersLetters = 50; // that wait for him
constexpr int WaitingLettersOfOne = 50;                // that he has written

constexpr size_t LongestName = 64, LongestLine = 300; // in bytes; clients cut theirs earlier
constexpr size_t Clips = 4, ClipsOfAll = 1000, LargestClip = 256 * 1024;
constexpr double ClipLifetime = 300; // s

} // namespace Limits
