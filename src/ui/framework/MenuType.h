// All types of menus. The menu manager makes each menu from the template that is named "Menu" and its type.
// Code that only passes a MenuType on should use the declaration in UIMenuBase.h instead of this header, so
// that a new type causes few files to be compiled again.
#pragma once

#define MENU_TYPES(MENU)                                                                                     \
    MENU(None, 0)                                                                                            \
    MENU(Main, 1)                                                                                            \
    MENU(Options, 2)                                                                                         \
    MENU(Lobby, 3)                                                                                           \
    MENU(MatchSettings, 4)                                                                                   \
    MENU(Pause, 6)                                                                                           \
    MENU(RoundTitles, 7)                                                                                     \
    MENU(RoundEnd, 8)                                                                                        \
    MENU(MatchEnd, 9)                                                                                        \
    MENU(Instructions, 10)                                                                                   \
    MENU(Credits, 11)                                                                                        \
    MENU(Splash, 12)                                                                                         \
    MENU(Alert, 13)                                                                                          \
    MENU(Game, 14)                                                                                           \
    MENU(Unlocked, 15)                                                                                       \
    MENU(Teach, 16)                                                                                          \
    MENU(Tips, 17)                                                                                           \
    MENU(Arrow, 18)                                                                                          \
    MENU(Loading, 19)                                                                                        \
    MENU(RankLobby, 20)                                                                                      \
    MENU(RankList, 21)                                                                                       \
    MENU(Friend, 22)                                                                                         \
    MENU(Toast, 23)                                                                                          \
    MENU(MyPlayerCard, 24)                                                                                   \
    MENU(PlayerIconSetting, 25)                                                                              \
    MENU(OtherPlayerCard, 26)                                                                                \
    MENU(Chat, 27)                                                                                           \
    MENU(Ornament, 28)                                                                                       \
    MENU(Shop, 29)                                                                                           \
    MENU(SpecialPackage, 30)

#define MENU_VALUE(name, number) name = number,
enum class MenuType : int { MENU_TYPES(MENU_VALUE) };
#undef MENU_VALUE
