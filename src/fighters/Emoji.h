// Emoji during a match: a wheel on which the player chooses one, and a bubble over the fighter that shows it.
// Wheel, bubble and messages use the same number for an emoji.
#pragma once

#include "engine/ui/Touches.h"

class Image;
class Player;

// The button that opens the wheel. Releasing the finger over a choice sends it.
class SendEmoji : public Touchable {
public:
    void Init();
    void SetIndex(int choice) { index = choice; }
    void OnTouchDown(const Touch&) override;
    void OnTouchUp(const Touch&) override;

    std::vector<Ref<GameObject>> emotions; // the choices
    Ref<GameObject> Roulette;
    bool canSendEmoji = false; // a choice is under the finger
    int index = 0;

    FIELDS_AFTER(Touchable, SendEmoji, emotions, Roulette)

private:
    void ShowWheel(bool show);
};

class ChoiseEmotion : public Touchable {
public:
    void OnEnabled() override;
    void OnTouchEnter(const Touch&) override;
    void OnTouchLeave(const Touch&) override;

    Ref<Image> emojiIcon;
    Ref<SendEmoji> sendEmoji;
    std::vector<EntryName<"sprite">> sprites; // normal, highlighted
    int index = 0;

    FIELDS_AFTER(Touchable, ChoiseEmotion, emojiIcon, sendEmoji, sprites, index)

private:
    void ShowIcon(size_t which);
};

// The bubble over a fighter.
class PlayerEmoji : public Component {
public:
    void OnStart() override;
    void OnLateFrame() override;
    void PlaySound(int index);
    bool Has(int index) const { return index >= 0 && size_t(index) < emojis.size(); }

    Ref<Player> player;
    Ref<Image> image; // the one being shown
    Ref<class UIRect> parentRect;
    std::vector<Ref<GameObject>> emojis;
    std::vector<std::string> soundName;

    FIELDS(PlayerEmoji, player, emojis, soundName)
};
