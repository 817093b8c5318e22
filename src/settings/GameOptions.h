// The user's options. Stored in "options.json" in this order.
#pragma once

#include "engine/device/Display.h"
#include "engine/input/Keys.h"

// One keyboard's keys, as the user chose them.
struct KeyBindings {
    bool useCustomBindings = false; // the keys below hold, not the input layer's defaults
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
};

struct GameOptions {
    std::string language; // by name; empty: the device's
    bool secondKeyboardAllowed = false;
    bool recordReplays = false;
    bool vibrationEnabled = true;
    bool screenShakeEnabled = true;
    bool freezeFramesEnabled = false;
    bool conventionMode = false; // exhibition play: short matches
    bool showButtonHints = true;
    bool showRoundTips = false;
    bool xinput = true;
    bool enableSlowMo = false;
    int graphicsQuality = 1; // the options menu's; the level in force is QualityLevelSettings'
    int graphicsVsync = 0;
    int graphicsResolutionWidth = 0; // 0: the screen's current size
    int graphicsResolutionHeight = 0;
    FullScreenMode graphicsFullscreen = FullScreenMode::FullScreenWindow;
    int sfxVolume = 10; // 0 to 10
    int musicVolume = 10;
    KeyBindings keyboardOneBindings;
    KeyBindings keyboardTwoBindings;
    bool teachMode = true; // the tutorial is still due
    bool showArrow = false;
    int teachIndex = 0;       // tutorial step reached
    std::string currLanguage; // by code: "zh-CN" or "en"

    FIELDS(GameOptions, language, secondKeyboardAllowed, recordReplays, vibrationEnabled, screenShakeEnabled,
           freezeFramesEnabled, conventionMode, showButtonHints, showRoundTips, xinput, enableSlowMo,
           graphicsQuality, graphicsVsync, graphicsResolutionWidth, graphicsResolutionHeight,
           graphicsFullscreen, sfxVolume, musicVolume, keyboardOneBindings, keyboardTwoBindings, teachMode,
           showArrow, teachIndex, currLanguage)
};
