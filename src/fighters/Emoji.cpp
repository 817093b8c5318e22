#include "fighters/Emoji.h"

#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Graphic.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "protocol/Actions.h"

COMPONENT(SendEmoji)
COMPONENT(ChoiseEmotion)
COMPONENT(PlayerEmoji)

void SendEmoji::ShowWheel(bool show)
{
    for (GameObject* choice : emotions)
        if (choice)
            choice->SetActive(show);
    if (Roulette)
        Roulette->SetActive(show);
}

void SendEmoji::Init()
{
    ShowWheel(false);
    canSendEmoji = false;
}

void SendEmoji::OnTouchDown(const Touch&)
{
    ShowWheel(true);
    canSendEmoji = false;
}

void SendEmoji::OnTouchUp(const Touch&)
{
    bool sends = canSendEmoji;
    Init();
    if (!sends)
        return;
    Player& mine = GameManager::Instance().getMyPlayer();
    mine.ShowEmoji(index);
    mine.SendEmoji(index);
}

void ChoiseEmotion::OnEnabled()
{
    if (!sendEmoji)
        sendEmoji = GetInParents<SendEmoji>();
    ShowIcon(0);
}

void ChoiseEmotion::OnTouchEnter(const Touch&)
{
    ShowIcon(1);
    if (sendEmoji) {
        sendEmoji->SetIndex(index);
        sendEmoji->canSendEmoji = true;
    }
}

void ChoiseEmotion::OnTouchLeave(const Touch&)
{
    ShowIcon(0);
    if (sendEmoji)
        sendEmoji->canSendEmoji = false;
}

void ChoiseEmotion::ShowIcon(size_t which)
{
    if (emojiIcon && which < sprites.size())
        emojiIcon->sprite = sprites[which];
}

void PlayerEmoji::OnStart()
{
    parentRect = Get<UIRect>();
}

void PlayerEmoji::OnLateFrame()
{
    if (image)
        PlaceOverFighter(*this, *image, 5.0f);
}

void PlayerEmoji::PlaySound(int index)
{
    if (index >= 0 && size_t(index) < soundName.size())
        AudioManager::PlayOneShot(soundName[size_t(index)]);
}

void Actor::ShowEmoji(int index)
{
    // The index may come from another client, so check it.
    PlayerEmoji* bubble = playerEmoji ? playerEmoji->Get<PlayerEmoji>() : nullptr;
    if (!bubble || !bubble->Has(index))
        return;
    playerEmojiRoutine.Stop();
    playerEmojiRoutine = Start(ShowEmojiBubble(index));
}

void Actor::SendEmoji(int index)
{
    SendBrocastMsg(Action::Emoji{index});
}

void Actor::StopEmoji()
{
    playerEmojiRoutine.Stop();
    if (playerEmoji)
        playerEmoji->SetActive(false);
}

// Uses real time, so that emoji also work while game time is slow or stands still.
Sequence Actor::ShowEmojiBubble(int index)
{
    PlayerEmoji* bubble = playerEmoji->Get<PlayerEmoji>();
    playerEmoji->SetActive(true);
    bubble->PlaySound(index);
    for (GameObject* other : bubble->emojis)
        if (other)
            other->SetActive(false);
    Ref<GameObject> picture = bubble->emojis[size_t(index)];
    if (!picture)
        co_return;
    picture->SetActive(true);
    bubble->image = picture->Get<Image>();

    Tween::CompleteAll(*picture);
    picture->SetLocalScale(Vec3(0.0f));
    Tween::Scale(*picture, Vec3(1.0f), 0.35f).With(Ease::OutBack).InRealTime();
    Tween::ShakeTurn(*picture, {0.0f, 0.0f, 10.0f}, 0.35f).InRealTime();
    co_await WaitReal(3.0f);

    if (picture) {
        Tween::CompleteAll(*picture);
        Tween::Scale(*picture, Vec3(0.0f), 0.25f).With(Ease::InBack).InRealTime();
    }
    co_await WaitReal(0.25f);
    if (playerEmoji)
        playerEmoji->SetActive(false);
}
