// The game, put together in one order for everybody who starts it: the app, the tests of whole sessions and
// the tools that play. What differs between them is given; where things are stored, StoredFiles knows.
#pragma once

#include "engine/device/Device.h"

class Painter;
class VoiceBridge;

struct GameSetup {
    // Whoever calls for pictures gets the finest, however long they take.
    enum class Drawn { EachFrame, OnCall };

    std::optional<DeviceOptions> screen; // none: nothing is drawn
    Drawn drawn = Drawn::EachFrame;
    bool hasSound = false; // speakers, and a microphone to talk with others
    int seed = 1;          // of all that chance decides
};

class GameRun {
public:
    // Throws what is wrong with the game's content. A screen that can't be had leaves no device.
    explicit GameRun(const GameSetup& setup = {}, std::string_view firstScene = "LoadingScene");
    ~GameRun();

    World world;
    std::unique_ptr<Device> device;
    std::unique_ptr<Painter> painter;

private:
    void OpenScreen(const GameSetup& setup);
    void OpenSound();

    std::unique_ptr<VoiceBridge> voice;
};
