#include "ui/screens/UIMenuUnlocked.h"

#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "core/Roster.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/data/Random.h"
#include "engine/render/Particles.h"
#include "engine/ui/Selection.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Player.h"
#include "online/PlayerManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/hats/UIMenuSpecialPackage.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuMatchEnd.h"

COMPONENT(UIUnlockedPlayer)
COMPONENT(UIMenuUnlocked)

void UIUnlockedPlayer::SetupUIPlayer(const Template* figure, HatType hat)
{
    UIPlayer::SetupUIPlayer(0);
    canvasGroup = Get<CanvasGroup>();
    SetCharacterModel(figure, 0);
    SetTeam(Teams::None);
    if (character) {
        character->Wear(hat);
        character->gameObject().SetActive(false);
    }
    if (canvasGroup)
        canvasGroup->alpha = 0.0f;
}

void UIUnlockedPlayer::Show()
{
    Tween::CompleteAll(gameObject());
    Tween::Scale(gameObject(), Vec3(1.0f), 0.4f).From(Vec3(0.1f)).With(Ease::OutBack).InRealTime();
    Tween::PunchTurn(gameObject(), {0.0f, 0.0f, Random::Effects().Range(4.0f, 6.0f)}, 0.65f).InRealTime();
    UIManager::Instance().CameraShake({0.0f, 1.0f}, 10.0f, 0.15f);
    if (canvasGroup)
        Tween::Float(*canvasGroup, 0.0f, 1.0f, 0.15f, [group = canvasGroup.Get()](float alpha) {
            group->alpha = alpha;
        }).InRealTime();
    if (!character)
        return;
    character->gameObject().SetActive(true);
    character->SetFacialExpression(FacialExpression::content, 600.0f);
}

void UIMenuUnlocked::UnlockCharacter(CharacterType character)
{
    Log::Info("Unlock character {0}", NameOf(character));
    characterType = character;
    hatType = HatType::None;
    uISpecialPackage = nullptr;
}

void UIMenuUnlocked::UnlockHat(CharacterType character, HatType hat)
{
    Log::Info("Unlock hat {0} for {1}", NameOf(hat), NameOf(character));
    characterType = character;
    hatType = hat;
    uISpecialPackage = nullptr;
}

void UIMenuUnlocked::Init()
{
    UIMenuBase::Init();
    TimeKeeper::Instance().ResetTimeScale();
    UIManager::Instance().DisableGameplayCanvas();
    continueButton->SetActive(false);
    equipButton->SetActive(false);

    const Template* figure = Roster::Instance().GetCharacterTemplate(characterType);
    uiPlayer->SetupUIPlayer(figure, hatType);
    unlockedTitle->text =
        Localization::Text(hatType == HatType::None ? "unlocked_character" : "unlocked_hat");
    characterTitle->text = Localization::Text(Roster::CharacterName(characterType));
    characterTitle->color =
        HSBColor::TitleShade(uiPlayer->character ? uiPlayer->character->colorDefault : Color());
    headerRT->gameObject().SetActive(false);
    for (UIRect* circle : backgroundCircles) {
        Tween::CompleteAll(circle->gameObject());
        circle->gameObject().SetLocalScale(Vec3(0.0f));
    }
    Start(IntroAnimation());
}

void UIMenuUnlocked::OnDisabled()
{
    uiPlayer->SetCharacterModel(nullptr, 0); // returns the model to its pool
}

// Shows the unlocked item first, and its buttons once everybody has had time to see it.
Sequence UIMenuUnlocked::IntroAnimation()
{
    Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    AudioManager::PlayOneShot("event:/ui/unlock_item");
    if (appearPFX)
        appearPFX->Play();
    for (size_t i = 0; i < backgroundCircles.size(); ++i)
        Tween::Scale(backgroundCircles[i]->gameObject(), Vec3(1.0f), float(i + 1) * 1.5f)
            .From(Vec3(0.001f))
            .With(Ease::OutExpo)
            .InRealTime();
    co_await WaitReal(shortWaitTime);
    headerRT->gameObject().SetActive(true);
    Tween::Scale(headerRT->gameObject(), Vec3(1.0f), 0.4f).From(Vec3(0.25f)).With(Ease::OutBack).InRealTime();
    uiPlayer->Show();
    co_await WaitReal(1.5f);
    equipButton->SetActive(hatType != HatType::None && Wearer());
    continueButton->SetActive(true);
    keys.reset();

    if (PlayerManager::Instance().players.empty())
        co_return;
    co_await WaitReal(autoCloseDelay); // then closes itself, since the player's party may be waiting
    UIResponse_Close();
}

// Also shows the next hat of a package, however the menu was closed.
void UIMenuUnlocked::UIResponse_Close()
{
    UIMenuBase::UIResponse_Close();
    ContinueOpen();
}

void UIMenuUnlocked::ContinueOpen()
{
    if (UIMenuSpecialPackage* package = std::exchange(uISpecialPackage, nullptr))
        package->PopupUnlockedPage();
}

Player* UIMenuUnlocked::Wearer() const
{
    for (Player* player : GameManager::Instance().players)
        if (player->character && player->character->characterType == characterType)
            return player;
    return nullptr;
}

void UIMenuUnlocked::UIResponse_EquipNow()
{
    if (Player* wearer = Wearer())
        wearer->character->equippedHat = hatType;
    auto* lobby = UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby);
    lobby->WearHat(characterType, hatType); // also for later matches
    auto* matchEnd = As<UIMenuMatchEnd>(UIManager::Instance().FindMenu(MenuType::MatchEnd));
    for (size_t i = 0; matchEnd && i < matchEnd->uiPlayers.size(); ++i) {
        CharacterPlayer* figure = matchEnd->uiPlayers[i]->character;
        if (!figure || !figure->gameObject().IsActive() || figure->characterType != characterType)
            continue;
        figure->Wear(hatType);
        AudioManager::PlayOneShot("event:/ui/equip_hat");
        break;
    }
    UIResponse_Close();
}
