// The player's own card: his name and picture, which he changes here, and how many people like and follow
// him.
#pragma once

#include "ui/people/UIMenuCard.h"

class Image;
class Text;
class TextField;

class UIMenuMyPlayerCard : public UIMenuCard {
public:
    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void UIResponse_Quit() override;

    void EditPlayerName();
    void OnNameInPutOver(const std::string& name);
    void OnClickToShowPlayerIconSetting();

    Ref<Image> myPlayerIcon;
    Ref<TextField> myPlayerName; // can be written in once the player has asked for it
    Ref<Text> myPlayerFollowCount, myPlayerFansCount, myPlayerGetPraiseCount, myPlayerID;

    FIELDS_AFTER(UIMenuCard, UIMenuMyPlayerCard, myPlayerIcon, myPlayerName, myPlayerFollowCount,
                 myPlayerFansCount, myPlayerGetPraiseCount, myPlayerID)
    OPERATIONS_AFTER(UIMenuCard, UIMenuMyPlayerCard, EditPlayerName, OnNameInPutOver,
                     OnClickToShowPlayerIconSetting)

private:
    void ChangeName(const std::string& name);
    void ChangeHead(int headIndex);
};
