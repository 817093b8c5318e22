#include "fighters/PlayerMarkers.h"

#include "arena/Camera3D.h"
#include "arena/LevelManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/VectorExt.h"
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "online/SocialTexts.h"
#include "online/UserInfo.h"
#include "settings/SettingsManager.h"
#include "throwables/PowerupBar.h"

COMPONENT(PlayerMe)
COMPONENT(PlayerName)
COMPONENT(PlayerNames)
COMPONENT(PlayerTeam)
COMPONENT(FighterClock)
COMPONENT(OffscreenPointer)
COMPONENT(OutOfBoundsArrow)
COMPONENT(Blink)

namespace {

constexpr float ArrowHeight = 5.0f, NameHeight = 3.4f; // over a fighter's place

// Whether the fighter is shown: from its landing after a spawn on, and also while its blinking body is
// hidden.
bool IsSeen(const Actor& fighter)
{
    const bool isBlinking = fighter.IsInvulnerable() && fighter.character && !fighter.character->IsVisible();
    return isBlinking || (fighter.shadow && fighter.shadow->IsActive());
}

// Returns the inner colour of the marker for a player on this device. It is white for a single player. With
// several players it is the character's colour, since the bodies of a team look alike.
Color InsideColor(const Player& own)
{
    int here = 0;
    for (const Player* player : GameManager::Instance().players)
        here += player->IsPlayedHere();
    return here > 1 && own.character ? own.character->colorDefault : Color();
}

// Returns the height of the player's powerup icons on the canvas, or nothing while they are hidden.
std::optional<float> PowersHeight(const Player& player)
{
    for (const PowerupBar* bar : GameManager::Instance().powerupBars)
        if (bar && bar->player == &player && bar->IsDisplayed() && bar->iconsShowing > 0)
            return bar->IconsHeight();
    return {};
}

// Whether the floor hides this place from the camera, because it is deep in a pit.
bool IsBehindFloor(Vec3 place)
{
    const Camera* camera = Camera::Main();
    if (!camera || place.z <= 0.0f)
        return false;
    const Vec3 eye = camera->Position();
    const Vec3 crossing = Lerp(eye, place, eye.z / (eye.z - place.z)); // of the line of sight and the floor
    return !LevelManager::Instance().IsPointOnHazard(Flat(crossing));
}

} // namespace

void PlaceOverFighter(const Component& marker, Graphic& shown, float height)
{
    GameObject* fighter = marker.gameObject().Parent();
    Canvas* canvas = shown.Rect().GetCanvas();
    if (fighter && canvas)
        shown.Rect().position =
            canvas->WorldToCanvas(fighter->DrawnPose().position + Vec3(0.0f, height, 0.0f));
}

void Actor::setPlayerTeam(bool isVisible)
{
    isVisible = isVisible && !IsDead();
    const auto* player = As<Player>(this);
    const bool isOwn = player && player->IsPlayedHere();
    bool isOnMySide = isOwn;
    if (isVisible && !isOnMySide && SettingsManager::Instance().teamMatch) {
        const auto& players = GameManager::Instance().players;
        Player* mine = players.empty() ? nullptr : players.front().Get();
        isOnMySide = mine && mine->team == team;
    }
    const Color side = ColorManager::Instance().teamColors[Teams::Index(team)];
    const Color inside = isOwn ? InsideColor(*player) : side;
    if (playerTeam) {
        playerTeam->SetActive(isVisible && isOnMySide);
        if (PlayerTeam* badge = playerTeam->Get<PlayerTeam>(); badge && isVisible && isOnMySide) {
            badge->setTeam(team);
            badge->sprite->colour = isOwn ? Color() : side;
            badge->inside->colour = inside;
        }
    }
    if (playerMe) {
        playerMe->SetActive(isVisible && isOwn);
        playerMe->Get<PlayerMe>()->inside->color = inside;
    }
}

void PlayerMe::OnStart()
{
    parentRect = Get<UIRect>();
}

void PlayerMe::OnLateFrame()
{
    if (!player || !player->IsPlayedHere() || !image)
        return;
    image->isVisible = inside->isVisible = IsSeen(*player);
    PlaceOverFighter(*this, *image, ArrowHeight);
    // The arrow reaches down to the character's hair, or it would seem to point at somebody behind.
    UIRect& arrow = image->Rect();
    const GameObject* hair = player->character ? player->character->hatJoint.Get() : nullptr;
    if (const Canvas* canvas = arrow.GetCanvas(); canvas && hair) {
        const Vec3 head = hair->DrawnPose().position;
        const float tip = canvas->WorldToCanvas(head).y;
        if (player->isFalling) { // it falls with the player
            arrow.position.y = tip + arrow.size.y;
            image->isVisible = inside->isVisible = image->isVisible && !IsBehindFloor(head);
        } else {
            arrow.size.y = std::max(arrow.position.y - tip, 30.0f);
        }
    }
    // Put the arrow above a clock, so that it doesn't cover it.
    const FighterClock* clock = player->isFalling ? nullptr : player->ShownClock();
    if (const Canvas* canvas = arrow.GetCanvas(); canvas && clock) {
        const Vec3 top = clock->gameObject().DrawnPose().position + Vec3(0.0f, 1.0f, 0.0f);
        arrow.size.y = arrow.size.x;
        arrow.position = canvas->WorldToCanvas(top) + Vec2(0.0f, arrow.size.y);
    }
}

void PlayerName::OnEnabled()
{
    if (!ServerConfig::ins.mRemoteMode || !player || !nameText)
        return;
    nameText->readsTags = false;
    nameText->text = SocialTexts::Name(player->userInfo ? player->userInfo->UserName : std::string());
    nameText->color = Lerp(player->CharacterColor(), Color(), 0.5f); // a pale shade of the character's colour
    parentRect = Get<UIRect>();
    width = nameText->PreferredWidth();
    lift = 0.0f;
}

void PlayerNames::OnLateFrame()
{
    constexpr float Line = 36.0f, IconLine = 46.0f, IconReach = 40.0f;
    if (!ServerConfig::ins.mRemoteMode)
        return;
    shown.clear();
    for (const Player* player : GameManager::Instance().players)
        if (PlayerName* name = player->playerName ? player->playerName->Get<PlayerName>() : nullptr;
            name && name->IsActiveAndEnabled() && name->nameText)
            shown.push_back(name);
    std::sort(shown.begin(), shown.end(), [](const PlayerName* one, const PlayerName* other) {
        return one->player->Position().y < other->player->Position().y;
    });
    const float share = 1.0f - std::exp(-12.0f * GameClock().realDelta);
    for (auto name = shown.begin(); name != shown.end(); ++name) {
        const bool hasArrow = (*name)->player->IsPlayedHere();
        PlaceOverFighter(**name, *(*name)->nameText, hasArrow ? ArrowHeight + 0.8f : NameHeight);
        Vec2& place = (*name)->nameText->Rect().position;
        float neededLift = 0.0f;
        for (auto below = shown.begin(); below != name; ++below) {
            const Vec2 under = (*below)->nameText->Rect().position;
            if (std::abs(place.x - under.x) < ((*name)->width + (*below)->width) * 0.5f)
                neededLift = std::max(neededLift, under.y + Line - place.y);
        }
        // Put the name above the powerup icons if they would cover it. The longer reach afterwards keeps the
        // name there while the camera shakes.
        const std::optional<float> icons = PowersHeight(*(*name)->player);
        const float reach = (*name)->lift > 1.0f ? IconReach + 3.0f : IconReach;
        if (icons && (hasArrow || place.y > *icons - reach))
            neededLift = std::max(neededLift, *icons + IconLine - place.y);
        (*name)->lift = glm::mix((*name)->lift, neededLift, share);
        place.y += (*name)->lift;
    }
}

void PlayerTeam::setTeam(int teamId)
{
    if (teamId < Teams::None || teamId > Teams::Two || team.size() < 2 || !sprite)
        return;
    sprite->sprite = team[teamId == Teams::One ? 1 : 0];
}

// The badge lies on the floor, so it is hidden while the fighter falls.
void PlayerTeam::OnLateFrame()
{
    const auto* fighter = GetInParents<Actor>();
    if (sprite && fighter)
        sprite->isVisible = inside->isVisible = !fighter->isFalling && IsSeen(*fighter);
}

void OffscreenPointer::AssignTarget(Player& target)
{
    pointerTarget = target;
    pointerImage = Get<Image>();
    rt = Get<UIRect>();
    GameObject* parent = gameObject().Parent();
    canvasRect = parent ? parent->Get<UIRect>() : nullptr;
    if (pointerImage) {
        pointerImage->color = target.CharacterColor();
        pointerImage->isVisible = false;
    }
}

void OffscreenPointer::OnLateFrame()
{
    if (!pointerImage)
        return;
    Camera* camera = Camera::Main();
    if (GameManager::Instance().gameState != GameState::Playing || !camera) {
        pointerImage->isVisible = false;
        return;
    }
    if (!pointerTarget)
        return;

    Vec3 target = pointerTarget->gameObject().DrawnPose().position + targetZOffset;
    targetViewportPos = Flat(camera->WorldToViewport(target));
    bool isSeen = targetViewportPos.x > 0.0f && targetViewportPos.x < 1.0f && targetViewportPos.y > 0.0f &&
                  targetViewportPos.y < 1.0f;
    if (isSeen || pointerTarget->IsDead()) {
        pointerImage->isVisible = false;
        return;
    }

    Canvas* canvas = rt->GetCanvas();
    Vec2 size = canvasRect ? canvasRect->Size() : canvas ? canvas->Size() : Vec2(0.0f);
    pointerCanvasPos = (glm::clamp(targetViewportPos, Vec2(0.03f), Vec2(0.97f)) - 0.5f) * size;
    rt->position = pointerCanvasPos;

    targetScreenPos = Flat(camera->WorldToScreen(target));
    pointerScreenPos = canvas ? canvas->CanvasToScreen(pointerCanvasPos) : pointerCanvasPos;
    directionToTarget = Normalized(targetScreenPos - pointerScreenPos);

    // Fades in over the first few pixels beyond the edge.
    Vec2 beyond = targetScreenPos - glm::clamp(targetScreenPos, Vec2(0.0f), camera->PixelSize());
    pointerImage->color.a = Clamp01(glm::length(beyond) * 0.07f);
    gameObject().SetLocalRotation(
        TurnZ(std::atan2(directionToTarget.y, directionToTarget.x) * RadiansToDegrees));
    pointerImage->isVisible = true;
}

void FighterClock::Show(bool value)
{
    if (value && !isShown)
        time->fillAmount = 0.0f; // otherwise it would continue from where it was last hidden
    isShown = value;
    anim->SetBool("IsVisible", value);
}

void FighterClock::SetShare(float share, float pace)
{
    time->fillAmount = Lerp(time->fillAmount, share, pace);
}

void OutOfBoundsArrow::OnStart()
{
    if (!isEnabled)
        gameObject().SetActive(false);
}

void OutOfBoundsArrow::Enable()
{
    if (isEnabled)
        return;
    isEnabled = true;
    gameObject().SetActive(true);
    alpha = 0.0f;
    PointIntoArena();
}

void OutOfBoundsArrow::Disable()
{
    if (!isEnabled)
        return;
    isEnabled = false;
    alpha = 0.0f; // invisible at once, deactivated a little later
    if (sprite)
        sprite->colour.a = 0.0f;
    Start(SwitchOffLater());
}

Sequence OutOfBoundsArrow::SwitchOffLater()
{
    co_await WaitReal(0.25f);
    if (!isEnabled)
        gameObject().SetActive(false);
}

void OutOfBoundsArrow::OnLateFrame()
{
    PointIntoArena();
}

void OutOfBoundsArrow::PointIntoArena()
{
    const LevelManager& levels = LevelManager::Instance();
    const GameObject& player = *gameObject().Parent();
    Vec2 here = Position2D();
    if (levels.levelBoundary && !levels.IsInBounds(here))
        lastRotation = VectorExt::RotationZFromVectorDirection(
            VectorExt::ClosestPointOnBoxColliderEdge(here, *levels.levelBoundary) - here);
    // Cancel the player's drawn rotation, which is interpolated, so that the arrow doesn't turn with them.
    gameObject().SetLocalRotation(glm::conjugate(player.DrawnPose().rotation) * lastRotation);
    if (sprite)
        sprite->colour.a = alpha;
}

void Blink::OnFrame()
{
    if (!blinkRenderer)
        return;
    float alpha = 0.25f;
    if (isBlinking) {
        if (blinkTimer < blinkRate) {
            blinkTimer += GameClock().delta;
            return;
        }
        blinkTimer = 0.0f;
        blinkOn = !blinkOn;
        alpha = blinkOn ? 0.5f : 0.0f;
    }
    blinkRenderer->SetColor("_Color", blinkRenderer->GetColor().WithAlpha(alpha));
}

void Blink::SetScale(int complete, int total)
{
    float share = total > 0 ? float(complete) / float(total) : 0.0f;
    gameObject().SetLocalScale({share * 0.66f, 0.66f, 0.66f});
}

void Blink::ResetScale()
{
    gameObject().SetLocalScale(Vec3(0.66f));
}
