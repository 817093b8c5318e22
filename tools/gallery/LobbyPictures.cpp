#include "tools/gallery/LobbyPictures.h"

#include "core/Roster.h"
#include "core/Utils.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Device.h"
#include "engine/device/Display.h"
#include "engine/input/InputMapping.h"
#include "engine/render/Painter.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Toggle.h"
#include "fighters/Emoji.h"
#include "fighters/Hat.h"
#include "online/ChatData.h"
#include "online/ConfigDyncmicClient.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "services/voice/VoiceChatController.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/ui/MenuFaults.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/hats/UIMenuShop.h"
#include "ui/hats/UIMenuSpecialPackage.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuChat.h"
#include "ui/people/UIMenuFriend.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/screens/InputCancasRoot.h"
#include "ui/screens/UIMatchSettingModifiersModule.h"
#include "ui/screens/UIMatchSettingTeamsModule.h"
#include "ui/screens/UIMenuMatchSettings.h"
#include "ui/screens/UIMenuOptions.h"
#include "ui/screens/UIMenuTeach.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/widgets/MicrophoneAndVoice.h"
#include "ui/widgets/UISliderButton.h"

namespace {

void FillShop()
{
    for (const Hat& hat : Roster::Instance().hatLibrary)
        if (const int number = int(hat.number); hat.number > HatType::Crown)
            ConfigDyncmicClient::ins.goodsConfig.push_back(
                {number, hat.name, 3, number % 4, number % 9 == 0, true});
    StoredSettings::SetInt("Goods_Fez", 1);
}

// Sets prices for the characters: three are free, the others cost adverts or matches.
void PriceCharacters()
{
    ConfigDyncmicClient::ins.AdConfig.clear();
    ConfigDyncmicClient::ins.goodsConfig.clear();
    ConfigDyncmicClient::ins.isOpenTimeLimtGame = true;
    ConfigDyncmicClient::ins.SpecialPackageConfig = {{{2, 24, 20}}, {{15, 14}},   {{31, 32, 11}},
                                                     {{26, 23}},    {{16, 8, 3}}, {{25, 18, 22}}};
    ConfigDyncmicClient::ins.OpenPackageProbability = 0.0f;
    for (int i = 0; i < 20; ++i) {
        AdConfig& way = ConfigDyncmicClient::ins.AdConfig.emplace_back();
        way.typeId = i % 3;
        way.num = i < 3 ? 0 : 5;
    }
}

UIMenuMatchSettings& ModeChoice()
{
    return *UIManager::Instance().GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings);
}

void StartLesson()
{
    UIManager& ui = UIManager::Instance();
    GameOptions& options = SettingsManager::Instance().GameOptions;
    options.teachMode = options.showButtonHints = true;
    options.teachIndex = 0;
    ui.Start(ui.StartTeach());
    for (int i = 0; i < 1800 && options.teachIndex != 3; ++i)
        World::Current().Frame(1.0 / 60.0);
}

// Adds friends, some with names that are hard to display: very long ones, markup, control characters, emoji.
void MeetPeople()
{
    const std::string names[]{"食物王国",     "<size=200>Ann</size>",
                              "\u202eneB",    "Zoë\n\tof Oz",
                              "😀🍕 Dora 🎩", std::string(10'000, 'x'),
                              "مرحبا",        "",
                              "Wendell Ke",   "Minnie"};
    PlayerManager& people = PlayerManager::Instance();
    people.friendIdolsData.clear();
    for (const std::string& name : names) {
        const int number = int(people.friendIdolsData.size());
        people.friendIdolsData.push_back({1'000'000 + number, name,
                                          number < 3   ? 100
                                          : number < 5 ? 1
                                                       : -1,
                                          (number * 7 + 1) % 21, 12, 34, number * number * 9, number * 150,
                                          (Utils::GetTimestampSeconds() - number * number * 900) * 1000, 0});
    }
}

UIMenuChat& Chat()
{
    return *UIManager::Instance().GetMenu<UIMenuChat>(MenuType::Chat);
}

// Adds messages of friends, strangers and the player to all channels of the chat.
void Talk()
{
    const std::string words[]{"Hi!", "今晚八点一起来竞技场吧，带上你的朋友[0][11]",
                              "<size=200>I am large</size>",
                              "Where is everybody? I have been waiting in the arena for [6]", "[7][7][7]"};
    PlayerManager& people = PlayerManager::Instance();
    MeetPeople();
    people.Listen();
    people.roleData.AccountID = 7;
    for (int channel : {UIMenuChat::World, UIMenuChat::Private, UIMenuChat::Party})
        for (size_t i = 0; i < std::size(words); ++i) {
            C_FriendData speaker = people.friendIdolsData[channel == UIMenuChat::Private ? 0 : i];
            int64_t param = i == 3 && channel == UIMenuChat::World ? 5 : 0;
            if (i == 2) {
                param = channel == UIMenuChat::Private ? speaker.AccountID : 0;
                speaker.AccountID = people.roleData.AccountID;
            }
            const D2C_TalkGet line{{}, channel, words[i], speaker, 0, param};
            MsgListener::SendMessage(ListenerType::D2C_TalkGet, line);
        }
}

UIMenuFriend& Friends()
{
    return *UIManager::Instance().GetMenu<UIMenuFriend>(MenuType::Friend);
}

// Lets friends join the player's party. `leads` makes the player its master, otherwise the first friend is.
void GatherParty(UIMenuLobby& lobby, std::initializer_list<int> characters, bool leads)
{
    PlayerManager& store = PlayerManager::Instance();
    store.teamList.assign(1, {1, leads, C_FriendData{store.roleData.AccountID, store.roleData.Name}, 0});
    for (int character : characters) {
        const C_FriendData& person = store.friendIdolsData[store.teamList.size() - 1];
        store.teamList.push_back({character, !leads && store.teamList.size() == 1, person, 2});
    }
    lobby.BeginStartMatch(MatchmakingType::Ranked, false);
    store.TryAddRoomPlayer();
}

void ShowOptions()
{
    Display& display = World::Current().Get<Display>();
    for (const auto& [width, height] : {std::pair(640, 480),
                                        {800, 600},
                                        {1024, 768},
                                        {1280, 720},
                                        {1280, 800},
                                        {1366, 768},
                                        {1440, 900},
                                        {1600, 900},
                                        {1680, 1050},
                                        {1920, 1080}})
        display.resolutions.push_back({width, height, 60});
    display.current = {1920, 1080, 60};
    UIManager::Instance().PushMenu(*UIManager::Instance().GetMenu(MenuType::Options), true);
}

void ShowOverlay(MenuType type)
{
    UIManager::Instance().AddOverlayMenu(UIManager::Instance().GetMenu(type));
}

const std::pair<std::string_view, void (*)(UIMenuLobby&)> views[] = {
    {"main", [](UIMenuLobby&) {}},
    {"talk", [](UIMenuLobby&) { Talk(); }},
    {"chat", [](UIMenuLobby&) { Chat().OnClickChat(); }},
    {"private", [](UIMenuLobby&) { Chat().UIResponse_Select(UIMenuChat::Private); }},
    {"partychat",
     [](UIMenuLobby&) {
         Chat().UIResponse_Select(UIMenuChat::Party);
         Chat().OnClickOpenEmoji();
     }},
    {"friends",
     [](UIMenuLobby&) {
         Chat().OnCloseChatAll();
         World::Current().Run(0.3);
         MeetPeople();
         UIMenuFriend::Open(UIMenuFriend::Mode::Friends);
     }},
    {"fans", [](UIMenuLobby&) { Friends().UIResponse_Select(UIMenuFriend::Fans); }},
    {"finder", [](UIMenuLobby&) { Friends().UIResponse_AddFriend(); }},
    {"invites",
     [](UIMenuLobby&) {
         UIManager::Instance().PopMenu();
         ServerConfig::ins.mMatchType = MatchmakingType::Ranked;
         UIMenuFriend::Open(UIMenuFriend::Mode::Invite);
     }},
    {"invited",
     [](UIMenuLobby&) {
         const int64_t sender = PlayerManager::Instance().friendIdolsData[1].AccountID;
         MsgListener::SendMessage(ListenerType::G2C_GateTeamInvite,
                                  G2C_GateTeamInvite{0, sender, int(MatchmakingType::Ranked), 0});
     }},
    {"card", [](UIMenuLobby&) { UIMenuOtherPlayerCard::Show(PlayerManager::Instance().friendIdolsData[1]); }},
    {"me",
     [](UIMenuLobby&) {
         ServerConfig::ins.mMatchType = MatchmakingType::Normal;
         UIManager::Instance().RemoveAllOverlayMenu(true);
         UIManager::Instance().PopMenu();
         ShowOverlay(MenuType::MyPlayerCard);
     }},
    {"heads", [](UIMenuLobby&) { ShowOverlay(MenuType::PlayerIconSetting); }},
    {"shop",
     [](UIMenuLobby&) {
         UIManager::Instance().RemoveAllOverlayMenu(true);
         FillShop();
         ShowOverlay(MenuType::Shop);
     }},
    {"hat",
     [](UIMenuLobby&) {
         UIManager::Instance().GetMenu<UIMenuShop>(MenuType::Shop)->SelectShopItem(int(HatType::TopHat));
     }},
    {"wardrobe",
     [](UIMenuLobby& lobby) {
         UIManager::Instance().RemoveAllOverlayMenu(true);
         for (const char* hat : {"Chef", "Halo", "Viking", "Pirate"})
             StoredSettings::SetInt(fmt::format("Goods_{}", hat), 1);
         lobby.OnClickToShowOrnament();
     }},
    {"package",
     [](UIMenuLobby&) {
         UIManager::Instance().RemoveAllOverlayMenu(true);
         UIMenuSpecialPackage::Open(2, false, UIMenuSpecialPackage::StartPage::SingleMode);
     }},
    {"gift",
     [](UIMenuLobby& lobby) {
         UIManager::Instance().RemoveAllOverlayMenu(true);
         lobby.setCharacterIndex(5, true);
     }},
    {"locked", [](UIMenuLobby& lobby) { lobby.setCharacterIndex(9, true); }},
    {"ranked", [](UIMenuLobby& lobby) { lobby.setCharacterIndex(10, true); }},
    {"room",
     [](UIMenuLobby& lobby) {
         lobby.setCharacterIndex(1, true);
         lobby.BeginStartMatch(MatchmakingType::Ranked, false);
     }},
    {"guest", [](UIMenuLobby& lobby) { GatherParty(lobby, {7}, true); }},
    {"party", [](UIMenuLobby& lobby) { GatherParty(lobby, {7, 5}, true); }},
    {"visit", [](UIMenuLobby& lobby) { GatherParty(lobby, {7, 5}, false); }},
    {"search",
     [](UIMenuLobby& lobby) {
         lobby.SetRoomState(1);
         World::Current().Run(2.0);
     }},
    {"characters",
     [](UIMenuLobby& lobby) {
         lobby.SetRoomState(0);
         ServerConfig::ins.mMatchType = MatchmakingType::Normal;
         lobby.OnClickToBack();
         lobby.setCharacterIndex(1, true);
         lobby.OnClickToOpenSingleMode();
     }},
    {"pricy", [](UIMenuLobby& lobby) { lobby.setCharacterIndex(9, true); }},
    {"company",
     [](UIMenuLobby& lobby) {
         lobby.setCharacterIndex(1, true);
         for (int pad : {1, 2, 3})
             World::Current().Get<InputMapping>().PadConnected(pad, "pad", "A pad", false);
         World::Current().Run(3.0);
         lobby.uiPlayers[1]->setSelect(2, false);
         lobby.uiPlayers[2]->setSelect(9, false);
         lobby.UpdateBotSliders();
     }},
    {"bots",
     [](UIMenuLobby& lobby) {
         for (int pad : {1, 2, 3})
             World::Current().Get<InputMapping>().PadDisconnected(pad);
         World::Current().Run(3.0);
         lobby.setCharacterIndex(1, true);
         lobby.onClickNextStep();
         for (int i = 0; i < 5; ++i)
             lobby.OnClickAdd();
     }},
    {"gifted",
     [](UIMenuLobby&) {
         UIManager& ui = UIManager::Instance();
         auto& gift = *ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
         gift.UnlockHat(CharacterType::Avocado, HatType::Chef);
         ui.AddOverlayMenu(&gift);
         World::Current().Run(2.0);
     }},
    // The menus between the lobby and a match.
    {"modes",
     [](UIMenuLobby&) {
         UIManager::Instance().RemoveAllOverlayMenu(true);
         UIManager::Instance().PushMenu(ModeChoice(), true);
         ModeChoice().OnClickMode(GameMode::team);
     }},
    {"teams",
     [](UIMenuLobby& lobby) {
         ModeChoice().UIResponse_Proceed();
         World::Current().Run(0.5);
         ModeChoice().currentMatchSettingModule->Get<UIMatchSettingTeamsModule>()->SetTeamLeft();
         World::Current().Run(lobby.AreAllPlayersOnATeam() ? 0.0 : 2.0);
     }},
    {"rules", [](UIMenuLobby&) { ModeChoice().UIResponse_Proceed(); }},
    {"modifiers",
     [](UIMenuLobby&) {
         ModeChoice().UIResponse_Modifiers();
         auto& page = *ModeChoice().currentMatchSettingModule->Get<UIMatchSettingModifiersModule>();
         World::Current().Get<Selection>().Select(&page.autoBalance->gameObject(), By::Touch);
     }},
    {"powers",
     [](UIMenuLobby&) {
         auto& page = *ModeChoice().currentMatchSettingModule->Get<UIMatchSettingModifiersModule>();
         page.availablePowerups->SetValue(2, true);
         page.powerupToggles[3]->OnSubmit(By::Touch);
         World::Current().Run(0.1);
         page.GetInChildren<ScrollView>()->SetPosition(0.0f);
     }},
    // Online: the vote for a mode, then the choice of teams.
    {"vote",
     [](UIMenuLobby&) {
         UIManager::Instance().PopMenu();
         ServerConfig::ins.mRemoteMode = true;
         ServerConfig::ins.mSelectModeTime = 9.0f;
         for (int i = 0; const char* name :
                         {"Malcolm Lo", "Theo Fenwi", "食物王国的朋友们都来", "Minnie", "Wendell Ke", "Ada"})
             PlayerManager::Instance().AddPlayer({100 + i, i, GamerBundle{i, name, i, 0}, 0, 0}), ++i;
         UIManager::Instance().PushMenu(ModeChoice(), true);
     }},
    {"sides",
     [](UIMenuLobby&) {
         using L = ListenerType;
         MsgListener::SendMessage(L::MP2C_Actor_SyncModeVote_Ntt, MP2C_Actor_SyncModeVote_Ntt{{}, {1, 4, 1}});
         MsgListener::SendMessage(L::MP2C_Actor_ModeVoteResult_Ntt,
                                  MP2C_Actor_ModeVoteResult_Ntt{{}, int(GameMode::team), 5});
         MsgListener::SendMessage(L::MP2C_Actor_SyncTeam_Ntt,
                                  MP2C_Actor_SyncTeam_Ntt{{}, {100}, {101, 102, 103, 104, 105}});
         MsgListener::SendMessage(L::Actor_SyncGameState_Ntt,
                                  Actor_SyncGameState_Ntt{{}, int(ServerGameState::TeamSelect), 9999});
     }},
    {"options",
     [](UIMenuLobby&) {
         UIManager::Instance().PopMenu();
         PlayerManager::Instance().players.clear();
         ServerConfig::ins.mRemoteMode = false;
         ShowOptions();
     }},
    {"more",
     [](UIMenuLobby&) {
         auto& options = *UIManager::Instance().GetMenu<UIMenuOptions>(MenuType::Options);
         options.GetInChildren<ScrollView>()->SetPosition(0.0f);
         World::Current().Get<Selection>().Select(&options.exhibitionToggle->gameObject(), By::Touch);
     }},
    {"keys",
     [](UIMenuLobby&) {
         UIManager::Instance()
             .GetMenu<UIMenuOptions>(MenuType::Options)
             ->UIResponse_GoToOptionsModuleControls();
     }},
    // The first lesson.
    {"walk", [](UIMenuLobby&) { StartLesson(); }},
    {"dash",
     [](UIMenuLobby&) { UIManager::Instance().GetMenu<UIMenuTeach>(MenuType::Teach)->setTeachStep(4); }},
    {"controls",
     [](UIMenuLobby&) {
         UIManager::Instance().GetMenu<UIMenuTeach>(MenuType::Teach)->setTeachStep(7);
         World::Current().Run(1.5);
     }},
    // An online match, with the microphone switched off.
    {"voice",
     [](UIMenuLobby&) {
         UIManager::Instance().GetCurrentMenu()->UIResponse_Close();
         VoiceChatController::EnableMic(false);
         InputCancasRoot::Instance()->EndTeach();
         InputCancasRoot::Instance()->voice->SetState(true);
     }},
    {"wheel",
     [](UIMenuLobby&) {
         const UIRect& button = *World::Current().FindAll<SendEmoji>().front()->Get<UIRect>();
         World::Current().Get<Touches>().Down(1, button.LocalToScreen(Vec2(0.0f)));
     }},
};

} // namespace

bool DrawLobby(const std::filesystem::path& folder, const MenuStage::Shape& shape)
{
    for (const std::string& language : Localization::Languages()) {
        StoredFiles::TemporaryStorage stored;
        PriceCharacters();
        MatchRunner runner({.screen = DeviceOptions{.size = shape.size, .hasWindow = false},
                            .drawMode = GameSetup::DrawMode::OnDemand});
        if (!runner.device)
            return false;
        runner.world.Get<Screen>().SetInsets({shape.notch, 0.0f, shape.notch, 0.0f});
        UIManager& ui = UIManager::Instance();
        ui.PopAllMenus();
        auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
        Localization::SetLanguage(language);
        ui.PushMenu(lobby, true);
        runner.world.Run(0.1);
        for (auto& [name, show] : views) {
            Localization::SetLanguage(language);
            show(lobby);
            runner.world.Run(0.8);
            runner.painter->Draw(); // updates what has moved while nothing was drawn
            runner.painter->Draw();
            std::string file =
                fmt::format("Lobby-{}-{}-{}.png", name, shape.name, Localization::CurrentCode());
            for (UIMenuBase* menu : runner.world.FindAll<UIMenuBase>())
                for (const std::string& fault : MenuFaults(menu->gameObject()))
                    std::printf("%s: %s\n", file.c_str(), fault.c_str());
            if (!runner.device->Read().Save((folder / file).string()))
                return false;
        }
    }
    return true;
}
