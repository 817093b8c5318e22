// PCG32 (O'Neill), with 64 bits of state. Ranges are computed by multiplication, so that each number takes
// exactly one step of the generator.
#include "engine/data/Random.h"

#include "engine/Maths.h"

Random& Random::Synced()
{
    static Random stream(1);
    return stream;
}

Random& Random::Effects()
{
    static Random stream(2);
    return stream;
}

Random& Random::Local()
{
    static Random stream(3);
    return stream;
}

void Random::Seed(int32_t seed)
{
    state = 0;
    Next();
    state += uint32_t(seed);
    Next();
}

uint32_t Random::Next()
{
    uint64_t old = state;
    state = old * 6364136223846793005ull + 1442695040888963407ull;
    uint32_t mixed = uint32_t(((old >> 18) ^ old) >> 27);
    uint32_t turn = uint32_t(old >> 59);
    return (mixed >> turn) | (mixed << ((32 - turn) & 31));
}

int Random::Range(int from, int to)
{
    uint32_t bits = Next();
    if (to <= from)
        return from;
    uint64_t span = uint64_t(int64_t(to) - from);
    return int(from + int64_t((span * bits) >> 32));
}

float Random::Range(float from, float to)
{
    float drawn = from + (to - from) * Unit();
    return drawn < to || to <= from ? drawn : std::nextafter(to, from);
}

Vec2 Random::InCircle()
{
    Vec2 way = OnCircle(); // drawn first: within one expression, the order would depend on the compiler
    return way * std::sqrt(Unit());
}

Vec2 Random::OnCircle()
{
    float angle = Unit() * 2.0f * Pi;
    return {std::cos(angle), std::sin(angle)};
}
