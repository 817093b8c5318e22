#include "tools/gallery/LobbyPictures.h"

#include "engine/data/StoredFiles.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"
#include "engine/ui/ScrollView.h"
#include "online/ConfigDyncmicClient.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/ui/MenuStage.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMatchSettingModifiersModule.h"
#include "ui/screens/UIMatchSettingTeamsModule.h"
#include "ui/screens/UIMenuMatchSettings.h"
#include "ui/screens/UIMenuOptions.h"
#include "ui/screens/UIMenuTeach.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/widgets/UISliderButton.h"

namespace {

// Three characters are anybody's, the others cost adverts or matches.
void PriceCharacters()
{
    ConfigDyncmicClient::ins.AdConfig.clear();
    ConfigDyncmicClient::ins.isOpenTimeLimtGame = true;
    for (int i = 0; i < 20; ++i) {
        AdConfig& way = ConfigDyncmicClient::ins.AdConfig.emplace_back();
        way.typeId = i % 3;
        way.num = i < 3 ? 0 : 5;
    }
}

UIMenuMatchSettings& ModeChoice()
{
    return *UIManager::Instance().GetMenu<UIMenuMatchSettings>(UIMenuBase::MenuType::MatchSettings);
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

const std::pair<std::string_view, void (*)(UIMenuLobby&)> views[] = {
    {"main", [](UIMenuLobby&) {}},
    {"gift", [](UIMenuLobby& lobby) { lobby.setCharacterIndex(5, true); }},
    {"locked", [](UIMenuLobby& lobby) { lobby.setCharacterIndex(9, true); }},
    {"ranked", [](UIMenuLobby& lobby) { lobby.setCharacterIndex(10, true); }},
    {"room",
     [](UIMenuLobby& lobby) {
         lobby.setCharacterIndex(1, true);
         lobby.BeginStartMatch(0, false);
     }},
    {"characters",
     [](UIMenuLobby& lobby) {
         lobby.OnClickToBack();
         lobby.setCharacterIndex(1, true);
         lobby.OnClickToOpenSingleMode();
     }},
    {"bots",
     [](UIMenuLobby& lobby) {
         lobby.onClickNextStep();
         for (int i = 0; i < 5; ++i)
             lobby.OnClickAdd();
     }},
    {"gifted",
     [](UIMenuLobby&) {
         UIManager& ui = UIManager::Instance();
         auto& gift = *ui.GetMenu<UIMenuUnlocked>(UIMenuBase::MenuType::Unlocked);
         gift.UnlockHat(CharacterType::Avocado, HatType::Chef);
         ui.AddOverlayMenu(&gift);
         World::Current().Run(2.0);
     }},
    // What lies between the lobby and a match.
    {"teams",
     [](UIMenuLobby& lobby) {
         UIManager::Instance().RemoveAllOverlayMenu(true);
         UIManager::Instance().PushMenu(ModeChoice(), true);
         ModeChoice().OnClickMode(1);
         ModeChoice().UIResponse_Proceed();
         World::Current().Run(0.5);
         ModeChoice().currentMatchSettingModule->Get<UIMatchSettingTeamsModule>()->SetTeamLeft();
         World::Current().Run(lobby.AreAllPlayersOnATeam() ? 0.0 : 2.0);
     }},
    {"rules", [](UIMenuLobby&) { ModeChoice().UIResponse_Proceed(); }},
    {"modifiers", [](UIMenuLobby&) { ModeChoice().UIResponse_Modifiers(); }},
    {"powers",
     [](UIMenuLobby&) {
         auto& page = *ModeChoice().currentMatchSettingModule->Get<UIMatchSettingModifiersModule>();
         page.availablePowerups->SetValue(2, true);
         page.powerupToggles[3]->OnSubmit(By::Touch);
         World::Current().Run(0.1);
         page.GetInChildren<ScrollView>()->SetPosition(0.0f);
     }},
    {"keys",
     [](UIMenuLobby&) {
         auto& options = *UIManager::Instance().GetMenu<UIMenuOptions>(UIMenuBase::MenuType::Options);
         UIManager::Instance().PushMenu(options, true);
         options.UIResponse_GoToOptionsModuleControls();
     }},
    // The first lesson.
    {"walk", [](UIMenuLobby&) { StartLesson(); }},
    {"dash",
     [](UIMenuLobby&) {
         UIManager::Instance().GetMenu<UIMenuTeach>(UIMenuBase::MenuType::Teach)->setTeachStep(4);
     }},
    {"controls",
     [](UIMenuLobby&) {
         UIManager::Instance().GetMenu<UIMenuTeach>(UIMenuBase::MenuType::Teach)->setTeachStep(7);
         World::Current().Run(1.5);
     }},
};

} // namespace

bool DrawLobby(const std::filesystem::path& folder)
{
    for (const MenuStage::Shape& shape : MenuStage::shapes) {
        for (const std::string& language : Localization::Languages()) {
            StoredFiles::ForThisRun stored;
            PriceCharacters();
            MatchRunner runner(MatchRunner::Closed::Yes);
            DeviceOptions options;
            options.hasWindow = false;
            options.size = shape.size;
            std::unique_ptr<Device> device = Device::Open(runner.world, options);
            if (!device)
                return false;
            Painter painter(runner.world, true);
            runner.Open();
            runner.world.Get<Screen>().SetInsets({shape.notch, 0.0f, shape.notch, 0.0f});
            UIManager& ui = UIManager::Instance();
            ui.PopAllMenus();
            auto& lobby = *ui.GetMenu<UIMenuLobby>(UIMenuBase::MenuType::Lobby);
            ui.PushMenu(lobby, true);
            runner.world.Run(0.1);
            for (auto& [name, show] : views) {
                Localization::SetLanguage(language);
                show(lobby);
                runner.world.Run(0.8);
                painter.Draw();
                std::string file =
                    fmt::format("Lobby-{}-{}-{}.png", name, shape.name, Localization::CurrentCode());
                if (!device->Read().Save((folder / file).string()))
                    return false;
            }
        }
    }
    return true;
}
