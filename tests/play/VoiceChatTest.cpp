// Voice chat between phones: in a party, and then within each team of a match.
#include "engine/data/Random.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "online/ChatData.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "services/voice/EngineVoiceSdk.h"
#include "services/voice/VoiceBridge.h"
#include "services/voice/VoiceChatController.h"
#include "services/voice/VoiceChatMgr.h"
#include "services/voice/VoiceEngine.h"
#include "services/voice/VoiceSdkHost.h"
#include "tests/play/QuickMatch.h"
#include "tests/services/Speaking.h"
#include "ui/framework/MenuType.h"

namespace {

// Feeds an endless signal into a phone's microphone, and records what its speaker plays. The signal depends
// on `voice`, which is different on each phone.
class Talker : public Component {
public:
    static Talker& On(PersonsPhone& phone, int voice)
    {
        // The app creates these itself, but the phones of tests don't.
        VoiceBridge::Register(phone.world);
        VoiceSdkHost::sdk = std::make_unique<EngineVoiceSdk>();
        GameObject::Create("VoiceChatMgr").Add<VoiceChatMgr>();
        GameObject::Create("VoiceSdkHost").Add<VoiceSdkHost>();

        auto& talker = GameObject::Create("Talker").Add<Talker>();
        talker.gameObject().MoveToScene(phone.world.LastingScene());
        talker.phone = &phone;
        talker.voice = voice;
        auto ownMicrophone = std::make_unique<FakeDevice>(), ownSpeaker = std::make_unique<FakeDevice>();
        talker.microphone = ownMicrophone.get();
        talker.speaker = ownSpeaker.get();
        VoiceEngine& engine = phone.world.Get<VoiceEngine>();
        engine.SetDevices(std::move(ownMicrophone), std::move(ownSpeaker));
        phone.world.Get<Screen>().onBackground.Add(engine,
                                                   [&engine](bool isAway) { engine.Suspend(isAway); });
        return talker;
    }
    void OnFrame() override
    {
        for (const size_t now = size_t(phone->Now() * VoiceRate); heard.size() < now;)
            PassSound();
    }

    // Whether the last two seconds contain the other phone's signal. They are compared piece by piece,
    // because the delay changes a little all the time.
    bool Hears(int other) const
    {
        constexpr size_t Pieces = 4, Piece = VoiceRate / 2;
        float likeness = 0.0f;
        for (size_t from = heard.size() - Pieces * Piece; from < heard.size(); from += Piece)
            likeness += Compare(Speak(0.5, other, from),
                                {heard.begin() + long(from), heard.begin() + long(from + Piece)})
                            .likeness;
        return likeness / Pieces > 0.7f;
    }
    bool HearsNobody() const { return !IsLoud({heard.end() - 2 * VoiceRate, heard.end()}); }

    FakeDevice *microphone = nullptr, *speaker = nullptr;

private:
    void PassSound()
    {
        VoiceFrame frame{};
        if (microphone->isOn) {
            std::ranges::copy(Speak(1.0 / VoiceFramesPerSecond, voice, heard.size()), frame.begin());
            microphone->process(frame);
        }
        frame = {};
        if (speaker->isOn)
            speaker->process(frame);
        heard.insert(heard.end(), frame.begin(), frame.end());
    }

    PersonsPhone* phone = nullptr;
    int voice = 0;
    Sound heard;
};
COMPONENT(Talker)

// LeadParty() and JoinParty() bring two phones from the lobby into one party. The phone that calls
// LeadParty() is its master.
void LeadParty(PersonsPhone& phone)
{
    phone.OpenRoom();
    LoginHelper::sendChatMsg(0, "hello", 0, 0);
    ASSERT_TRUE(phone.Until([&] { return phone.store.GetChatDatas(0).size() == 2; }));
    LoginHelper::sendInviteOther(phone.store.GetChatDatas(0).back()->friendData.UserID,
                                 MatchmakingType::Normal);
    ASSERT_TRUE(phone.Until([&] { return phone.store.IsTeamGame() && phone.HasSignal("I am here"); }));
}
void JoinParty(PersonsPhone& phone)
{
    ASSERT_TRUE(phone.Until([&] { return phone.store.GetChatDatas(0).size() == 1; }));
    LoginHelper::sendChatMsg(0, "hello yourself", 0, 0);
    phone.AnswerOk();
    ASSERT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().party; }));
    phone.Signal("I am here");
}

enum Voice { Ann, Ben, Cid };

} // namespace

// Ann and Ben are in one party, and so in one team. Cid, whom they meet in the match, is in the other one.
TEST(VoiceChat, ConnectsPartyMembersAndInAMatchOnlyTeammates)
{
    const auto playForTeams = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::MatchSettings); }));
        LoginHelper::sendSelectMode(GameMode::team);
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        phone.Wait(4.0);
    };
    const auto ann = [&](PersonsPhone& phone) {
        Talker& me = Talker::On(phone, Ann);
        LeadParty(phone);
        phone.Wait(4.0);
        EXPECT_TRUE(me.Hears(Ben));
        VoiceChatController::EnableMic(false);
        phone.Signal("I am silent");
        phone.Wait(4.0);
        VoiceChatController::EnableMic(true);

        ASSERT_TRUE(phone.Press("BTN_START"));
        playForTeams(phone);
        EXPECT_TRUE(me.Hears(Ben));
        EXPECT_FALSE(me.Hears(Cid));
    };
    const auto ben = [&](PersonsPhone& phone) {
        Talker& me = Talker::On(phone, Ben);
        JoinParty(phone);
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I am silent"); }));
        EXPECT_TRUE(me.Hears(Ann));
        phone.Wait(3.0);
        EXPECT_TRUE(me.HearsNobody());

        playForTeams(phone);
        EXPECT_TRUE(me.Hears(Ann));
        EXPECT_FALSE(me.Hears(Cid));
    };
    const auto cid = [&](PersonsPhone& phone) {
        Talker& me = Talker::On(phone, Cid);
        phone.OpenRoom();
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I am silent"); }));
        ASSERT_TRUE(phone.Press("BTN_START"));
        playForTeams(phone);
        EXPECT_TRUE(me.HearsNobody());
        EXPECT_FALSE(me.microphone->isOn) << "the microphone must be off without teammates";
    };
    Phones([](Settings& settings) {
        settings.roomSize = 4;
        settings.matchWait = 10.0f;
    }).Play({ann, ben, cid});
}

// With the server's setting for push to talk, Ann sends three recordings, each longer than the last.
TEST(VoiceChat, PlaysEachClipOnceAndInOrder)
{
    const auto useClips = [] {
        ConfigDyncmicClient::ins.ChatType = 2;
        ConfigDyncmicClient::ins.ChatSdk = 1;
    };
    const auto ann = [&](PersonsPhone& phone) {
        Talker::On(phone, Ann);
        useClips();
        LeadParty(phone);
        phone.Wait(1.0);
        for (double length : {1.0, 2.0, 3.0}) {
            ASSERT_TRUE(phone.Press("Microphone"));
            EXPECT_TRUE(VoiceChatController::enableMicrophone);
            phone.Wait(length);
            ASSERT_TRUE(phone.Press("Microphone"));
            phone.Wait(0.1);
        }
        phone.Signal("That was all");
    };
    const auto ben = [&](PersonsPhone& phone) {
        const Talker& me = Talker::On(phone, Ben);
        useClips();
        std::vector<double> lengths;
        VoiceSdkHost& sdk = *VoiceSdkHost::ins;
        sdk.OnVoiceChatStartPlay.Add(sdk, [&](auto&) { lengths.push_back(-phone.Now()); });
        sdk.OnVoiceChatStopPlay.Add(sdk, [&](auto&) {
            lengths.back() += phone.Now();
            EXPECT_FALSE(me.HearsNobody());
        });
        JoinParty(phone);
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("That was all"); }));
        phone.Wait(8.0);
        ASSERT_EQ(lengths.size(), 3u);
        for (size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(lengths[i], double(i) + 1.0, 0.5);
        for (const auto& file : std::filesystem::directory_iterator(StoredFiles::Folder()))
            EXPECT_NE(file.path().extension(), ".silk_down");
    };
    Phones().Play({ann, ben});
}

namespace {

// Changes the voice settings and puts the phone away at random for six seconds. Then turns both microphone
// and speaker on, and waits for two seconds.
void ChangeVoiceSettingsAtRandom(PersonsPhone& phone, int seed)
{
    Random random(seed);
    const double end = phone.Now() + 6.0;
    while (phone.Now() < end) {
        switch (random.Range(0, 4)) {
        case 0:
            VoiceChatController::EnableMic(!VoiceChatController::enableMicrophone);
            break;
        case 1:
            VoiceChatController::EnableSpeaker(!VoiceChatController::enableSpeaker);
            break;
        case 2:
            VoiceChatController::Close();
            phone.store.EnterVoiceChatRoom();
            break;
        case 3:
            phone.PutAway(random.Range(0.1f, 1.0f));
            break;
        }
        phone.Wait(random.Range(0.0f, 0.5f));
    }
    VoiceChatController::EnableMic(true);
    VoiceChatController::EnableSpeaker(true);
    phone.Wait(end + 2.0 - phone.Now());
}

void LoseConnectionAndReturn(PersonsPhone& phone)
{
    const int before = phone.store.profilesReceived;
    phone.LoseConnection(3.0);
    ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::Tips); }));
    phone.ui.GetCurrentMenu()->UIResponse_Close();
    ASSERT_TRUE(phone.Until([&] { return phone.store.profilesReceived > before; }));
    phone.Wait(0.5);
}

} // namespace

// Friends must hear each other after random changes of the voice settings, in the next party after a lost
// connection, and after a match.
TEST(VoiceChat, WorksAgainAfterChangedSettingsReconnectionsAndMatches)
{
    for (const auto& [sdk, unlucky] : {std::pair(0, Ben), {1, Ann}}) {
        SCOPED_TRACE(fmt::format("engine {}, {} loses the connection", sdk, unlucky == Ann ? "Ann" : "Ben"));
        const auto talk = [&](PersonsPhone& phone, Voice own, Voice other) {
            ConfigDyncmicClient::ins.ChatSdk = sdk;
            Talker& me = Talker::On(phone, own);
            const auto hears = [&] {
                phone.Wait(4.0);
                return me.Hears(other);
            };
            own == Ann ? LeadParty(phone) : JoinParty(phone);
            ChangeVoiceSettingsAtRandom(phone, 2 * sdk + own);
            EXPECT_TRUE(hears());

            const int64_t guest = phone.store.teamList.back().Data->UserID;
            if (own == unlucky) {
                VoiceBackEnd& engine =
                    sdk ? static_cast<VoiceBackEnd&>(*VoiceSdkHost::ins) : *VoiceChatMgr::ins;
                for (const C_MatchGamer& member : phone.store.teamList)
                    engine.AddAudioBlackList(std::to_string(member.Data->AccountID));
                phone.Wait(3.0);
                EXPECT_TRUE(me.HearsNobody()) << "blocked players must be silent while they share the room";
                LoseConnectionAndReturn(phone);
                phone.Signal("I am back");
            } else {
                ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I am back"); }));
                EXPECT_TRUE(me.HearsNobody());
            }
            if (own == Ann) {
                if (phone.Lobby().WhatIsShown().main)
                    phone.OpenRoom();
                phone.Wait(0.5);
                LoginHelper::sendChatMsg(0, "once more", 0, 0);
                phone.Wait(0.5);
                LoginHelper::sendInviteOther(guest, MatchmakingType::Normal);
            } else {
                phone.AnswerOk();
            }
            ASSERT_TRUE(phone.Until([&] { return phone.store.teamList.size() == 2; }));
            EXPECT_TRUE(hears()) << "in the next party";

            if (own == Ann) {
                ASSERT_TRUE(phone.Press("BTN_START"));
            }
            ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            ASSERT_TRUE(PlayAgain(phone));
            phone.Signal(own == Ann ? "Ann is done" : "Ben is done");
            ASSERT_TRUE(
                phone.Until([&] { return phone.HasSignal(own == Ann ? "Ben is done" : "Ann is done"); }));
            EXPECT_TRUE(hears()) << "after a match";
        };
        Phones(QuickMatches)
            .Play({[&](PersonsPhone& phone) { talk(phone, Ann, Ben); },
                   [&](PersonsPhone& phone) { talk(phone, Ben, Ann); }});
    }
}
