#include "throwables/PowerupKind.h"

namespace {

using Weights = decltype(PowerupKind::weights);
constexpr Weights FromFirstChoice{100, 200, 100, 200, 100, 163, 100};
constexpr Weights FromSecondChoice{0, 200, 100, 200, 100, 163, 100};
constexpr Weights FireAndIce{0, 50, 50, 45, 100, 163, 100};
constexpr Weights FromFourthChoice{0, 0, 0, 0, 0, 46, 100};
constexpr Weights FromThirdChoice{0, 0, 0, 45, 100, 163, 100};

constexpr PowerupKind Kinds[] = {
    {Powerups::MoveFaster, "咖啡因加持", "CAFFEINATED", "powerup_coffee", "Skill_2", "提升移动速度", 0,
     FromFirstChoice},
    {Powerups::DashThroughWalls, "横冲穿墙", "DASH THROUGH WALLS", "powerup_walls", "Skill_3", "跳跃可跃墙",
     0, FromFirstChoice},
    {Powerups::Disguise, "伪装", "DISGUISE", "powerup_disguise", "Skill_9", "静止时变为装饰物", 0,
     FromFirstChoice},
    {Powerups::TeleportDisc, "瞬移飞轮盘", "TELEPORT SKIMMEREL", "powerup_teleport", "Skill_4",
     "与飞轮盘交换位置", 1, FromSecondChoice},
    {Powerups::ExtraDisc, "额外飞轮盘", "EXTRA SKIMMEREL", "powerup_extra", "Skill_1", "飞轮盘数量+1", 1,
     FromSecondChoice},
    {Powerups::FireDisc, "飞轮火盘", "FIRE SKIMMEREL", "powerup_fire", "Skill_7", "飞轮盘产生燃烧", 1,
     FireAndIce},
    {Powerups::SlimeDisc, "飞轮冰盘", "ICE SKIMMEREL", "powerup_ice", "Skill_8", "飞轮盘产生冻结", 1,
     FireAndIce},
    {Powerups::MultiDisc, "分裂飞轮盘", "MULTI SKIMMEREL", "powerup_multi", "Skill_6", "飞轮盘产生分裂", 2,
     FromFourthChoice},
    {Powerups::ExplosiveDisc, "爆炸飞轮盘", "EXPLOSIVE SKIMMEREL", "powerup_explosive", "Skill_5",
     "飞轮盘产生爆炸", 2, FromFourthChoice},
    {Powerups::ControlledDisc, "心灵遥控", "TELEKINESIS", "powerup_steer", "Skill_11", "可以遥控飞轮盘", 2,
     FromThirdChoice},
    {Powerups::Shield, "护盾", "SHIELD", "powerup_shield", "Skill_10"},
    {Powerups::ReverseInputs, "颠颠倒倒", "BAMBOOZLED", "powerup_reverse", "Skill_13"},
    {Powerups::ShrinkingBounds, "大逃杀", "BATTLE ROYALE", "powerup_royale", "Skill_12"},
    {Powerups::TimeImmune, "", "TIME WARP", "powerup_time", ""},
    {Powerups::None, "powerup_random", "RANDOM"},
};

constexpr int TypesInTable()
{
    int all = 0;
    for (const PowerupKind& kind : Kinds)
        all |= kind.type;
    return all;
}
static_assert(TypesInTable() == Powerups::All, "each powerup needs a row in this table");

} // namespace

std::span<const PowerupKind> PowerupKind::All()
{
    return Kinds;
}

const PowerupKind* PowerupKind::Find(PowerupType type)
{
    for (const PowerupKind& kind : Kinds)
        if (kind.type == type)
            return &kind;
    return nullptr;
}
