// Plays a match between bots and draws a picture every quarter of a second of it, and sheets that show them
// all.
#include "engine/data/ContentSources.h"
#include "engine/data/StoredFiles.h"
#include "engine/render/Painter.h"
#include "tools/art/SvgDrawer.h"
#include "tools/simulate/MatchOptions.h"

namespace {

// Small copies of the pictures, side by side; a new sheet when one is full.
class Sheets {
public:
    explicit Sheets(std::filesystem::path into) : folder(std::move(into)) {}
    ~Sheets() { Save(); }

    void Add(const Picture& picture)
    {
        Picture small = picture.Halved();
        if (sheet.rgba.empty())
            sheet = Picture(small.width * Across, small.height * Down);
        sheet.Paste(small, count % Across * small.width, count / Across * small.height);
        if (++count == Across * Down)
            Save();
    }

private:
    static constexpr int Across = 4, Down = 6;

    void Save()
    {
        if (count > 0) {
            sheet.height = sheet.height / Down * ((count + Across - 1) / Across); // no empty rows
            sheet.Save(folder / fmt::format("sheet-{:02}.png", ++number));
        }
        sheet = {};
        count = 0;
    }

    std::filesystem::path folder;
    Picture sheet;
    int count = 0, number = 0;
};

} // namespace

int main(int count, char** words)
{
    std::string folder, every = "0.25", from = "0", first = "bot";
    const OwnOption own[] = {
        {"--out", "--out DIR            where the pictures go", &folder},
        {"--every", "--every SECONDS      between two pictures (0.25)", &every},
        {"--from", "--from SECONDS       of each match without pictures (0)", &from},
        {"--first", "--first WHO          the first fighter: a bot, or you, who stands still (bot)", &first}};
    MatchOptions options = ReadMatchOptions("film", {words + 1, size_t(count - 1)}, own);
    options.plan.hasHuman = first == "you";
    options.plan.menus = MatchPlan::Menus::shown;
    double apart = std::atof(every.c_str());
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    if (folder.empty() || !std::filesystem::is_directory(folder) || !(apart >= 0.01)) {
        fmt::print(stderr, "film: {}\n",
                   apart >= 0.01 ? "--out needs a folder that can be written"
                                 : "--every takes a number of seconds from 0.01");
        return 2;
    }

    StoredFiles::ForThisRun stored;
    if (!LoadContentSources())
        return 1;
    DrawSpritesFrom(FindContentFolder());

    int pictures = 0;
    {
        MatchRunner runner({.screen = DeviceOptions{.hasWindow = false}, .drawn = GameSetup::Drawn::OnCall});
        if (!runner.device)
            return 1;
        Sheets sheets(folder);
        for (int match = 0; match < options.matches; ++match, ++options.plan.seed) {
            runner.Begin(options.plan);
            const double begun = runner.world.clock.real, last = begun + options.maxSeconds;
            double next = begun + std::atof(from.c_str());
            while (!runner.IsOver() && runner.world.clock.real < last) {
                runner.Frame();
                if (runner.world.clock.real < next)
                    continue;
                next += apart;
                runner.painter->Draw();
                Picture picture = runner.device->Read();
                if (!picture.Save(folder + fmt::format("/{:05}.png", ++pictures)))
                    return 1;
                sheets.Add(picture);
            }
            runner.Leave();
        }
    }
    fmt::print("{} pictures in {}\n", pictures, folder);
}
