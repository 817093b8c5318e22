// The wardrobe of the fighter who stands in the lobby: the hats of the shop, which suit many, and those that
// he has won in matches.
#pragma once

#include "core/HatType.h"
#include "ui/people/UIMenuCard.h"

class CharacterPlayer;
class Image;
class RowList;
class Text;
class UIMenuLobby;

// One hat in it.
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
    void UIResponse_Close() override;
    void SetCharacterHat(int hat);
    void TakeOffHat() { Wear(HatType::None); }
    static int GetHatQuality(HatType hat);

    std::vector<HatType> allHats; // the finest first; later ones behind their equals
    Ref<RowList> ornamentsParent;
    Ref<GameObject> emptyHint, takeOff;
    std::vector<Color> qualityBgs;

    FIELDS_AFTER(UIMenuCard, UIMenuOrnament, ornamentsParent, emptyHint, takeOff, qualityBgs)
    OPERATIONS_AFTER(UIMenuCard, UIMenuOrnament, SetCharacterHat, TakeOffHat)

private:
    void CheckNewHat();
    void Wear(HatType hat);
    void ShowTakeOff(); // while there is something to take off
    bool IsLocked(HatType hat) const;
    static UIMenuLobby& Lobby();
    static const CharacterPlayer* Figure(); // its fighter
};
