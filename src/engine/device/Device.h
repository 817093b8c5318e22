// The window and the input devices. Without a window, the game draws the same pictures off screen. Input from
// fingers, keys and pads goes to the Touches, InputMapping and Screen of the current world.
#pragma once

#include "engine/object/World.h"
#include "engine/render/Picture.h"

struct Resolution;
enum class FullScreenMode;

struct DeviceOptions {
    std::string title = "Quillatrove";
    Vec2 size{1280.0f, 720.0f}; // of the picture, if there is no window
    bool hasWindow = true;
};

// For each frame, call Poll, then World::Frame, in which a Painter draws, then Present.
class Device {
public:
    static bool HasDisplay();

    // Opens a window or an off-screen picture. This needs no content. If it fails, logs why and returns null.
    static std::unique_ptr<Device> Open(World& world, const DeviceOptions& options = DeviceOptions());
    ~Device();
    Device(const Device&) = delete;
    Device& operator=(const Device&) = delete;

    void SetIcon(Picture icon); // for the window's title bar and the desktop's panel

    void Poll();          // passes on what fingers, keys and pads did
    void Present();       // shows what was drawn
    Picture Read() const; // the picture that was drawn but not presented yet

    // Seconds since the last call, for World::Frame.
    double Elapsed();

private:
    struct Parts;
    Device(World& world, std::unique_ptr<Parts> made);
    void Rumble(int pad, float strength);
    void ChangeWindow(Resolution size, FullScreenMode wanted);
    void FollowWindow(); // fits the picture to the window, and updates Display
    void FitPicture();

    World& world;
    std::unique_ptr<Parts> parts;
};
