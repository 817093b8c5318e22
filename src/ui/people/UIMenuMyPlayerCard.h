// The player's own card: the name and the picture, which can be changed here, and the numbers of likes,
// followers and followed players.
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
    Ref<TextField> myPlayerName; // editable only after EditPlayerName
    Ref<Text> myPlayerFollowCount, myPlayerFansCount, myPlayerGetPraiseCount, myPlayerID;

    FIELDS_AFTER(UIMenuCard, UIMenuMyPlayerCard, myPlayerIcon, myPlayerName, myPlayerFollowCount,
                 myPlayerFansCount, myPlayerGetPraiseCount, myPlayerID)
    OPERATIONS_AFTER(UIMenuCard, UIMenuMyPlayerCard, EditPlayerName, OnNameInPutOver,
                     OnClickToShowPlayerIconSetting)

private:
    void ChangeName(const std::string& name);
    void ChangeHead(int headIndex);
};
