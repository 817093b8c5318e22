// Sets up the game, for the app as well as for tests and tools that play whole matches. What differs between
// them is in GameSetup; where files are stored is decided by StoredFiles.
#pragma once

#include "engine/device/Device.h"

class Painter;
class VoiceBridge;

struct GameSetup {
    // OnDemand: the caller draws when it needs a picture, in the best quality, however long that takes.
    enum class DrawMode { EachFrame, OnDemand };

    std::optional<DeviceOptions> screen; // empty: nothing is drawn
    DrawMode drawMode = DrawMode::EachFrame;
    bool hasSound = false; // opens the speakers, and the microphone for voice chat
    int seed = 1;          // for all random generators
};

class GameRun {
public:
    // Throws if the game's content is invalid. If the screen can't be opened, `device` is null.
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
