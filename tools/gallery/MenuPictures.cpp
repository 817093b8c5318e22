#include "tools/gallery/MenuPictures.h"

#include "engine/data/StoredFiles.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"
#include "services/PlatformObjectHider.h"
#include "tests/ui/RankStage.h"

#include <cstdio>

bool DrawMenus(const std::filesystem::path& folder, const MenuStage::Shape& shape)
{
    StoredFiles::TemporaryStorage stored;
    MatchRunner runner({.screen = DeviceOptions{.size = shape.size, .hasWindow = false},
                        .drawMode = GameSetup::DrawMode::OnDemand});
    if (!runner.device)
        return false;
    Painter& painter = *runner.painter;
    MenuStage stage(shape);
    const RankStage ranks;
    bool isFine = true;
    const auto draw = [&](std::string_view menu) {
        painter.Draw();
        std::string name = fmt::format("{}-{}-{}.png", menu, shape.name, Localization::CurrentCode());
        isFine = isFine && runner.device->Read().Save((folder / name).string());
        std::printf("%s  %d calls, %d triangles\n", name.c_str(), painter.LastFrame().calls,
                    painter.LastFrame().triangles);
    };
    for (const std::string& language : Localization::Languages()) {
        Localization::SetLanguage(language);
        for (const std::string& menu : AllMenus()) {
            stage.Show(menu);
            draw(menu);
        }
        PlatformObjectHider::current = Platform::Android;
        stage.Show("MenuOptions");
        draw("MenuOptions-phone");
        PlatformObjectHider::current = Platform::Desktop;
        for (const RankStage::Scene& scene : RankStage::Scenes()) {
            ranks.Show(stage, scene);
            draw(fmt::format("MenuMatchEnd-{}", scene.name));
        }
    }
    return isFine;
}
