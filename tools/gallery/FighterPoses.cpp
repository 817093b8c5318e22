#include "tools/gallery/FighterPoses.h"

#include "settings/QualityManager.h"
#include "tests/fighters/EmptyRound.h"

namespace {

struct Show {
    const char* name;
    float seconds; // from the start of the state to the picture
    void (*take)(Player&);
};

template <Actor::DeathType kind>
void Die(Player& player)
{
    player.Die(kind);
}

const Show shows[] = {
    {"standing", 0.2f, [](Player&) {}},
    {"walking", 0.3f, [](Player& p) { p.playerInput->inputMove = {0.2f, -0.9f}; }},
    {"two discs", 0.2f, [](Player& p) { p.SetHasDiscs(2); }},
    {"aiming", 0.3f,
     [](Player& p) {
         p.playerInput->inputThrowHeld = true;
         p.aimTimer = 0.8f;
     }},
    {"dashing", 0.12f, [](Player& p) { p.Dash(Vec2(0.5f, -1.0f)); }},
    {"swinging", 0.1f, [](Player& p) { p.Attack(); }},
    {"shoving", 0.1f,
     [](Player& p) {
         p.SetHasDiscs(0);
         p.Attack();
     }},
    {"stunned", 0.4f, [](Player& p) { p.StartPushback({0.0f, 0.01f}, 0.1f, 5.0f); }},
    {"burning", 0.5f, [](Player& p) { p.ToggleFire(Actor::FireChange::Lit, true); }},
    {"slimed", 0.3f,
     [](Player& p) {
         p.slime.isTiming = true;
         p.SetIsSlimed(true);
     }},
    {"frozen", 0.5f, [](Player& p) { p.Freeze(); }},
    {"hidden", 0.5f, [](Player& p) { Template::Find("Bush")->Make(nullptr, ToVec3(p.Position2D())); }},
    {"disguised", 0.5f, [](Player& p) { p.StartPowerup(PowerupType::Disguise); }},
    {"shielded", 0.5f, [](Player& p) { p.StartShield(false); }},
    {"golden", 0.5f, [](Player& p) { p.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding); }},
    {"bamboozled", 0.5f, [](Player& p) { p.StartPowerup(PowerupType::ReverseInputs); }},
    {"out of bounds", 0.1f,
     [](Player& p) {
         p.character->SetDangerEffect(1.0f);
         p.SetEnabled(false); // otherwise it would notice that it is inside
     }},
    {"laughing", 0.5f, [](Player& p) { p.ShowEmoji(0); }},
    {"waving", 0.3f, [](Player& p) { p.Wave(); }},
    {"me", 0.2f,
     [](Player& p) {
         p.playerType = PlayerType::Human;
         p.setPlayerTeam(true);
     }},
    {"team one", 0.2f, [](Player& p) { p.team = Teams::One, p.SetAppearanceColors(p.character->Color()); }},
    {"team two", 0.2f, [](Player& p) { p.team = Teams::Two, p.SetAppearanceColors(p.character->Color()); }},
    {"falling", 0.35f,
     [](Player& p) { Physics::AtPoint(p.Position2D(), Layers::Floor)->gameObject().DestroyNow(); }},
    {"cut", 0.6f,
     [](Player& p) {
         p.character->Slice({0.6f, 0.4f});
         p.Die(Actor::DeathType::disc);
     }},
    {"crushed", 0.6f, Die<Actor::DeathType::squished>},
    {"blown up", 0.25f, Die<Actor::DeathType::explosion>},
    {"burnt", 0.6f,
     [](Player& p) {
         p.ToggleFire(Actor::FireChange::Lit, true);
         p.fire.timer = p.burnDuration;
     }},
    {"shattered", 0.15f,
     [](Player& p) {
         p.Freeze();
         p.Die(Actor::DeathType::melee);
     }},
    {"fallen", 0.25f, Die<Actor::DeathType::fall>},
    {"lost outside", 0.15f, Die<Actor::DeathType::outofbounds>},
};

} // namespace

void PoseFighters(const std::function<void(Vec3 place, std::string_view name)>& onPlaced)
{
    EmptyRound round;
    QualityLevelSettings::levelInt = QualityLevelSettings::LevelNormalInt; // with trails and dust
    constexpr const char* figures[] = {"ChipsChar", "AvocadoChar", "DonutChar", "EggplantChar", "CarrotChar"};
    constexpr int across = 8;
    const Vec2 room(7.6f, 8.8f);
    std::vector<Player*> players;
    for (const Show& show : shows) {
        int index = int(players.size());
        Vec2 at = Vec2(float(index % across) - 3.5f, 1.4f - float(index / across)) * room;
        round.Block(Layers::Floor, at, room);
        Player& player = round.AddFighter(at, Teams::None, 1, figures[index % 5]);
        player.RotateSnapTo(Normalized(Vec2(0.25f, -1.0f)));
        players.push_back(&player);
        onPlaced(ToVec3(at), show.name);
    }
    Vec3 den(ToVec3(Vec2(2.5f, -1.6f) * room, Actor::zPos));
    round.Block(Layers::Floor, Flat(den), room);
    Template::Find("Charger")->Make(nullptr, den).Get<Actor>()->RotateSnapTo(Normalized(Vec2(0.25f, -1.0f)));
    onPlaced(den, "charger");

    for (int frame = 36; frame > 0; --frame) {
        for (size_t i = 0; i < players.size(); ++i)
            if (int(std::lround(shows[i].seconds * 60.0f)) == frame)
                shows[i].take(*players[i]);
        World::Current().Frame(1.0 / 60.0);
    }
}
