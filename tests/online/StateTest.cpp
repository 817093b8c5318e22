#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "engine/object/World.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "online/RandomNames.h"
#include "online/ServerConfig.h"
#include "protocol/messages/MatchMessages.h"

#include <gtest/gtest.h>
#include <set>

namespace {

GamerInfo Gamer(int64_t userId, int roomIndex, bool isBot = false, int characterId = 0, const char* name = "")
{
    return {userId, roomIndex, GamerBundle{0, name, characterId, 0}, isBot, 0};
}

} // namespace

TEST(ServerConfig, SeedsAllClientsAlike)
{
    ServerConfig config;
    config.mSeed = 100;
    config.setRandomSeed(5);
    uint32_t drawn = Random::Synced().Next();
    EXPECT_EQ(drawn, Random(105).Next());

    config.mSeed = std::numeric_limits<int>::max();
    config.setRandomSeed(1);
    EXPECT_EQ(Random::Synced().Next(), Random(std::numeric_limits<int>::min()).Next());
}

TEST(ServerConfig, TheRecruitCooldownStopsAtZero)
{
    World world;
    ServerConfig config;
    for (auto [before, after] : {std::pair(0.01f, 0.0f), {1.0f, 0.98f}, {-1.0f, -1.0f}}) {
        config.mRecruitTime = before;
        world.clock.Advance(0.02);
        config.Update();
        EXPECT_FLOAT_EQ(config.mRecruitTime, after);
    }
}

TEST(ServerConfig, LeavingAMatchClearsOnlyItsResults)
{
    ServerConfig config;
    config.mWinPlayerId = config.mHostUserId = config.mServerGameState = 7;
    config.mGameRounds = config.mGameRank = config.mSeed = config.mMapId = 7;
    config.mGameMode = GameMode::golden;
    config.mGameOver = config.mTeachLevel = config.isDominant = config.mServerGameLoadOK = true;
    config.mConnect = config.mAgainMatchGame = true;
    config.mInviteList = {3};
    EXPECT_TRUE(config.ExistInviteList(3));

    config.ExitGame();
    EXPECT_FALSE(config.mGameOver || config.mTeachLevel || config.isDominant || config.mServerGameLoadOK ||
                 config.ExistInviteList(3));
    EXPECT_EQ(config.mWinPlayerId, -1);
    EXPECT_EQ(config.mHostUserId, -1);
    EXPECT_EQ(config.mServerGameState, -1);
    EXPECT_EQ(config.mGameRounds + config.mGameRank, 0);
    EXPECT_TRUE(config.mConnect && config.mAgainMatchGame && config.mRemoteMode);
    EXPECT_EQ(config.mSeed + config.mMapId, 14);
    EXPECT_EQ(config.mGameMode, GameMode::golden);
}

TEST(ClientConfiguration, ReadsKnownFieldsAndKeepsDefaultsForOthers)
{
    Log::Capture log;
    ASSERT_TRUE(ConfigDyncmicClient::Read(R"({
        "version": 600, "YorvexBanner": {"SetType": "1"}, "adison": false, "version_msg": null,
        "RankConfig": [{"level": 1, "preScore": 0, "curScore": 100}, {"preScore": 100}],
        "goodsConfig": [{"goodsID": 4, "goodsName": "Crown", "colour": "red"}, {"colour": "blue"}],
        "SpecialPackageConfig": [{"GoodsID": [3, 5]}], "OpenPackageProbability": 1, "OrderADReward": ["KS", "CSJ"]
    })"));
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    EXPECT_EQ(config.version, 600);
    EXPECT_TRUE(config.ADIsOn);
    EXPECT_EQ(config.ShowPowerUpCardTime, 3);
    ASSERT_EQ(config.RankConfig.size(), 2u);
    EXPECT_EQ(config.RankConfig[1].preScore, 100);
    EXPECT_TRUE(config.goodsConfig.at(0).showInShop);
    EXPECT_EQ(config.SpecialPackageConfig.at(0).GoodsID, (std::vector{3, 5}));
    EXPECT_EQ(config.OpenPackageProbability, 1.0f);
    EXPECT_EQ(config.OrderADReward.size(), 2u);
    EXPECT_TRUE(log.Contains("'adison'") && log.Contains("'colour'")) << "misspelt keys must be reported";
    EXPECT_EQ(log.lines.size(), 2u) << "each must be reported once, however many hats have it";
    ConfigDyncmicClient::ins = {};
}

TEST(ClientConfiguration, InvalidValuesGiveDefaultsAndALogLine)
{
    for (const char* value :
         {R"("RankConfig": [{"preScore": 0}, 5])", R"("RankConfig": [{"preScore": 0}, {"preScore": "many"}])",
          R"("RankConfig": {"preScore": 0})", R"("ShowPowerUpCardTime": "often")",
          R"("ShowPowerUpCardTime": 1e300)", R"("ADIsOn": "no")", R"("stopServerMsg": ["a"])",
          R"("SpecialPackageConfig": [{"GoodsID": [1, "x"]}])"}) {
        Log::Capture log;
        EXPECT_TRUE(ConfigDyncmicClient::Read(fmt::format(R"({{{}, "version": 7}})", value)));
        EXPECT_EQ(log.Count(Log::Level::Warning), 1) << value;

        ConfigDyncmicClient expected;
        expected.version = 7;
        EXPECT_EQ(WriteFields(ConfigDyncmicClient::ins).ToJson(), WriteFields(expected).ToJson()) << value;
    }
    // An invalid document leaves the last valid one in use.
    for (const char* document : {"", "null", "[]", "7", "<html>404</html>", R"({"version": 8)"}) {
        Log::Capture log;
        EXPECT_FALSE(ConfigDyncmicClient::Read(document)) << document;
        EXPECT_EQ(log.Count(Log::Level::Warning), 1) << document;
        EXPECT_EQ(ConfigDyncmicClient::ins.version, 7);
    }
    ConfigDyncmicClient::ins = {};
}

TEST(ClientConfiguration, TheLimitedTimeMatchOpensInItsHours)
{
    ConfigDyncmicClient config;
    config.TimeLimtGame = "3|10|12#6|20|22#0|12|10#many|0|24#1|0|24|#2|0#";
    EXPECT_FALSE(config.IsTimeLimtGameOpen(3, 10)); // the mode is switched off
    config.isOpenTimeLimtGame = true;

    std::string open;
    for (int day = 0; day < 7; ++day)
        for (int hour = 0; hour < 24; ++hour)
            if (config.IsTimeLimtGameOpen(day, hour))
                open += fmt::format("{}:{} ", day, hour);
    EXPECT_EQ(open, "3:10 3:11 6:20 6:21 ");
}

TEST(RoomPlayers, AreListedOnceWithTheOwnPlayerFirst)
{
    PlayerManager store;
    store.setMyPlayer(Gamer(10, 3, false, 1, "Me"));
    store.AddPlayer(Gamer(11, 1, true, 2995, "ignored"));
    store.AddPlayer(Gamer(12, 5, false, -1));
    store.AddPlayer(Gamer(11, 0, false, 2, "Impostor"));

    ASSERT_EQ(store.players.size(), 3u);
    EXPECT_EQ(store.players[0]->UserName, "Me");
    EXPECT_TRUE(store.checkPlayerIsMe(10));
    if (!Roster::characterLoadTypes().empty()) {
        // Numbers outside of the roster wrap around: it has 20 characters.
        EXPECT_EQ(store.players[1]->CharacterId, 15);
        EXPECT_EQ(store.players[2]->CharacterId, 19);
    }
    EXPECT_EQ(store.players[1]->UserName, RandomNames::RandomNameArray()[2]);
    EXPECT_FALSE(store.players[2]->UserName.empty());

    std::shared_ptr<UserInfo> kept = store.getPlayer(11);
    store.RemovePlayer(11);
    store.RemovePlayer(99);
    EXPECT_EQ(store.getPlayerIndex(12), 1);
    EXPECT_FALSE(store.getPlayer(11));
    store.ClearPlayer();
    EXPECT_TRUE(store.players.empty());
    EXPECT_EQ(kept->UserID, 11); // a fighter may still refer to it
}

TEST(RoomPlayers, TheHumanWithTheLowestIndexIsHost)
{
    PlayerManager store;
    store.setMyPlayer(Gamer(10, 3));
    store.AddPlayer(Gamer(11, 1, true));
    store.AddPlayer(Gamer(12, 5));
    EXPECT_TRUE(store.checkmyPlayerRoomIdIsMax());
    store.AddPlayer(Gamer(13, 2));
    EXPECT_FALSE(store.checkmyPlayerRoomIdIsMax());
}

TEST(RoomPlayers, NegativeHatNumbersMeanNoHat)
{
    PlayerManager store;
    for (auto [sent, worn] : {std::pair(0, 0), {5, 5}, {33, 33}, {-1, 0}}) {
        GamerInfo gamer = Gamer(1, 0);
        gamer.Bundle.Edit().HeadId = sent;
        store.setMyPlayer(gamer);
        EXPECT_EQ(store.roleData.info.HeadId, worn);
    }
}

TEST(BotNames, AreTheSameOnAllClients)
{
    const std::vector<std::string>& names = RandomNames::RandomNameArray();
    ASSERT_EQ(names.size(), 2993u);
    EXPECT_EQ(RandomNames::GetRandomName(2993), "Dwight Baker");
    EXPECT_EQ(RandomNames::GetRandomName(2994), "Sam Jerry");
    EXPECT_EQ(names[46], "Abraham");
    EXPECT_EQ(names[666], "Malcolm Houston");
    for (auto [first, second] : {std::pair(666, 2923), {743, 2924}, {1050, 2342}, {1428, 2853}})
        EXPECT_EQ(names[size_t(first)], names[size_t(second)]);
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), 2989u);

    auto with = [&](char letter) {
        return std::count_if(names.begin(), names.end(),
                             [&](auto& name) { return name.find(letter) != std::string::npos; });
    };
    EXPECT_EQ(with(' '), 2962);
    EXPECT_EQ(with('\''), 17);
    EXPECT_EQ(with('-'), 9);
    EXPECT_EQ(with('.'), 14);
    auto [shortest, longest] =
        std::minmax_element(names.begin(), names.end(), [](auto& a, auto& b) { return a.size() < b.size(); });
    EXPECT_EQ(shortest->size(), 3u);
    EXPECT_EQ(longest->size(), 21u);
}
