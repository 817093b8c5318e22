#include "engine/render/Material.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"

namespace {
const ContentKind<Material> materials("material");
}

const Material& Material::Named(const std::string& name)
{
    static std::unordered_map<std::string, std::unique_ptr<Material>> known;
    static uint32_t contentVersion = 0;
    if (contentVersion != Library::Changes()) {
        contentVersion = Library::Changes();
        for (const std::string& each : Library::Names("material"))
            known.try_emplace(each, std::make_unique<Material>());
        for (auto& [knownName, material] : known) {
            *material = Material();
            if (const Value* entry = Library::Find("material", knownName))
                ReadFields(*entry, *material);
        }
    }
    auto& material = known[name];
    if (!material) {
        material = std::make_unique<Material>();
        if (const Value* entry = Library::Find("material", name))
            ReadFields(*entry, *material);
        else if (!name.empty())
            Log::Warning("There is no material {0}", name);
    }
    return *material;
}
