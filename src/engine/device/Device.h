// The machine that the game runs on: one window, or none and the same pictures all the same; fingers, keys
// and pads, which reach the current world through Touches, InputMapping and Screen.
#pragma once

#include "engine/object/World.h"
#include "engine/render/Picture.h"

struct DeviceOptions {
    std::string title = "Quillatrove";
    Vec2 size{1280.0f, 720.0f};
    bool hasWindow = true;
    bool isFullScreen = false;
};

// A frame of the app: Poll, then World::Frame, in which a Painter draws, then Present.
class Device {
public:
    static bool HasDisplay();

    // Opens the window, or a hidden picture, which needs no content yet. None with a line in the log when
    // even that can't be had.
    static std::unique_ptr<Device> Open(World& world, const DeviceOptions& options = DeviceOptions());
    ~Device();
    Device(const Device&) = delete;
    Device& operator=(const Device&) = delete;

    void Poll();          // passes on what fingers, keys and pads did
    void Present();       // shows what was drawn
    Picture Read() const; // what was drawn and not yet shown

    // Seconds since the last call, for World::Frame.
    double Elapsed();

private:
    struct Parts;
    Device(World& world, std::unique_ptr<Parts> made);
    void Rumble(int pad, float strength);
    void FollowDisplay(); // what the settings ask of the window
    void FitPicture();

    World& world;
    std::unique_ptr<Parts> parts;
};
