// The wardrobe of the character in the lobby. It lists the player's hats from the shop, and those that this
// character has won in matches. Hats that don't suit the character are locked.
#pragma once

#include "core/HatType.h"
#include "ui/people/UIMenuCard.h"

class CharacterPlayer;
class Image;
class RowList;
class Text;
class UIMenuLobby;

// A hat in the list.
class UIOrnamentItem : public Component {
public:
    void Init(HatType hat, Color quality);
    void RefreshUI(bool currHat, bool isLock);

    Ref<Text> hatName;
    Ref<Image> icon, qualityBg;
    Ref<GameObject> equippedObj, lockObj;

    FIELDS(UIOrnamentItem, hatName, icon, qualityBg, equippedObj, lockObj)
};

class UIMenuOrnament : public UIMenuCard {
public:
    void Init() override;
    void Cleanup() override;
    void SetCharacterHat(int hat);
    void TakeOffHat() { Wear(HatType::None); }
    static int GetHatQuality(HatType hat);

    std::vector<HatType> allHats; // best quality first; of equal quality, new ones last
    Ref<RowList> ornamentsParent;
    Ref<GameObject> emptyHint, takeOff;
    std::vector<Color> qualityBgs;

    FIELDS_AFTER(UIMenuCard, UIMenuOrnament, ornamentsParent, emptyHint, takeOff, qualityBgs)
    OPERATIONS_AFTER(UIMenuCard, UIMenuOrnament, SetCharacterHat, TakeOffHat)

private:
    void CheckNewHat();
    void Wear(HatType hat);
    void ShowTakeOff(); // shows the button only while a hat is worn
    bool IsLocked(HatType hat) const;
    static UIMenuLobby& Lobby();
    static const CharacterPlayer* Figure(); // the character in the lobby's first slot; null: none
};
