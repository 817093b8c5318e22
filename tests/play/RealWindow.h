// The game's own program, in a window on a screen that nobody sees. What it shows is a picture; it is played
// by mouse and keys.
#pragma once

#include "engine/Maths.h"
#include "engine/render/Picture.h"

#include <filesystem>
#include <sys/types.h>

class RealWindow {
public:
    static constexpr int Width = 1280, Height = 720;

    // Stores in this folder; `options` as on the program's command line.
    RealWindow(std::filesystem::path folder, std::vector<std::string> options);
    ~RealWindow();
    RealWindow(const RealWindow&) = delete;
    RealWindow& operator=(const RealWindow&) = delete;

    Picture Look() const;
    void Click(Vec2 at) const; // pixels from the lower left, as the game counts them
    void Press(const std::string& key) const;
    std::string Told() const; // so far
    int Close();              // as Ctrl-C does; answers how the program ended

private:
    std::filesystem::path folder;
    std::string display;
    pid_t screen = 0, game = 0;
};
