#include "arena/Hill.h"

#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/VectorExt.h"
#include "engine/data/Random.h"
#include "fighters/Player.h"
#include "settings/SettingsManager.h"

COMPONENT(Hill)

namespace {

constexpr float widthOfHeight = 0.8660254f; // a regular hexagon's width, divided by its height

Color Plus(Color colour, float tint, float alpha)
{
    return {colour.r + tint, colour.g + tint, colour.b + tint, colour.a + alpha};
}

void Blend(SpriteRenderer* sprite, Color towards, float share)
{
    if (sprite)
        sprite->colour = Lerp(sprite->colour, towards, share);
}

} // namespace

void Hill::OnStart()
{
    hillGoalTime = SettingsManager::Instance().goalTimeStart;
    if (hex)
        hex->colour = colorEmpty;
    if (winParticles)
        winParticles->SetStartColor(colorEmpty);
    Start(Reset(0.5f));
}

void Hill::SetLastOwner(int team)
{
    if (team == _lastOwner)
        return;
    _lastOwner = team;
    hillTimer = 0.0f;
    hillGoalTime = std::max(0.9f * hillGoalTime, SettingsManager::goalTimeMin);
}

bool Hill::IsPosInHex(Vec2 pos) const
{
    Vec3 inside =
        VectorExt::RotatePointAroundPivot(ToVec3(pos), Position(), ToEuler(gameObject().Rotation()));
    float dx = std::abs(inside.x - Position().x), dy = std::abs(inside.y - Position().y);
    float b = width * 0.5f, c = height * 0.25f;
    return dx <= b && dy <= 2.0f * c && b * 2.0f * c - dx * c - b * dy >= 0.0f;
}

void Hill::OnFrame()
{
    if (!GameManager::IsPlaying() || hillState == HillState::Captured)
        return;
    CountMembers();
    ShowState();

    float frame = GameClock().delta;
    if (hillState == HillState::Capturing)
        hillTimer += frame;
    else if (hillState == HillState::Empty && hillTimer > 0.0f)
        hillTimer -= 0.5f * frame;
    if (progress)
        progress->gameObject().SetLocalScale(Vec3(hillGoalTime > 0.0f ? hillTimer / hillGoalTime : 0.0f));
    if (hillTimer >= hillGoalTime)
        Capture();
}

void Hill::CountMembers()
{
    teamMembersInRange = {};
    for (const Player* player : GameManager::Instance().players)
        if (!player->IsDead() && player->team >= Teams::None && player->team <= Teams::Two &&
            IsPosInHex(player->Position2D()))
            ++teamMembersInRange[size_t(player->team)];

    int one = teamMembersInRange[Teams::One], two = teamMembersInRange[Teams::Two];
    if (one > 0 && two > 0) {
        hillState = HillState::Contested;
    } else if (one + two == 0) {
        hillState = HillState::Empty;
    } else {
        if (hillState == HillState::Empty && hillAnimator)
            hillAnimator->SetTrigger("Pulse");
        hillState = HillState::Capturing;
        SetLastOwner(one > two ? Teams::One : Teams::Two);
    }
}

void Hill::ShowState()
{
    float frame = GameClock().delta;
    if (hillState == HillState::Capturing) {
        Color team = ColorManager::Instance().teamColors[size_t(_lastOwner)];
        Blend(hex, Plus(team, -0.5f, -0.8f), 4.0f * frame);
        Blend(progress, Plus(team, 0.0f, -0.8f), 4.0f * frame);
        if (winParticles)
            winParticles->SetStartColor(team);
    } else if (hillState == HillState::Contested) {
        Blend(hex, colorContested, 2.0f * frame);
        Blend(progress, colorContested, 3.0f * frame);
        if (winParticles)
            winParticles->SetStartColor(Plus(colorContested, 0.0f, 0.7f));
    } else {
        Blend(hex, colorEmpty, 3.0f * frame);
        Blend(progress, colorEmpty, 3.0f * frame);
    }
}

void Hill::Capture()
{
    GameManager::Instance().AddKingOfTheHillCrown(_lastOwner);
    hillState = HillState::Captured;
    hillTimer = 0.0f;
    Color team = ColorManager::Instance().teamColors[size_t(_lastOwner)];
    if (progress)
        progress->gameObject().SetLocalScale(Vec3(0.0f));
    if (hex)
        hex->colour = Plus(team, -0.5f, -0.8f);
    if (winParticles) {
        winParticles->SetStartColor(team);
        winParticles->Emit(4);
    }
    Start(Reset(2.0f));
    if (hillAnimator)
        hillAnimator->SetTrigger("Hide");
}

Sequence Hill::Reset(float breakTime)
{
    for (float played = 0.0f; played < breakTime;) {
        co_await NextFrame();
        if (GameManager::IsPlaying())
            played += GameClock().delta;
    }
    SetPosition(NewTargetPos());
    hillState = HillState::Empty;
    hillTimer = 0.0f;
    hillGoalTime = Lerp(hillGoalTime, SettingsManager::Instance().goalTimeStart, 0.1f);

    float size = Random::Synced().Range(20.0f, 30.0f);
    gameObject().SetLocalScale(Vec3(size));
    width = widthOfHeight * size;
    height = size;
    if (hillAnimator)
        hillAnimator->SetTrigger("Spawn");
    if (winParticles) {
        winParticles->SetStartColor(Plus(colorEmpty, 0.0f, 0.2f));
        winParticles->Emit(1);
    }
    for (SpriteRenderer* sprite : {progress.Get(), hex.Get()})
        if (sprite)
            sprite->colour = colorEmpty;
}

// Returns a new position. It is on the opposite side of the level from the team that captured the hill last,
// so that this team has to move there as well.
Vec3 Hill::NewTargetPos() const
{
    const Level* level = LevelManager::Instance().level;
    if (!level || !level->box)
        return Vec3(0.0f);
    Random& random = Random::Synced();
    Vec2 maxOffset = level->box->size * 0.5f - 0.33f * height;
    Vec2 range(random.Range(3.0f, maxOffset.x), 0.0f);
    range.y = random.Range(3.0f, maxOffset.y);

    Vec3 centre(0.0f);
    int alive = 0;
    for (const Player* player : GameManager::Instance().players) {
        if (_lastOwner != Teams::None && player->team == _lastOwner && player->IsAlive()) {
            centre += player->Position();
            ++alive;
        }
    }
    if (alive == 0) {
        float across = random.Range(0, 2) == 0 ? -1.0f : 1.0f;
        float up = random.Range(0, 2) == 0 ? -1.0f : 1.0f;
        return {range.x * across, range.y * up, 0.0f};
    }
    Vec3 turn = ToEuler(level->gameObject().Rotation());
    Vec3 away = -Normalized(centre / float(alive));
    away = VectorExt::RotatePointAroundPivot(away, Vec3(0.0f), -turn);
    return VectorExt::RotatePointAroundPivot({away.x * range.x, away.y * range.y, 0.0f}, Vec3(0.0f), turn);
}
