// Limits on what one client may send, and on what is stored for it. Normal clients never reach them; they
// protect other players and the server from abuse. Limits that an operator may want to change are in
// server/Settings.h.
#pragma once

#include "engine/data/Allowance.h"

#include <cstddef>

namespace Limits {

// Messages per second for what players do by hand. More can only come from a modified client, and are
// dropped. After a stalled connection recovers, the messages of up to HeldUpSeconds may arrive at once.
constexpr int ByHand = 5, HeldUpSeconds = 8;

// The first number is the amount per second, the second how much can be saved up.
constexpr Allowance Messages{1500, 6000};         // messages; a host with five bots sends 500 a second
constexpr Allowance Answers{32'000, 1'000'000};   // bytes of replies
constexpr Allowance RelayedActions{8000, 16'000}; // bytes of actions relayed to a match, for each fighter
constexpr Allowance Voice{55, 50};                // packets of voice chat; live sound has 50 a second
constexpr Allowance ClipPieces{64, 256};          // downloaded pieces of voice clips
constexpr Allowance WorldLines{1, 5};             // lines in the world chat
constexpr Allowance AllWorldLines{5, 20};         // lines in the world chat, from all players together
constexpr Allowance MessagesFromStrangers{2, 20}; // private messages from players one doesn't follow
// Notifications about players one doesn't follow. After a match, each of the five others may like and follow
// the player, and then invite them.
constexpr Allowance NoticesFromStrangers{1.0 / 60, 15};
constexpr Allowance Logins{0.2, 60};               // logins to one account; each one sends much data
constexpr Allowance NewAccounts{0.1, 60};          // new accounts from one IP address; they are kept for ever
constexpr Allowance UnknownClientLogLines{20, 20}; // log lines about unknown clients

// How many accounts a player can follow (idols) and be followed by (fans). Both lists must fit into one
// packet. The lower limits for strangers keep places free for accounts that the player follows.
constexpr size_t Idols = 200, Fans = 400, StrangersAmongFans = 300;
// Private messages that wait for one addressee, and those that one sender may have waiting.
constexpr size_t WaitingMessages = 100, WaitingFromStrangers = 50;
constexpr int WaitingFromOneSender = 50;
constexpr int64_t WaitingMessagesCountFor = 30LL * 24 * 3600 * 1000; // ms; then the sender may write more
constexpr size_t SearchResults = 50, LeaderboardPlayers = 100;

constexpr size_t LongestName = 64, LongestLine = 300, LongestDevice = 128; // bytes; clients cut longer ones
// Voice clips that are kept of one player, and of all; bytes in a clip, and in each piece of it.
constexpr size_t Clips = 4, ClipsOfAll = 1000, LargestClip = 256 * 1024, ClipPiece = 4 * 1024;
constexpr double ClipLifetime = 300; // s

constexpr size_t GuestsPacket = 512, Packet = 8192; // bytes, before and after the login
constexpr size_t SoundPacket = 400;                 // bytes; most have about 60
constexpr size_t Unsent = 256 * 1024;               // bytes; a client with more unsent data is disconnected
constexpr size_t UnsentBeforeSound = 16 * 1024;     // bytes; with more unsent data, voice is dropped

constexpr size_t ActionNumbers = 160; // in each list of an action; the game sends at most 51
constexpr int Discs = 40;             // of one fighter, in play; clients check this
constexpr int Revivals = 5;           // of a fighter in a round

} // namespace Limits
