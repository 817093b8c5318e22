#include "ui/lobby/UICharacterGridCell.h"

#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "core/Roster.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ServerConfig.h"
#include "ui/lobby/UILobbyPlayer.h"

COMPONENT(UICharacterGridPlayerIcon)
COMPONENT(UICharacterGridCell)

CharacterLook::CharacterLook(const Character& of)
    : figure(of.gameObject().MadeFrom()), type(of.characterType), lobbySpriteIdle(of.lobbySpriteIdle),
      lobbySpriteHappy(of.lobbySpriteHappy), color(of.colorDefault)
{}

// Makes an object from the template for a moment, because a template's values can't be read directly.
CharacterLook::CharacterLook(const Template* of)
{
    if (!of)
        return;
    GameObject& copy = of->MakeInactive(nullptr);
    if (const auto* read = copy.Get<Character>())
        *this = CharacterLook(*read);
    figure = of;
    copy.DestroyNow();
}

void UICharacterGridPlayerIcon::SetPositionByIndex(int index)
{
    float column = float(index % 3), row = float(index / 3);
    SetAnchoredPosition((column - 1.0f) * cellSize.x * 0.5f, (0.5f - row) * cellSize.y);
}

void UICharacterGridCell::SetupCharacter(const Template* newCharacter, const Template* playerIcon)
{
    character = CharacterLook(newCharacter);
    altCharacter = CharacterLook(altCharacterTemplate.Get());
    sprite->SetEnabled(true);
    outline->SetEnabled(true);
    for (int id = 0; playerIcon && id < GameManager::maxPlayers; ++id) {
        auto* icon = playerIcon->Make(container).Get<UICharacterGridPlayerIcon>();
        icon->SetPlayer(id, PlayerType::Human);
        playerIconPool.push_back(icon);
        icon->SetActive(false);
    }
    CheckAltCharacter();
    CheckLockedState();
}

void UICharacterGridCell::CheckAltCharacter()
{
    if (altBackground)
        altBackground->gameObject().SetActive(false);
    UpdateColors();
}

void UICharacterGridCell::CheckLockedState()
{
    lockState =
        Roster::Instance().IsCharacterUnlocked(character.type) ? LockState::Unlocked : LockState::Locked;
    ShowLock(lockState == LockState::Locked);
}

void UICharacterGridCell::ShowLock(bool isLocked)
{
    sprite->color.a = selectionState == SelectionState::Ready ? Ready_Alpha : isLocked ? 0.55f : 1.0f;
    if (padlock)
        padlock->SetActive(isLocked);
}

void UICharacterGridCell::ShowProgress(const std::string& won)
{
    if (progress)
        progress->text = won;
}

void UICharacterGridCell::UpdateColors()
{
    sprite->sprite = CurrentCharacter().lobbySpriteIdle;
    HSBColor own = HSBColor::FromColor(CurrentCharacter().color);
    borderColor = HSBColor::ToColor({own.h, own.s, std::min(own.b, own.s > 0.25f ? 0.88f : 0.7f), own.a});
    backgroundColorCharacter = HSBColor::ToColor({own.h, std::min(own.s, 0.25f), 0.97f, own.a});
    outline->SetEnabled(false);
    background->color = backgroundColorNeutral;
    for (UICharacterGridPlayerIcon* icon : playerIconPool)
        icon->SetColor(borderColor);
}

Tween UICharacterGridCell::Grow(float scale, float seconds, Ease ease)
{
    return Tween::Scale(*container, Vec3(scale), seconds).With(ease).InRealTime();
}

UICharacterGridPlayerIcon* UICharacterGridCell::IconOf(const UILobbyPlayer& lobbyPlayer) const
{
    size_t id = size_t(lobbyPlayer.playerID);
    return id < playerIconPool.size() ? playerIconPool[id].Get() : nullptr;
}

void UICharacterGridCell::RememberPlayer(UILobbyPlayer& lobbyPlayer)
{
    auto& players = lobbyPlayersCurrentlySelecting;
    if (std::find(players.begin(), players.end(), &lobbyPlayer) == players.end())
        players.emplace_back(lobbyPlayer);
}

void UICharacterGridCell::OnSelect(UILobbyPlayer* lobbyPlayer)
{
    if (lockState == LockState::Unlocked) {
        Tween::KillAll(*container);
        if (lobbyPlayersCurrentlySelecting.empty())
            Grow(Selected_Scale, 0.1f, Ease::OutBack);
        else
            Grow(1.0f, 0.05f, Ease::OutQuad).Then([this] { Grow(Selected_Scale, 0.1f, Ease::OutBack); });
    }
    selectionState = SelectionState::Selected;
    if (!lobbyPlayer)
        return;
    RememberPlayer(*lobbyPlayer);
    if (UICharacterGridPlayerIcon* icon = IconOf(*lobbyPlayer)) {
        icon->SetActive(true);
        if (std::find(activePlayerIcons.begin(), activePlayerIcons.end(), icon) == activePlayerIcons.end()) {
            activePlayerIcons.emplace_back(icon);
            UpdateAllPlayerIconPositions();
        }
        icon->SetPlayer(lobbyPlayer->playerID, lobbyPlayer->playerType);
        icon->StartBouncing();
    }
    outline->color = borderColor;
    outline->SetEnabled(true);
    background->color = backgroundColorNeutral;
    sprite->sprite = CurrentCharacter().lobbySpriteIdle;
}

void UICharacterGridCell::OnDeselect(UILobbyPlayer* lobbyPlayer)
{
    if (!lobbyPlayer)
        return;
    std::erase(lobbyPlayersCurrentlySelecting, lobbyPlayer);
    if (UICharacterGridPlayerIcon* icon = IconOf(*lobbyPlayer)) {
        icon->SetActive(false);
        if (std::erase(activePlayerIcons, icon))
            UpdateAllPlayerIconPositions();
    }
    if (lobbyPlayersCurrentlySelecting.empty()) {
        selectionState = SelectionState::Deselected;
        Tween::KillAll(*container);
        Grow(1.0f, 0.15f, Ease::OutQuad);
        outline->SetEnabled(false);
    }
    background->color = backgroundColorNeutral;
    sprite->sprite = CurrentCharacter().lobbySpriteIdle;
    ShowLock(lockState == LockState::Locked);
    if (!ServerConfig::ins.mRemoteMode || lobbyPlayersCurrentlySelecting.empty())
        return;
    UILobbyPlayer* other = lobbyPlayersCurrentlySelecting.back(); // online, others can select it too
    other->readyState == UILobbyPlayer::ReadyState::Ready ? OnReady(other) : OnSelect(other);
}

void UICharacterGridCell::OnReady(UILobbyPlayer* lobbyPlayer)
{
    gameObject().SetActive(true);
    selectionState = SelectionState::Ready;
    Tween::KillAll(*container);
    Grow(Selected_Scale * 1.15f, 0.1f, Ease::InQuad).Then([this] {
        Grow(Selected_Scale, 0.1f, Ease::OutQuad);
    });
    if (!lobbyPlayer)
        return;
    RememberPlayer(*lobbyPlayer);
    if (!ServerConfig::ins.mRemoteMode)
        BootAllOtherPlayersExceptMe(*lobbyPlayer);
    UpdateAllPlayerIconPositions();
    outline->SetEnabled(false);
    background->color = backgroundColorCharacter;
    sprite->sprite = CurrentCharacter().lobbySpriteHappy;
    sprite->color = Color().WithAlpha(Ready_Alpha);
    if (UICharacterGridPlayerIcon* icon = IconOf(*lobbyPlayer))
        icon->StopBouncing();
    if (!ServerConfig::ins.mRemoteMode)
        return;
    for (UILobbyPlayer* other : lobbyPlayersCurrentlySelecting) // online, several players can choose it
        if (other != lobbyPlayer && other->readyState == UILobbyPlayer::ReadyState::Selecting)
            return OnSelect(other);
}

void UICharacterGridCell::BootAllOtherPlayersExceptMe(UILobbyPlayer& lobbyPlayer)
{
    auto players = lobbyPlayersCurrentlySelecting;
    for (UILobbyPlayer* other : players)
        if (other && other != &lobbyPlayer)
            other->SelectClosestAvailableGridCell(this);
}

void UICharacterGridCell::UpdateAllPlayerIconPositions()
{
    for (size_t i = 0; i < activePlayerIcons.size(); ++i)
        if (activePlayerIcons[i] && activePlayerIcons[i]->isActive)
            activePlayerIcons[i]->SetPositionByIndex(int(i));
}

void UICharacterGridCell::JiggleInDirection(MoveDirection direction)
{
    constexpr Vec3 ways[] = {
        {-8.0f, 0.0f, 0.0f}, {0.0f, 8.0f, 0.0f}, {8.0f, 0.0f, 0.0f}, {0.0f, -8.0f, 0.0f}, {}};
    // The tweens belong to this component: those of the container are stopped when the cursor leaves.
    const Vec3 way = ways[size_t(direction)];
    const auto move = [this](Vec3 at) { container->SetLocalPosition(at); };
    Tween::KillAll(*this);
    Tween::Vector(*this, container->LocalPosition(), way, 0.05f, move).InRealTime().Then([this, way, move] {
        Tween::Vector(*this, way, Vec3(0.0f), 0.1f, move).InRealTime();
    });
}

void UICharacterGridCell::OnSelectAltCharacter()
{
    if (!altCharacter.type || !Roster::Instance().IsCharacterUnlocked(altCharacter.type))
        return;
    altCharacterSelected = !altCharacterSelected;
    UpdateColors();
    auto swing = [](UIRect* rect, float from, float to, float seconds) {
        if (!rect)
            return;
        Tween::CompleteAll(*rect);
        Tween::Float(*rect, from, to, seconds, [rect](float at) { rect->position = Vec2(at); }).InRealTime();
    };
    swing(&outline->Rect(), altBackgroundOffset, 0.0f, 0.2f);
    swing(altBackground, -1.5f * altBackgroundOffset, altBackgroundOffset, 0.275f);
    if (!lobbyPlayersCurrentlySelecting.empty()) {
        outline->color = borderColor;
        outline->SetEnabled(true);
    }
}

void UICharacterGridCell::SetTeamCharacter(UILobbyPlayer* lobbyPlayer)
{
    const Character* figure = lobbyPlayer ? lobbyPlayer->character.Get() : nullptr;
    character = figure ? CharacterLook(*figure) : CharacterLook();
    outline->SetEnabled(figure);
    sprite->SetEnabled(figure);
    background->color =
        figure ? ColorManager::Instance().GetTeamBackgroundColor(lobbyPlayer->team) : backgroundColorNeutral;
    if (!figure)
        return;
    sprite->sprite = CurrentCharacter().lobbySpriteIdle;
    sprite->color = Color();
    outline->color = noBorder;
}

void UICharacterGridCell::Fill(UILobbyPlayer* lobbyPlayer, bool tween)
{
    if (!lobbyPlayer)
        return;
    SetTeamCharacter(lobbyPlayer);
    background->SetEnabled(true);
    Tween::CompleteAll(*container);
    container->SetLocalScale(Vec3(tween ? Hidden_Scale : 1.0f));
    if (tween)
        Grow(1.0f, 0.125f, Ease::OutQuad);
}

void UICharacterGridCell::Empty(bool tween)
{
    SetTeamCharacter(nullptr);
    Tween::CompleteAll(*container);
    if (!tween)
        return HideCell();
    container->SetLocalScale(Vec3(1.0f));
    Grow(Hidden_Scale, 0.05f, Ease::InQuad).Then([this] { HideCell(); });
}

void UICharacterGridCell::HideCell()
{
    background->SetEnabled(false);
}
