// Tests which voice room the player is in: in a party, during a match, and in the party after it.
#include "app/MatchRunner.h"
#include "engine/data/StoredFiles.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "services/voice/VoiceChatController.h"
#include "tests/Content.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"

#include <gtest/gtest.h>

namespace {

constexpr int64_t Me = 7, Ann = 8, Ben = 9;

// The game in its lobby. The test sends the server's messages.
struct OwnVoiceRoom : testing::Test {
    OwnVoiceRoom()
    {
        store.roleData = {};
        store.roleData.AccountID = Me;
        store.Listen();
        ui.PopAllMenus();
        ui.PushMenu(*ui.GetMenu<UIMenuLobby>(MenuType::Lobby), true);
        game->world.Run(0.1);
    }
    ~OwnVoiceRoom() override
    {
        store.LeaveRoom();
        store.ClearPlayer();
        store.unInit();
        store.roleData = {};
        ServerConfig::ins = {};
    }

    static std::unique_ptr<MatchRunner> Open()
    {
        UseGameContent();
        return std::make_unique<MatchRunner>();
    }
    template <class Message>
    void Receive(ListenerType type, const Message& message)
    {
        MsgListener::SendMessage(type, message);
        game->world.Run(0.1);
    }
    static C_MatchGamer Member(int64_t account, bool leads)
    {
        C_MatchGamer member;
        member.IsMaster = leads;
        member.Data = C_FriendData{account, "somebody"};
        return member;
    }
    void Join(int64_t master)
    {
        Receive(
            ListenerType::G2C_PlayerEnterGateTeam,
            G2C_PlayerEnterGateTeam{{Member(master, true), Member(Me, false)}, int(MatchmakingType::Normal)});
    }
    // User ids are account ids plus 100. Bots fill the room.
    void EnterMatch(std::vector<int64_t> people)
    {
        const auto gamer = [](int64_t account, bool isBot) {
            GamerInfo info;
            info.UserID = account + 100;
            info.IsBot = isBot;
            info.Bundle = GamerBundle{account, "somebody", 0, 0};
            return info;
        };
        Actor_GamerEnterRoom_Ntt room;
        room.MyGamer = gamer(Me, false);
        room.RoomId = 12;
        for (int64_t other : people)
            room.Gamers.push_back(gamer(other, false));
        for (int64_t bot = 50; room.Gamers.size() < 5; ++bot)
            room.Gamers.push_back(gamer(bot, true));
        Receive(ListenerType::Actor_GamerEnterRoom_Ntt, room);
    }
    void Vote()
    {
        Receive(ListenerType::Actor_SyncGameState_Ntt,
                Actor_SyncGameState_Ntt{{}, int(ServerGameState::ModeVote), 10'000, 0});
    }
    void SetTeams(std::vector<int64_t> red, std::vector<int64_t> violet)
    {
        for (auto* side : {&red, &violet})
            for (int64_t& user : *side)
                user += 100;
        Receive(ListenerType::MP2C_Actor_SyncTeam_Ntt, MP2C_Actor_SyncTeam_Ntt{{}, red, violet});
    }

    // Returns the voice room's id and the accounts in its list, such as "12_0: 7,8"; empty without a room.
    static std::string Room()
    {
        const VoiceChatController* room = VoiceChatController::ins;
        std::string text = room ? room->RoomId() : "";
        for (size_t i = 0; room && i < room->uuidList.size(); ++i)
            text += (i ? "," : ": ") + room->uuidList[i];
        return text;
    }

    StoredFiles::TemporaryStorage stored;
    std::unique_ptr<MatchRunner> game = Open();
    UIManager& ui = UIManager::Instance();
    PlayerManager& store = PlayerManager::Instance();
};

} // namespace

TEST_F(OwnVoiceRoom, IsThePartysRoomWhileInAParty)
{
    EXPECT_EQ(Room(), "");
    Join(Ann);
    EXPECT_EQ(Room(), "8");
    Receive(ListenerType::G2C_GateTeamDismiss, G2C_GateTeamDismiss{Ann});
    EXPECT_EQ(Room(), "");

    G2C_PlayerJoinGateTeam ben;
    ben.Gamer = Member(Ben, false);
    Receive(ListenerType::G2C_PlayerJoinGateTeam, ben);
    EXPECT_EQ(Room(), "7");
    store.LeaveRoom();
    EXPECT_EQ(Room(), "");

    ServerConfig::ins.mVoiceChat = false;
    Join(Ann);
    EnterMatch({Ann});
    Vote();
    EXPECT_EQ(Room(), "");
}

TEST_F(OwnVoiceRoom, IsTheTeamsRoomInAMatch)
{
    Join(Ann);
    EnterMatch({Ann, Ben});
    EXPECT_EQ(Room(), "8") << "the party's room must stay open until the vote";
    Vote();
    EXPECT_EQ(Room(), "12_0: 7,8,9");
    SetTeams({Ben}, {Me, Ann});
    EXPECT_EQ(Room(), "12_2: 7,8");
    ui.QuitMatch(true, 0);
    EXPECT_EQ(Room(), "8") << "the party's room must be open again after the match";

    // The next match starts without teams. Its voice room stays when the party is dismissed.
    EnterMatch({Ann});
    Vote();
    EXPECT_EQ(Room(), "12_0: 7,8");
    Receive(ListenerType::G2C_GateTeamDismiss, G2C_GateTeamDismiss{Ann});
    EXPECT_EQ(Room(), "12_0: 7,8");
    ui.QuitMatch(true, 0);
    EXPECT_EQ(Room(), "");
}

TEST_F(OwnVoiceRoom, IsClosedWithoutHumanTeammates)
{
    EnterMatch({Ann});
    Vote();
    EXPECT_EQ(Room(), "12_0: 7,8");
    SetTeams({Ann}, {Me});
    EXPECT_EQ(Room(), "");
    ui.QuitMatch(true, 0);

    EnterMatch({});
    Vote();
    EXPECT_EQ(Room(), "");
}
