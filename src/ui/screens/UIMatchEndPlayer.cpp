#include "ui/screens/UIMatchEndPlayer.h"

#include "arena/AudioManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/MatchAward.h"
#include "core/Scoreboard.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/data/Random.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/PlayerManager.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/widgets/PlayerLooks.h"

COMPONENT(UIMatchEndPlayer)

namespace {
constexpr Vec3 ShownScale{1.3f, 1.3f, 1.0f};
} // namespace

void UIMatchEndPlayer::PopIn(GameObject& object, Vec3 from, Vec3 to)
{
    Tween::CompleteAll(object);
    object.SetLocalScale(to);
    Tween::Scale(object, to, 0.2f).From(from).With(Ease::OutBack).InRealTime();
    Tween::PunchTurn(object, {0.0f, 0.0f, Random::Effects().Range(2.0f, 4.0f)}, 0.35f).InRealTime();
}

void UIMatchEndPlayer::SetupUIPlayer(int id)
{
    UIPlayer::SetupUIPlayer(id);
    awardsReceived.clear();
    for (GameObject* tile : awardTiles)
        tile->SetActive(false);
    ScheduleLayoutUpdate();
}

void UIMatchEndPlayer::SetupUIPlayer(int id, const Template* setCharacter, int ofTeam, PlayerType type,
                                     HatType equippedHat)
{
    const UserInfo* user = PlayerManager::Instance().getMatchPlayer(id);
    playerNameTxt->isVisible = user != nullptr;
    if (user)
        PlayerLooks::ShowName(playerNameTxt, user->UserName);

    SetupUIPlayer(id);
    SetCharacterModel(setCharacter, 0);
    SetTeam(ofTeam);
    SetIsWinner(false);
    setMVP(false);
    playerType = type;
    UpdateAppearance();
    if (!character)
        return;
    character->RemoveCurrentHat();
    character->Wear(equippedHat);
    character->SetIsVisible(false);
}

void UIMatchEndPlayer::SetTeam(int newTeam)
{
    UIPlayer::SetTeam(newTeam);
    if (newTeam == Teams::One || newTeam == Teams::Two)
        circle->color = ColorManager::Instance().GetTeamBackgroundColor(newTeam);
}

void UIMatchEndPlayer::ScheduleLayoutUpdateForAllPlayers()
{
    if (auto* menu = GetInParents<UIMenuMatchEnd>())
        for (UIMatchEndPlayer* panel : menu->uiPlayers)
            if (panel)
                panel->ScheduleLayoutUpdate();
}

void UIMatchEndPlayer::SetActive(bool active)
{
    gameObject().SetActive(active);
    Tween::CompleteAll(*canvasGroup);
    canvasGroup->alpha = 0.0f;
}

void UIMatchEndPlayer::UpdateAppearance()
{
    lightColor = LightColor();
    circle->color = lightColor.WithAlpha(0.5f);
}

void UIMatchEndPlayer::setMVP(bool isMVP)
{
    winBg->isVisible = winBg1->isVisible = isMVP;
    if (auto* menu = GetInParents<UIMenuMatchEnd>(); menu && menu->playersBgSprite.size() == 2)
        background->sprite = menu->playersBgSprite[isMVP];
}

void UIMatchEndPlayer::SetIsWinner(bool isWinner)
{
    if (isWinner) {
        Tween::CompleteAll(gameObject());
        gameObject().SetLocalScale(ShownScale);
        Tween::Scale(gameObject(), ShownScale, 0.16f).From(Vec3(1.1f)).InRealTime();
    }
    if (!character)
        return;
    character->SetFacialExpression(isWinner ? FacialExpression::happy : FacialExpression::sad, 600.0f);
    if (isWinner && character->anim) {
        character->anim->ResetTrigger("Hero");
        character->anim->SetTrigger("Hero");
    }
}

bool UIMatchEndPlayer::IsWinner() const
{
    return Scoreboard::Instance().IsMatchWinner(SettingsManager::Instance().teamMatch ? team : playerID);
}

Sequence UIMatchEndPlayer::ShowAwards()
{
    AudioManager::PlayOneShot("event:/ui/matchend_show_player");
    PopIn(gameObject(), {0.65f, 0.65f, 0.5f}, ShownScale);
    UIManager::Instance().CameraShake({0.0f, 1.0f}, 10.0f, 0.15f);
    Tween::Float(*canvasGroup, 0.0f, 1.0f, 0.15f, [this](float alpha) {
        canvasGroup->alpha = alpha;
    }).InRealTime();
    if (character)
        character->SetIsVisible(true);

    const bool isWinner = IsWinner();
    if (isWinner && character)
        character->SetFacialExpression(FacialExpression::content, 0.4f);
    co_await WaitReal(0.2f);
    if (isWinner) {
        co_await WaitReal(0.2f);
        AudioManager::PlayOneShot("event:/ui/matchend_show_winner");
    }
    SetIsWinner(isWinner);
    for (size_t i = 0; i < std::min(awardsReceived.size(), awardTiles.size()); ++i) {
        co_await WaitReal(0.2f);
        ShowAward(i, *awardsReceived[i], isWinner);
    }
    co_await WaitReal(0.2f);
}

void UIMatchEndPlayer::ShowAward(size_t tile, const MatchAward& award, bool isWinner)
{
    GameObject& shown = *awardTiles[tile];
    shown.SetActive(true);
    PopIn(shown, Vec3(0.5f), Vec3(1.0f));
    if (auto* plate = shown.Get<Image>())
        plate->color = lightColor;
    if (auto* words = shown.GetInChildren<Text>())
        words->text = Localization::Text(award.Description);
    AudioManager::PlayOneShot(isWinner ? "event:/ui/matchend_show_award_winner"
                                       : "event:/ui/matchend_show_award_loser");
}
