#include "tools/online/Comparison.h"

#include "core/GameState.h"

void Comparison::NoteOnce(const std::string& text, const std::string& about)
{
    if (noted.insert(about).second)
        disagreements.push_back(text);
}

void Comparison::NoteDifference(int round, size_t place, const std::string& what)
{
    const std::string text = fmt::format("round {}, fighter {}: {}", round, place, what);
    NoteOnce(text, text);
}

bool Comparison::HasLasted(const std::string& what, bool differs, double longest)
{
    if (!differs) {
        since.erase(what);
        return false;
    }
    return now - since.try_emplace(what, now).first->second > longest;
}

void Comparison::Update(double time, const Snapshots& snapshots)
{
    const double before = std::exchange(now, time);
    CountActs(snapshots);
    const bool isPlayed = std::all_of(snapshots.begin(), snapshots.end(), [&](const Snapshot* one) {
        return one->state == int(GameState::Playing) && !one->isSettled && one->round == snapshots[0]->round;
    });
    playedFor = isPlayed ? playedFor + now - before : 0.0;
    longestRound = std::max(longestRound, playedFor);
    if (isPlayed) {
        for (size_t place = 0; place < Places; ++place)
            CompareFighter(place, snapshots);
        CompareThings(snapshots);
    } else {
        if (std::any_of(snapshots.begin(), snapshots.end(),
                        [](const Snapshot* one) { return one->state != int(GameState::Menu); }))
            since.clear();
        for (auto& trail : trails)
            trail.clear();
        recentFrames.clear();
        CompareScores(snapshots);
    }
    // A client's result of the round is what it shows in the first frame after play, because the last hit may
    // end the round in the same frame.
    bool hasEnded = false;
    for (size_t i = 0; i < views.size(); ++i) {
        const bool isInPlay = snapshots[i]->state == int(GameState::Playing);
        if (isInPlay || views[i].isInPlay)
            views[i].atEnd = *snapshots[i];
        hasEnded |= std::exchange(views[i].isInPlay, isInPlay) && !isInPlay;
    }
    if (hasEnded &&
        std::none_of(views.begin(), views.end(), [](const View& view) { return view.isInPlay; })) {
        EndRound();
        NoteMissedActs();
    }
}

void Comparison::RemoveClient(size_t client)
{
    views.erase(views.begin() + long(client));
    since.clear();
    recentFrames.clear();
    restDistances = {};
}

void Comparison::SkipFrame()
{
    isWhole = wasWhole = areAllWhole = false; // the client may not have seen all deaths
    since.clear();
}

// Compares on which fighter the circle wipe closes after the round, and the points on the scores. The points
// count up for a while, so they may differ for some time.
void Comparison::CompareScores(const Snapshots& snapshots)
{
    constexpr double longest = 2.0;
    for (size_t i = 1; i < snapshots.size(); ++i) {
        const int here = snapshots[0]->focus, there = snapshots[i]->focus;
        const std::string focus = fmt::format("focus {}", i);
        if (HasLasted(focus, wasWhole && here > -2 && there > -2 && here != there, patience))
            NoteOnce(
                fmt::format("round {}: the final wipe closes on fighter {} on client 0, on {} on client {}",
                            snapshots[0]->round, here, there, i),
                focus);
        for (size_t place = 0; place < Places; ++place) {
            const int own = snapshots[0]->points[place], its = snapshots[i]->points[place];
            const std::string key = fmt::format("points {} {}", place, i);
            if (HasLasted(key, own >= 0 && its >= 0 && own != its, longest))
                NoteOnce(
                    fmt::format("round {}: {} points for fighter or team {} on client 0, {} on client {}",
                                snapshots[0]->round, own, place, its, i),
                    key);
        }
    }
}

void Comparison::EndRound()
{
    const Snapshot& first = views[0].atEnd;
    const bool isNext = std::exchange(lastRound, first.round) + 1 == first.round;
    // If a client was away, client 0 may already have loaded the next level when the comparison went on.
    const bool isRepeated = std::exchange(lastLevel, isWhole ? first.level : "") == first.level;
    if (isWhole && isRepeated && isNext)
        disagreements.push_back(
            fmt::format("round {}: the level {} is played twice in a row", first.round, first.level));
    for (size_t i = 1; i < views.size(); ++i) {
        const Snapshot& other = views[i].atEnd;
        if (!isWhole && first.round != other.round)
            continue; // a client that was away may have missed the round
        if (first.round != other.round)
            disagreements.push_back(
                fmt::format("client 0 played round {}, client {} round {}", first.round, i, other.round));
        if (isWhole && std::string_view(first.level) != other.level)
            disagreements.push_back(fmt::format("round {}: client 0 played {}, client {} {}", first.round,
                                                first.level, i, other.level));
        for (size_t place = 0; place < Places; ++place) {
            const Snapshot::Fighter &a = first.fighters[place], &b = other.fighters[place];
            auto same = [&](const char* what, int own, int its) {
                if (own != its)
                    NoteDifference(
                        first.round, place,
                        fmt::format("{} {} on client 0, {} on client {} at the end", what, own, its, i));
            };
            if (isWhole) {
                same("deaths", a.deaths, b.deaths);
                same("killer", a.killer, b.killer);
            }
            same("score", a.total, b.total);
        }
    }
    noted.clear();
    wasWhole = std::exchange(isWhole, true);
}

void Comparison::Finish(const Snapshots& snapshots)
{
    for (size_t i = 1; i < snapshots.size(); ++i) {
        if (snapshots[i]->winner != snapshots[0]->winner)
            disagreements.push_back(fmt::format("winner {} on client 0, {} on client {}",
                                                snapshots[0]->winner, snapshots[i]->winner, i));
        if (std::string_view(snapshots[i]->title) != snapshots[0]->title ||
            snapshots[i]->best != snapshots[0]->best)
            disagreements.push_back(fmt::format("title {}, best player {} on client 0; {}, {} on client {}",
                                                snapshots[0]->title, snapshots[0]->best, snapshots[i]->title,
                                                snapshots[i]->best, i));
        for (size_t place = 0; place < Places; ++place) {
            const Snapshot::Fighter &first = snapshots[0]->fighters[place],
                                    &other = snapshots[i]->fighters[place];
            if (first.total != other.total)
                disagreements.push_back(fmt::format("fighter {}: score {} on client 0, {} on client {}",
                                                    place, first.total, other.total, i));
            if (std::string_view(first.awards) != other.awards)
                disagreements.push_back(fmt::format("fighter {}: awards {} on client 0, {} on client {}",
                                                    place, first.awards, other.awards, i));
        }
    }
}
