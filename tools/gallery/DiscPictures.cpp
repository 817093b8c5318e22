#include "tools/gallery/DiscPictures.h"

#include "engine/object/ObjectPool.h"
#include "tests/fighters/EmptyRound.h"
#include "throwables/ChoisePowerUp.h"
#include "throwables/Disc.h"
#include "throwables/Explosion.h"
#include "throwables/Grenade.h"

namespace {

struct Kind {
    const char* name;
    int powers;
    bool isLying, isMini, isGolden;
};
constexpr Kind kinds[] = {
    {"thrown", 0, false, false, false},
    {"lying", 0, true, false, false},
    {"golden", 0, false, false, true},
    {"golden, lying", 0, true, false, true},
    {"mini", 0, false, true, false},
    {"explosive", Powerups::ExplosiveDisc, false, false, false},
    {"steered", Powerups::ControlledDisc, false, false, false},
    {"burning", Powerups::FireDisc, false, false, false},
    {"icy", Powerups::SlimeDisc, false, false, false},
};

void Lay(EmptyRound& round, const Kind& kind, Vec2 at, Player& owner)
{
    GameManager& game = *round.game;
    Disc& disc = *Template::Find("Disc")->Make(nullptr, ToVec3(at, -0.75f)).Get<Disc>();
    disc.owner = disc.serverOwner = kind.isGolden && kind.isLying ? nullptr : &owner;
    disc.throwDirection = kind.isLying ? Vec2(0.0f) : Vec2(1.0f, 0.0f);
    disc.aimPower = 1.0f;
    disc.discPowerup = kind.powers;
    disc.Init({kind.isLying, kind.isMini, kind.isGolden});
    disc.drag = 30.0f; // so that it hardly moves
    disc.speedLimit = 12.0f;
    if (kind.powers & Powerups::ExplosiveDisc) {
        disc.grenadeInstance->parentDisc = disc;
        disc.grenadeInstance->gameObject().SetActive(true);
    }
    game.activeDiscs.emplace_back(disc);
}

} // namespace

void LayOutDiscs(const std::function<void(Vec3 place, std::string_view name)>& onPlaced)
{
    EmptyRound round;
    round.game->VFXRico = "VFXRico";
    round.Block(Layers::Floor, {0.0f, 0.0f}, {200.0f, 200.0f});
    Player& owner = round.AddFighter({0.0f, -30.0f});
    Vec2 at(-21.0f, 10.0f);
    for (const Kind& kind : kinds) {
        Lay(round, kind, at, owner);
        onPlaced(ToVec3(at), kind.name);
        at.x += 5.2f;
    }

    at = {-16.0f, 0.5f};
    for (auto [name, blast] :
         {std::pair{"blast", "Explosion"}, {"fire", "ExplosionFire"}, {"ice", "ExplosionFreeze"}}) {
        GameObject& wall =
            Template::Find("Wall")->Make(&round.level->gameObject(), ToVec3(at + Vec2(2.2f, 1.6f)));
        wall.SetAngle(30.0f);
        round.level->UpdateObstacles();
        auto& shown = *Template::Find(blast)->Make(nullptr, ToVec3(at, -1.0f)).Get<Explosion>();
        shown.Init(false);
        onPlaced(ToVec3(at - Vec2(0.0f, 4.0f)), name);
        at.x += 14.0f;
    }

    at = {-16.0f, -10.5f};
    Template::Find("Powerup")->Make(nullptr, ToVec3(at));
    onPlaced(ToVec3(at), "pickup");
    Template::Find("Teleportal")->Make(nullptr, ToVec3(at + Vec2(8.0f, 0.0f)));
    onPlaced(ToVec3(at + Vec2(8.0f, 0.0f)), "portal");
}

void LayOutCards(GameObject& canvas)
{
    EmptyRound round;
    Player& player = round.AddFighter({0.0f, 60.0f});
    auto& panel = *Template::Find("PowerupCards")->MakeInPlace(&canvas).Get<ChoisePowerUp>();
    panel.Init(false, player, 4, false);
    World::Current().Run(2.6);
    panel.OnClickToControllCard2Size();
}
