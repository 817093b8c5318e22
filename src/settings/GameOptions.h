// The user's options. Stored in "options.json", in the order of the fields.
#pragma once

#include "engine/device/Display.h"
#include "engine/input/Keys.h"

// The keys of one half of the keyboard. Default keys are stored by their names on a US keyboard, and are in
// the same places on any other. Once the user has chosen a key, all of them are stored by their own names.
struct KeyBindings {
    bool useCustomBindings = false; // false: use the default keys instead of the ones below
    Key MoveUp = Key::None;
    Key MoveRight = Key::None;
    Key MoveDown = Key::None;
    Key MoveLeft = Key::None;
    Key Dash = Key::None;
    Key Swipe = Key::None;
    Key Throw = Key::None;
    Key Back = Key::None;
    Key UISubmit = Key::None;
    Key UICancel = Key::None;
    Key UITabLeft = Key::None;
    Key UITabRight = Key::None;
    Key UIRestore = Key::None;

    FIELDS(KeyBindings, useCustomBindings, MoveUp, MoveRight, MoveDown, MoveLeft, Dash, Swipe, Throw, Back,
           UISubmit, UICancel, UITabLeft, UITabRight, UIRestore)
    bool operator==(const KeyBindings&) const = default;
};

struct GameOptions {
    std::string language;               // name of the language; empty: the device's language
    bool secondKeyboardAllowed = false; // two players can share the keyboard, with one half each
    bool recordReplays = false;
    bool vibrationEnabled = true;
    bool screenShakeEnabled = true;
    bool freezeFramesEnabled = false;
    bool conventionMode = false; // for exhibitions: short matches, and demo matches while nobody plays
    bool showButtonHints = true;
    bool showRoundTips = false;
    bool xinput = true;
    bool enableSlowMo = false;
    int graphicsQuality = 1; // only stored: the level in use is in QualityLevelSettings
    int graphicsVsync = 0;
    int graphicsResolutionWidth = 0; // of the window; 0: neither size nor mode has been chosen
    int graphicsResolutionHeight = 0;
    FullScreenMode graphicsFullscreen = FullScreenMode::FullScreenWindow;
    int graphicsFullscreenHeight = 0; // of the picture in full screen, in pixels; 0: as high as the screen
    int sfxVolume = 10;               // 0 to 10
    int musicVolume = 10;
    KeyBindings keyboardOneBindings;
    KeyBindings keyboardTwoBindings;
    bool teachMode = true; // the tutorial hasn't been finished yet
    bool showArrow = false;
    int teachIndex = 0;       // step of the tutorial that has been reached
    std::string currLanguage; // code of the language: "zh-CN" or "en"

    FIELDS(GameOptions, language, secondKeyboardAllowed, recordReplays, vibrationEnabled, screenShakeEnabled,
           freezeFramesEnabled, conventionMode, showButtonHints, showRoundTips, xinput, enableSlowMo,
           graphicsQuality, graphicsVsync, graphicsResolutionWidth, graphicsResolutionHeight,
           graphicsFullscreen, graphicsFullscreenHeight, sfxVolume, musicVolume, keyboardOneBindings,
           keyboardTwoBindings, teachMode, showArrow, teachIndex, currLanguage)
};
