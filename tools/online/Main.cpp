// Plays whole online matches with real clients and the real server, and compares what the clients show. Each
// client is a process of its own. The tool controls the clock of all of them, frame by frame, so that a match
// runs as fast as the machine can, while messages still take as long as the options say.
//
//     ./dev online --clients 2 --matches 5 --mode golden --delay 100 --jitter 40 --seed 7
//
// Prints one line of JSON for each match. The exit status is 1 if clients showed different things or a match
// didn't end.
//
// With --ignore and a kind of message, the last client ignores such messages about other clients' fighters,
// and the match ends as soon as the comparison notices. "all" tries one kind after another; --ignore without
// a name lists them. The exit status is 1 if a kind wasn't noticed. Several processes can share the kinds:
// --part 2 --parts 3.
#include "engine/data/ContentSources.h"
#include "engine/data/Log.h"
#include "engine/data/Options.h"
#include "tools/online/IgnoredMessage.h"
#include "tools/online/OnlineMatch.h"

namespace {

// Returns whether the clients always showed the same; with --ignore, whether the difference was noticed.
bool PlayMatches(OnlineOptions options)
{
    bool hasPassed = options.ignore.empty();
    for (int i = 0; i < options.matches; ++i, ++options.seed) {
        const Value line = OnlineMatch(options).Play();
        fmt::print("{}\n", line.ToJson());
        std::fflush(stdout);
        if (!options.ignore.empty() && line["isNoticed"].AsBool())
            return true;
        hasPassed = hasPassed && line["disagreements"].Size() == 0;
    }
    return hasPassed;
}

// Plays matches for each kind of message that --ignore selects. Returns whether the comparison noticed them
// all.
bool TestIgnoring(OnlineOptions options)
{
    bool areNoticed = true;
    const std::string wanted = options.ignore;
    const int seed = options.seed;
    int turn = 0;
    for (const IgnoredMessage& message : IgnoredMessage::All())
        if (wanted == message.name || (wanted == "all" && turn++ % options.parts + 1 == options.part)) {
            options.ignore = message.name;
            options.mode = message.mode;
            options.seed = seed + message.seedOffset;
            areNoticed = PlayMatches(options) && areNoticed;
        }
    return areNoticed;
}

} // namespace

int main(int count, char** words)
{
    try {
        OnlineOptions options;
        std::span<const char* const> rest(words + 1, size_t(count - 1));
        if (!rest.empty() && std::string_view(rest.back()) == "--ignore")
            IgnoredMessage::Find(""); // throws, with a list of the names
        ReadOptions(options, rest);
        if (options.clients < 1 || options.clients > Places)
            throw std::runtime_error("--clients must be from 1 to 6");
        if (options.slow < 1.0f || options.slow > 60.0f)
            throw std::runtime_error("--slow must be from 1 to 60");
        if (options.slowClient < 0 || options.slowClient >= options.clients)
            throw std::runtime_error("--slowClient must be from 0 to --clients - 1");
        if (options.part < 1 || options.part > options.parts)
            throw std::runtime_error("--part must be from 1 to --parts");
        if (!options.ignore.empty() && options.ignore != "all")
            IgnoredMessage::Find(options.ignore);
        if (!LoadContentSources())
            return 1;
        return (options.ignore.empty() ? PlayMatches(options) : TestIgnoring(options)) ? 0 : 1;
    } catch (const std::exception& problem) {
        Log::Error("{0}", problem.what());
        return 1;
    }
}
