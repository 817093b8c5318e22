#include "ui/screens/UIScoreRow.h"

#include "arena/AudioManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "core/Scoreboard.h"
#include "engine/animation/Tween.h"
#include "engine/data/Random.h"
#include "engine/render/Particles.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "online/PlayerManager.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIPlayerIcon.h"

COMPONENT(UIScorePoint)
COMPONENT(UIScoreRow)

void UIScorePoint::SetActive(bool active, bool animate)
{
    GameObject& dot = gameObject();
    Tween::CompleteAll(dot);
    if (!animate) {
        dot.SetLocalScale(Vec3(active ? scaleActive : scaleInactive));
    } else if (active) {
        dot.SetLocalScale(Vec3(scaleActive));
        Tween::Scale(dot, Vec3(scaleActive), 0.3f).From(Vec3(0.5f)).With(Ease::OutBack).InRealTime();
    } else {
        dot.SetLocalScale(Vec3(scaleSkull));
        Tween::Scale(dot, Vec3(scaleSkull), 0.5f)
            .From(Vec3(1.5f * scaleSkull))
            .With(Ease::InExpo)
            .InRealTime();
    }
    SetColor(active, animate);
    isActive = active;
    if (active && fill)
        fill->isVisible = false;
}

void UIScorePoint::SetColor(bool active, bool animate)
{
    if (!image) {
        Log::Warning("Image is null");
        return;
    }
    Tween::CompleteAll(*image);
    if (active || !animate) {
        image->color = active ? activeColor : inactiveColor;
        return;
    }
    Tween::Colour(*image, Color(), inactiveColor, 0.66f, [this](Color colour) { image->color = colour; })
        .With(Ease::InExpo)
        .InRealTime();
}

void UIScorePoint::ResetScaleAndIcon()
{
    Tween::CompleteAll(gameObject());
    if (image)
        image->sprite = pointSprite;
    if (fill)
        fill->isVisible = false;
    gameObject().SetLocalScale(Vec3(isActive ? scaleActive : scaleInactive));
}

void UIScorePoint::ShowSkull()
{
    SetActive(false, true);
    if (image)
        image->sprite = skullSprite;
}

void UIScorePoint::TakeBack()
{
    SetActive(false, false);
    if (!fill)
        return;
    fill->color = Color(0.92f, 0.92f, 0.92f, 0.5f);
    fill->isVisible = true;
}

// Derives three shades from the base colour: a dark one for the border, a darker one for points that are
// missing, and a light one for points that have been won.
void UIScoreRow::SetColors(Color baseColor)
{
    HSBColor base = HSBColor::FromColor(baseColor);
    auto shade = [&](float saturation, float brightness) {
        return HSBColor::ToColor({base.h, Clamp01(saturation), Clamp01(brightness), base.a});
    };
    borderColor = shade(base.s - 0.1f, base.b - 0.28f);
    darkColor = shade(base.s, base.b - 0.44f);
    lightColor = shade(std::min(base.b > 0.85f ? base.s - 0.2f : base.s, 0.6f), std::max(base.b, 0.95f));
    outline->color = borderColor;
}

void UIScoreRow::SetupTeam(int team, const std::string& teamFlag)
{
    _rowID = team;
    SetColors(ColorManager::Instance().teamColors[Teams::Index(team)]);
    characterIconBackground->color = Color();
    characterIconBackground->sprite = teamFlag;
    characterIconSprite->isVisible = false;
    playerIcon->SetActive(false);
    playerNameTxt->isVisible = false;
    HideCrown(false);
}

void UIScoreRow::SetupCharacter(int playerID, PlayerType playerType, const Character* character)
{
    _rowID = playerID;
    SetColors(character ? character->Color() : Color());
    characterIconBackground->color = lightColor;
    characterIconBackground->sprite = "ui-circle";
    characterIconSprite->isVisible = character != nullptr;
    if (character)
        characterIconSprite->sprite = character->scoresSpriteIdle;
    playerIcon->SetPlayer(playerID, playerType);
    playerIcon->SetActive(true);
    playerIcon->SetColor(borderColor);
    const UserInfo* user = PlayerManager::Instance().getMatchPlayer(playerID);
    playerNameTxt->isVisible = user != nullptr;
    if (user)
        PlayerLooks::ShowName(playerNameTxt, user->UserName);
    HideCrown(false);
}

void UIScoreRow::Cleanup()
{
    rowScore = curScore = {};
    for (UIScorePoint* point : uiScorePoints)
        if (point)
            point->gameObject().DestroyNow();
    uiScorePoints.clear();
    HideCrown(false);
}

void UIScoreRow::CreateScorePoints(int numPoints, const Template& scorePointTemplate)
{
    pointTemplate = &scorePointTemplate;
    for (int i = 0; i < numPoints; ++i)
        AddDot();
    PlacePoints();
}

void UIScoreRow::AddDot()
{
    auto* point = pointTemplate->Make(&outline->gameObject()).Get<UIScorePoint>();
    point->activeColor = lightColor;
    point->inactiveColor = darkColor;
    point->SetActive(false, false);
    uiScorePoints.push_back(point);
}

void UIScoreRow::SetHeight(float height)
{
    Get<UIRect>()->size.y = height;
    for (Image* part : {characterIconBackground.Get(), characterIconSprite.Get()})
        part->Rect().size = Vec2(height - 16.0f);
    characterIconBackground->Rect().position.x = characterIconSprite->Rect().position.x =
        0.5f * height + 8.0f;
    playerNameTxt->Rect().position.x = height + 20.0f + 0.5f * playerNameTxt->Rect().size.x;
    PlacePoints();
}

// Places the dots in one line, or in two if they would be too small.
void UIScoreRow::PlacePoints()
{
    const float height = Get<UIRect>()->Size().y;
    const float left = height + 20.0f + (playerNameTxt->isVisible ? playerNameTxt->Rect().Size().x : 0.0f);
    const float room = outline->Rect().Size().x - left - 30.0f;
    const int count = int(uiScorePoints.size());
    const int lines = height > 180.0f && room < 70.0f * float(count) ? 2 : 1;
    const int across = std::max(1, (count + lines - 1) / lines);
    const float apart = std::min({room / float(across), height / float(lines) * 0.8f, 110.0f});
    for (int i = 0; i < count; ++i) {
        UIRect& rect = *uiScorePoints[size_t(i)]->Get<UIRect>();
        float line = float(i / across) - 0.5f * float(lines - 1);
        rect.SetAnchor({0.0f, 0.5f});
        rect.position = {left + (float(i % across) + 0.5f) * apart, -line * apart * 1.1f};
        rect.size = Vec2(apart * 0.68f);
    }
}

UIScorePoint* UIScoreRow::DotAt(int index) const
{
    return index >= 0 && size_t(index) < uiScorePoints.size() ? uiScorePoints[size_t(index)].Get() : nullptr;
}

void UIScoreRow::Hide()
{
    canvasGroup->alpha = 0.0f;
}

void UIScoreRow::Show()
{
    canvasGroup->alpha = 1.0f;
    Tween::CompleteAll(gameObject());
    gameObject().SetLocalScale(Vec3(1.0f));
    for (UIScorePoint* point : uiScorePoints)
        point->ResetScaleAndIcon();
}

void UIScoreRow::Fade()
{
    canvasGroup->alpha = 0.5f;
    Tween::CompleteAll(gameObject());
    gameObject().SetLocalScale(Vec3(1.0f));
    Tween::Scale(gameObject(), Vec3(0.9f), 0.2f).InRealTime();
    HideCrown(true);
}

void UIScoreRow::ShowCrown()
{
    Tween::CompleteAll(*characterIconCrown);
    characterIconCrown->SetActive(true);
    characterIconCrown->SetLocalScale(Vec3(1.0f));
    Tween::Scale(*characterIconCrown, Vec3(1.0f), 0.2f).From(Vec3(0.3f)).With(Ease::OutSine).InRealTime();
}

void UIScoreRow::HideCrown(bool animate)
{
    Tween::CompleteAll(*characterIconCrown);
    characterIconCrown->SetLocalScale(Vec3(1.0f));
    if (!animate || !HasCrown()) {
        characterIconCrown->SetActive(false);
        return;
    }
    Tween::Scale(*characterIconCrown, Vec3(0.3f), 0.2f).With(Ease::InBack).InRealTime().Then([this] {
        characterIconCrown->SetActive(false);
    });
}

void UIScoreRow::FindTarget()
{
    curScore = Scoreboard::Instance().GetMatchScore(_rowID);
    // Scoreboard::PreventNegativeScores may have lowered these counts. Lower them here, too, so that the next
    // suicide or team kill costs a point again.
    rowScore.Suicides = std::min(rowScore.Suicides, curScore.Suicides);
    rowScore.TeamKills = std::min(rowScore.TeamKills, curScore.TeamKills);
}

Sequence UIScoreRow::TallyRow()
{
    if (addPointPFX)
        addPointPFX->SetStartColor(lightColor);
    while (rowScore.Points < curScore.Points)
        co_await AddPoint();

    const SettingsManager& settings = SettingsManager::Instance();
    if (settings.matchType != MatchType::DeathMatch ||
        settings.GetVictoryCondition() != VictoryCondition::Kills)
        co_return;
    if (rowScore.Suicides < curScore.Suicides || rowScore.TeamKills < curScore.TeamKills)
        co_await WaitReal(incrementWaitTime);
    while (rowScore.Suicides < curScore.Suicides)
        co_await RemoveSuicide();
    while (rowScore.TeamKills < curScore.TeamKills)
        co_await RemoveTeamKill();
}

Sequence UIScoreRow::AddPoint()
{
    co_await WaitReal(incrementWaitTime);
    ++rowScore.Points;
    ++rowScore.Total;
    if (SettingsManager::Instance().GameOptions.screenShakeEnabled) {
        Tween::CompleteAll(gameObject());
        float angle = Random::Effects().Range(0.5f, 1.5f);
        Tween::PunchTurn(gameObject(), {0.0f, 0.0f, angle}, 0.35f).InRealTime();
    }
    if (int(uiScorePoints.size()) < rowScore.Total && !uiScorePoints.empty()) {
        AddDot();
        PlacePoints();
        co_await EndOfFrame();
    }
    UIScorePoint* point = DotAt(rowScore.Total - 1);
    if (!point)
        co_return;
    point->SetActive(true, true);
    AudioManager::PlayOneShotAndSetParameter("event:/ui/add_point", "playerID", float(_rowID));
    if (addPointPFX && canvasGroup->alpha > 0.0f) {
        addPointPFX->Get<UIRect>()->position = point->Get<UIRect>()->position;
        addPointPFX->Get<UIRect>()->UpdatePosition();
        addPointPFX->Play();
    }

    // The rest is for the point that wins the match.
    const std::vector<int>& winners = Scoreboard::Instance().matchWinners;
    if (winners.size() != 1 || winners.front() != _rowID ||
        rowScore.Total != SettingsManager::Instance().matchScoreGoal)
        co_return;
    if (auto* menu = GetInParents<UIMenuRoundEnd>())
        menu->FadeAllNonWinningRows();
    ShowCrown();
    AudioManager::Instance().WinMatch();
    AudioManager::PlayOneShot("event:/ui/winning_point");
}

Sequence UIScoreRow::RemoveSuicide()
{
    if (DotAt(rowScore.Total - 1)) {
        co_await WaitReal(incrementWaitTime);
        --rowScore.Total;
        DotAt(rowScore.Total)->ShowSkull();
        AudioManager::PlayOneShot("event:/ui/remove_point");
    }
    ++rowScore.Suicides; // only now, because the next round may interrupt the wait
}

Sequence UIScoreRow::RemoveTeamKill()
{
    if (DotAt(rowScore.Total - 1)) {
        co_await WaitReal(incrementWaitTime);
        --rowScore.Total;
        DotAt(rowScore.Total)->TakeBack();
    }
    ++rowScore.TeamKills;
}
