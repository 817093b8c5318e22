// Runs the real game program in a window on a virtual display (Xvfb). Tests read its screen as a picture, and
// control it by mouse and keys.
#pragma once

#include "engine/Maths.h"
#include "engine/render/Picture.h"

#include <filesystem>
#include <sys/types.h>

class RealWindow {
public:
    static constexpr int Width = 1280, Height = 720;

    // The game's files and logs are stored in `folder`. `options` are added to its command line, and
    // `displayOptions` to that of Xvfb.
    RealWindow(std::filesystem::path folder, std::vector<std::string> options,
               std::vector<std::string> displayOptions = {});
    ~RealWindow();
    RealWindow(const RealWindow&) = delete;
    RealWindow& operator=(const RealWindow&) = delete;

    Picture ReadScreen() const;
    void Click(Vec2 at) const; // in pixels from the lower left
    void Press(const std::string& key) const;
    std::string Output() const; // the program's output so far
    int Close();                // sends SIGINT, as Ctrl-C does, and returns the status from waitpid

private:
    std::filesystem::path folder;
    std::string display;
    pid_t screen = 0, game = 0;
};
