// What one player may do at most, and what is kept of him. An honest one never notices: each limit keeps
// somebody else's line, screen or disk free. What depends on the machine or on the house's rules is in the
// server's Settings.h.
#pragma once

#include "engine/data/Allowance.h"

#include <cstddef>

namespace Limits {

// What a hand does comes a few times a second at most. More of it, from a client that was tampered with, is
// dropped. When a line stands still, its client waits for so many seconds, and then all comes at once.
constexpr int ByHand = 5, HeldUp = 8;

// So much a second, and so much at once when he has saved it up.
constexpr Allowance Messages{1500, 6000};        // of all kinds; a host with five bots sends 500 a second
constexpr Allowance Answers{32'000, 1'000'000};  // bytes that he asks for
constexpr Allowance Deeds{8000, 16'000};         // bytes that all in a match receive of one fighter
constexpr Allowance Voice{55, 50};               // packets; live sound has 50 a second
constexpr Allowance ClipPieces{64, 256};         // that he fetches
constexpr Allowance WorldLines{1, 5};            // all players hear them
constexpr Allowance AllWorldLines{5, 20};        // of all players together
constexpr Allowance StrangersLines{2, 20};       // that he is sent
constexpr Allowance StrangersCards{1.0 / 60, 5}; // on his screen: who likes, follows or invites him
constexpr Allowance Returns{0.2, 60};            // logins to one account: each is sent all that it knows
constexpr Allowance Newcomers{0.1, 60};          // accounts from one address: they are kept for ever
constexpr Allowance Complaints{20, 20};          // about strangers, in the log

// Whom he follows, and who follows him: both lists go into one packet. Strangers leave room for
// those whom he follows himself, here and among his letters.
constexpr size_t Idols = 200, Fans = 400, StrangersAmongFans = 300;
constexpr size_t Letters = 100, StrangersLetters = 50; // that wait for him
constexpr int WaitingLettersOfOne = 50;                // that he has written
constexpr size_t Found = 50, Best = 100;               // people in an answer

constexpr size_t LongestName = 64, LongestLine = 300, LongestDevice = 128; // in bytes; clients cut theirs
constexpr size_t Clips = 4, ClipsOfAll = 1000, LargestClip = 256 * 1024, ClipPiece = 4 * 1024;
constexpr double ClipLifetime = 300; // s

constexpr size_t GuestsPacket = 512, Packet = 8192; // a guest only says who he is
constexpr size_t SoundPacket = 400;                 // most have some 60 bytes
constexpr size_t Unsent = 256 * 1024;               // that waits for him; who stopped reading is let go
constexpr size_t UnsentBeforeSound = 16 * 1024;     // a line that is behind carries play first

constexpr size_t Numbers = 160; // with one deed; a client that drops many discs at once fills half of it
constexpr int Discs = 40;       // of a fighter; more than anybody ever had
constexpr int Revivals = 5;     // of a fighter in a round

} // namespace Limits
