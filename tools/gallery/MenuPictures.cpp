#include "tools/gallery/MenuPictures.h"

#include "engine/data/StoredFiles.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"

#include <cstdio>

bool DrawMenus(const std::filesystem::path& folder, const MenuStage::Shape& shape)
{
    StoredFiles::ForThisRun stored;
    MatchRunner runner(MatchRunner::Closed::Yes);
    std::unique_ptr<Device> device = Device::Open(runner.world, {.size = shape.size, .hasWindow = false});
    if (!device)
        return false;
    Painter painter(runner.world, true);
    runner.Open();
    MenuStage stage(shape);
    for (const std::string& menu : AllMenus()) {
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            stage.Show(menu);
            painter.Draw();
            std::string name = fmt::format("{}-{}-{}.png", menu, shape.name, Localization::CurrentCode());
            if (!device->Read().Save((folder / name).string()))
                return false;
            std::printf("%s  %d calls, %d triangles\n", name.c_str(), painter.LastFrame().calls,
                        painter.LastFrame().triangles);
        }
    }
    return true;
}
