#include "tests/play/RealWindow.h"
#include "tools/link/Built.h"

#include "engine/data/StoredFiles.h"

#include <csignal>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Starts a program whose output is appended to the file `output`. It is killed when this process ends, even
// if this one is killed itself.
pid_t Start(std::vector<std::string> words, const std::string& output, const std::string& display)
{
    std::vector<char*> texts;
    for (std::string& word : words)
        texts.push_back(word.data());
    texts.push_back(nullptr);
    const pid_t id = fork();
    if (id != 0)
        return id;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    signal(SIGINT, SIG_DFL); // a shell ignores it for what it runs in the background, such as these tests
    setenv("DISPLAY", display.c_str(), 1);
    setenv("ASAN_OPTIONS", "detect_leaks=0", 1); // the graphics driver leaks a little
    const int file = open(output.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0644);
    dup2(file, STDOUT_FILENO);
    dup2(file, STDERR_FILENO);
    execvp(texts[0], texts.data());
    _exit(127);
}

int End(pid_t& id, int signal)
{
    int status = 0;
    if (id > 0) {
        kill(id, signal);
        waitpid(id, &status, 0);
    }
    id = 0;
    return status;
}

} // namespace

RealWindow::RealWindow(std::filesystem::path into, std::vector<std::string> options,
                       std::vector<std::string> displayOptions)
    : folder(std::move(into))
{
    std::filesystem::create_directories(folder);
    int line[2];
    if (pipe(line) != 0)
        throw std::runtime_error("The pipe for the name of the virtual display can't be created");
    // To find a free number itself, Xvfb must write to /tmp/.X11-unix, which WSL mounts read-only.
    static int opened = 0;
    const std::string number = fmt::format(":{}", getpid() * 100 + ++opened);
    // Without -noreset, Xvfb restarts when its last client disconnects. The game opens the display a second
    // time if there is no GLX, and that connection could fail.
    displayOptions.insert(displayOptions.begin(), {"Xvfb", number, "-displayfd", std::to_string(line[1]),
                                                   "-screen", "0", fmt::format("{}x{}x24", Width, Height),
                                                   "-fbdir", folder, "-nolisten", "tcp", "-noreset"});
    screen = Start(std::move(displayOptions), folder / "screen.txt", "");
    close(line[1]);
    for (char letter; read(line[0], &letter, 1) == 1 && letter != '\n';)
        display += letter;
    close(line[0]);
    if (display.empty())
        throw std::runtime_error("Xvfb has opened no display. Its output is in " +
                                 (folder / "screen.txt").string());
    display = ":" + display;
    options.insert(options.begin(), {Built::Game, "--data", folder / "data", "--verbose", "true"});
    game = Start(options, folder / "game.txt", display);
}

RealWindow::~RealWindow()
{
    End(game, SIGKILL);
    End(screen, SIGTERM);
}

// Reads the file to which Xvfb writes its screen, in XWD format: 25 big-endian numbers of 32 bits, the
// window's name, the colour table, and then the pixels.
Picture RealWindow::ReadScreen() const
{
    const std::string bytes = StoredFiles::Read(folder / "Xvfb_screen0").value_or("");
    const auto number = [&](size_t index) {
        size_t value = 0;
        for (size_t i = 0; i < 4; ++i)
            value = value << 8 | uint8_t(bytes.at(index * 4 + i));
        return value;
    };
    constexpr size_t HeaderSize = 0, BytesInRow = 12, Colours = 19, ColourSize = 12;
    const size_t first = number(HeaderSize) + number(Colours) * ColourSize;
    Picture picture(Width, Height);
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            const size_t from = first + size_t(y) * number(BytesInRow) + size_t(x) * 4;
            uint8_t* to = picture.At(x, y);
            for (size_t c = 0; c < 3; ++c)
                to[c] = uint8_t(bytes.at(from + 2 - c));
            to[3] = 255;
        }
    return picture;
}

void RealWindow::Click(Vec2 at) const
{
    // Waits first: right after the last press, a click counts for what was on the screen then.
    pid_t tool = Start({"xdotool", "mousemove", std::to_string(int(at.x)), std::to_string(Height - int(at.y)),
                        "sleep", "0.4", "mousedown", "1", "sleep", "0.15", "mouseup", "1"},
                       folder / "xdotool.txt", display);
    End(tool, 0);
}

void RealWindow::Press(const std::string& key) const
{
    pid_t tool =
        Start({"xdotool", "keydown", key, "sleep", "0.15", "keyup", key}, folder / "xdotool.txt", display);
    End(tool, 0);
}

std::string RealWindow::Output() const
{
    return StoredFiles::Read(folder / "game.txt").value_or("");
}

int RealWindow::Close()
{
    return End(game, SIGINT);
}
