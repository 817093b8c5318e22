#include "engine/object/Ref.h"

#include <deque>

namespace {
struct Lines {
    std::deque<Lifeline> all;
    std::vector<Lifeline*> free;
};
// Never destroyed: references in static storage may still be read while the program exits.
Lines& AllLines()
{
    static Lines& lines = *new Lines;
    return lines;
}
} // namespace

Lifeline* Lifeline::Take()
{
    Lines& lines = AllLines();
    if (lines.free.empty())
        return &lines.all.emplace_back();
    Lifeline* line = lines.free.back();
    lines.free.pop_back();
    return line;
}

void Lifeline::GiveBack(Lifeline* line)
{
    ++line->birth;
    ++line->life;
    line->copy = 0;
    AllLines().free.push_back(line);
}

void Living::EndReferences()
{
    if (lifeline)
        Lifeline::GiveBack(lifeline);
    lifeline = nullptr;
}
