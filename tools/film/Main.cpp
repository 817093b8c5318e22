// Plays matches between bots and saves pictures of them, by default four for each second, and sheets with
// small copies of all pictures.
#include "engine/data/ContentSources.h"
#include "engine/data/StoredFiles.h"
#include "engine/render/Gif.h"
#include "engine/render/Painter.h"
#include "tools/art/SvgDrawer.h"
#include "tools/film/Deaths.h"
#include "tools/film/Sheets.h"
#include "tools/simulate/MatchOptions.h"

int main(int count, char** words)
try {
    std::string folder, gif, every = "0.25", from = "0", first = "bot", only;
    const OwnOption own[] = {
        {"--out", "--out DIR            folder for the pictures", &folder},
        {"--gif", "--gif FILE           also saves the middle of the pictures as an animated GIF", &gif},
        {"--every", "--every SECONDS      time between two pictures (0.25)", &every},
        {"--from", "--from SECONDS       when in each match the pictures begin (0)", &from},
        {"--first",
         "--first WHO          first fighter: bot, or you for a player who stands still (bot)",
         &first,
         {"bot", "you"}},
        {"--only",
         "--only deaths        films only the first death of each kind, with its sound",
         &only,
         {"deaths"}}};
    MatchOptions options = ReadMatchOptions("film", {words + 1, size_t(count - 1)}, own);
    options.plan.hasHuman = first == "you";
    double apart = std::atof(every.c_str());
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    if (folder.empty() || !std::filesystem::is_directory(folder) || !(apart >= 0.01)) {
        fmt::print(stderr, "film: {}\n",
                   apart >= 0.01 ? "--out must name a writable folder"
                                 : "--every must be at least 0.01 seconds");
        return 2;
    }

    StoredFiles::TemporaryStorage stored;
    if (!LoadContentSources())
        return 1;
    DrawSpritesFrom(FindContentFolder());

    options.plan.menus = only == "deaths" ? MatchPlan::Menus::hurried : MatchPlan::Menus::shown;
    if (only == "deaths")
        return FilmDeaths(options, folder, apart) ? 0 : 1;

    int pictures = 0;
    std::vector<SharedPicture> moving;
    {
        MatchRunner runner(
            {.screen = DeviceOptions{.hasWindow = false}, .drawMode = GameSetup::DrawMode::OnDemand});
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
                if (gif.empty())
                    continue;
                auto middle = std::make_shared<Picture>(picture.width / 2, picture.height / 2);
                middle->Paste(picture, -picture.width / 4, -picture.height / 4);
                moving.push_back(std::move(middle));
            }
            runner.Leave();
        }
    }
    if (!gif.empty() && !StoredFiles::Write(gif, WriteGif(moving, GifPalette(moving), float(apart))))
        return 1;
    fmt::print("Saved {} pictures in {}\n", pictures, folder);
} catch (const std::exception& problem) {
    fmt::print(stderr, "film: {}\n", problem.what());
    return 2;
}
