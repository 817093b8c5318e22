#include "tools/gallery/FighterPoses.h"

#include "engine/animation/Animator.h"
#include "input/QualityManager.h"
#include "tests/fighters/Bout.h"

namespace {

struct Show {
    const char* name;
    void (*take)(Player&);
};

const Show shows[] = {
    {"standing", [](Player&) {}},
    {"two discs", [](Player& p) { p.SetHasDiscs(2); }},
    {"aiming",
     [](Player& p) {
         p.Aim(true, 0.8f);
         p.Aim(true, 0.8f);
     }},
    {"stunned",
     [](Player& p) {
         p.StartPushback({0.01f, 0.0f}, 0.1f, 5.0f, false);
     }},
    {"burning", [](Player& p) { p.ToggleFire(true, false, true); }},
    {"frozen", [](Player& p) { p.Freeze(); }},
    {"slimed", [](Player& p) { p.SetIsSlimed(true); }},
    {"hidden", [](Player& p) { p.SetIsHidden(true); }},
    {"shielded", [](Player& p) { p.StartShield(false); }},
    {"golden", [](Player& p) { p.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding); }},
    {"disguised", [](Player& p) { p.setDisguised(true, 2); }},
    {"laughing", [](Player& p) { p.ShowEmoji(0); }},
    {"waving", [](Player& p) { p.Wave(); }},
    {"out of bounds", [](Player& p) { p.character->SetDangerEffect(1.0f); }},
    {"team one", [](Player& p) { p.team = 1, p.SetAppearanceColors(p.character->Color()); }},
    {"team two", [](Player& p) { p.team = 2, p.SetAppearanceColors(p.character->Color()); }},
    {"me",
     [](Player& p) {
         p.isLocalHuman = true;
         p.setPlayerTeam(true);
     }},
    {"squished", [](Player& p) { p.Die(Actor::DeathType::squished); }},
    {"burnt",
     [](Player& p) {
         p.Die(Actor::DeathType::fire);
         p.character->SetIsBurnt(true);
         p.character->anim->SetBool("IsBurnt", true);
     }},
    {"falling", [](Player& p) { p.StartFall(); }},
    {"cut",
     [](Player& p) {
         p.character->Slice({0.6f, 0.4f});
         p.Die(Actor::DeathType::disc);
     }},
    {"walking",
     [](Player& p) {
         p.playerInput->inputMove = {0.2f, -0.9f};
     }},
    {"dashing",
     [](Player& p) {
         p.Dash({0.5f, -1.0f}, true);
     }},
    {"swinging", [](Player& p) { p.Attack(false); }},
    {"shoving",
     [](Player& p) {
         p.SetHasDiscs(0);
         p.Attack(false);
     }},
};

} // namespace

void PoseFighters(const std::function<void(Vec3 place, std::string_view name)>& tell)
{
    Bout bout;
    QualityLevelSettings::levelInt = QualityLevelSettings::LevelNormalInt; // with trails and dust
    bout.Block(Layers::Floor, {0.0f, 0.0f}, {200.0f, 200.0f});
    constexpr const char* figures[] = {"ChipsChar", "AvocadoChar", "DonutChar", "EggplantChar", "CarrotChar"};
    constexpr int across = 8;
    int index = 0;
    for (const Show& show : shows) {
        Vec2 at(-21.0f + float(index % across) * 6.0f, 11.5f - float(index / across) * 7.5f);
        Player& player = bout.AddFighter(at, 0, 1, figures[index % 5]);
        player.RotateSnapTo(Normalized(Vec2(0.25f, -1.0f)));
        show.take(player);
        tell(Deep(at), show.name);
        ++index;
    }
    Vec3 den(-14.0f, -11.0f, Actor::zPos);
    Template::Find("Charger")->Make(nullptr, den).Get<Actor>()->RotateSnapTo(Normalized(Vec2(0.25f, -1.0f)));
    tell(den, "charger");
}
