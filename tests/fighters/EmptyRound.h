// Sets up a round in play on an empty level, with the managers that it needs. Tests, pictures and benchmarks
// add the floor, walls and fighters.
#pragma once

#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/TimeKeeper.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"

// Adds a fighter that has spawned and can move, with `discs` discs in hand.
inline Player& AddFighterInPlay(Vec2 at, int team = Teams::None, int discs = 1,
                                const char* figure = "ChipsChar")
{
    GameManager& game = GameManager::Instance();
    GameObject& body = Template::Find("Player")->Make(nullptr, ToVec3(at, Actor::zPos));
    Player& player = *body.Get<Player>();
    player.playerID = int(game.players.size());
    player.team = team;
    player.playerType = PlayerType::Bot;
    game.players.push_back(player);
    ++SettingsManager::Instance().numBots;

    Character& character = *Template::Find(figure)->Make(player.appearance).Get<Character>();
    character.actor = player;
    player.character = character;
    character.InitCharacter(Character::CharacterMode::Gameplay);
    World::Current().RunStarts();
    player.Init(Player::Entry::Match);
    character.SetIsVisible(true);
    player.isSpawningIn = false;
    player.canWalk = player.canRotate = player.playerInput->inputIsEnabled = true;
    player.RotateSnapTo({0.0f, -1.0f});
    player.SetHasDiscs(discs);
    player.attacksLeft = discs;
    return player;
}

// Its objects belong to the current World.
struct EmptyRound {
    EmptyRound()
    {
        SceneLoad scene = World::Current().LoadScene("GameScene");
        while (scene.IsRunning())
            World::Current().Frame(1.0 / 60.0);
        // The lobby and its chat would cover the picture.
        UIManager& ui = UIManager::Instance();
        ui.PopAllMenus();
        ui.RemoveAllOverlayMenu(false);
        ServerConfig::ins.mRemoteMode = false;
        settings = &SettingsManager::Instance();
        game = &GameManager::Instance();
        levels = &LevelManager::Instance();
        game->discTemplate = Template::Find("Disc");
        game->discTrailTemplate = Template::Find("DiscTrail");
        ObjectPool::CreatePool(game->discTemplate, 12);
        TimeKeeper::Instance().SetTimeScale(1.0f);
        level = &GameObject::Create("Level").Add<Level>();
        levels->level = level;
        level->allowPlayersOutOfBounds = true;
        game->gameState = GameState::Playing;
    }

    GameObject& Block(Layer layer, Vec2 centre, Vec2 size)
    {
        GameObject& block = GameObject::Create(layer.Name(), &level->gameObject());
        block.SetLayer(layer);
        block.SetPosition(ToVec3(centre));
        auto& box = block.Add<BoxCollider>();
        box.size = size;
        box.isTrigger = layer != Layers::Obstacle;
        box.Reshape();
        return block;
    }

    Player& AddFighter(Vec2 at, int team = Teams::None, int discs = 1, const char* figure = "ChipsChar")
    {
        return AddFighterInPlay(at, team, discs, figure);
    }

    SettingsManager* settings = nullptr;
    GameManager* game = nullptr;
    LevelManager* levels = nullptr;
    Level* level = nullptr;
};
