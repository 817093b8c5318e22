// Test fixture that loads a level from a few lines of text and begins it as a match would. The tests add the
// fighters.
#pragma once

#include "arena/CellManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Random.h"
#include "services/BundleManager.h"
#include "tests/core/MatchFixture.h"
#include "tests/fighters/EmptyRound.h"

struct ArenaTest : MatchTest {
    ArenaTest()
    {
        BundleManager::Instance().gameObject().DestroyNow(); // levels come from the test, not from an archive
        settings.numPlayers = 1;
        settings.numBots = 0;
    }

    // `pieces` is the level's text below its name, without the indentation of four spaces.
    Level& Begin(std::string_view pieces, std::string_view base = "Arena size=40,24")
    {
        static int made = 0;
        std::string name = fmt::format("arena_of_test_{}", ++made);
        std::string text = fmt::format("template {} from {}\n", name, base);
        for (size_t at = 0; at < pieces.size();) {
            size_t end = std::min(pieces.find('\n', at), pieces.size());
            text += fmt::format("    {}\n", pieces.substr(at, end - at));
            at = end + 1;
        }
        ContentSources sources;
        sources.ReadFolder(FindContentFolder());
        sources.ReadText("test", text);
        for (ContentSources::Entry& entry : sources.Resolve())
            if (entry.name == name)
                UseContent("template", name, std::move(entry.content));
        for (const SourceError& error : sources.errors)
            ADD_FAILURE() << error.ToText();
        return BeginLevel(name);
    }

    Level& BeginLevel(std::string_view path)
    {
        LevelAsset asset;
        asset.path = path;
        levels.levelAssets.assign(1, asset);
        levels.matchPlaylist.assign(1, &levels.levelAssets[0]);
        levels.Start(levels.LoadNewLevel());
        for (int frame = 0; frame < 20 && !levels.nextLevelLoaded; ++frame)
            world.Frame(1.0 / 60.0);
        levels.Start(levels.InitNewLevel(0));
        levels.StartMovingObjects();
        game.gameState = GameState::Playing;
        return *levels.level;
    }

    // Adds a fighter that isn't simulated: it stays where the test puts it. AddFighterInPlay (EmptyRound.h)
    // adds one that can move and die.
    Player& AddFighter(Vec2 at)
    {
        Player& player = *Template::Find("Player")->Make(nullptr, ToVec3(at, Actor::zPos)).Get<Player>();
        player.SetEnabled(false);
        player.playerID = int(game.players.size());
        game.players.emplace_back(player);
        return player;
    }

    template <class T>
    T& Part(std::string_view name)
    {
        return *levels.level->gameObject().Find(name)->template Get<T>();
    }

    void Run(double seconds) { world.Run(seconds); }

    LevelManager& levels = LevelManager::Instance();
    CellManager& cells = CellManager::Instance();
};
