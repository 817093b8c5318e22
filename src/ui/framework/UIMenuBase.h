// What every menu is to the menu manager. These menus stand in for the real ones: they make the same calls to
// the match, without a picture.
#pragma once

#include "engine/object/World.h"

class UIMenuBase : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;

    enum class MenuType {
        None = 0,
        Main = 1,
        Options = 2,
        Lobby = 3,
        MatchSettings = 4,
        Pause = 6,
        RoundTitles = 7,
        RoundEnd = 8,
        MatchEnd = 9,
        Instructions = 10,
        Credits = 11,
        Splash = 12,
        Alert = 13,
        Game = 14,
        Unlocked = 15,
        Teach = 16,
        Tips = 17,
        Arrow = 18,
        Loading = 19,
        RankLobby = 20,
        RankList = 21,
        Friend = 22,
        Toast = 23,
        MyPlayerCard = 24,
        PlayerIconSetting = 25,
        OtherPlayerCard = 26,
        Chat = 27,
        Ornament = 28,
        Shop = 29,
        SpecialPackage = 30,
    };

    virtual void Setup() {} // once, when the manager learns of it
    virtual void Init() {}  // each time it is shown
    virtual void UpdateMasterButtonPrompts() {}
    virtual void ZoomInWrapper() {}
    virtual void Suspend() {} // another menu covers it
    virtual void Resume() {}
    virtual void Cleanup() {}
    virtual void UIResponse_Close();

    MenuType MenuID = MenuType::None;

    FIELDS(UIMenuBase, MenuID)
};
ENUM_NAMES(UIMenuBase::MenuType, None, Main, Options, Lobby, MatchSettings, Pause, RoundTitles, RoundEnd,
           MatchEnd, Instructions, Credits, Splash, Alert, Game, Unlocked, Teach, Tips, Arrow, Loading,
           RankLobby, RankList, Friend, Toast, MyPlayerCard, PlayerIconSetting, OtherPlayerCard, Chat,
           Ornament, Shop, SpecialPackage)
