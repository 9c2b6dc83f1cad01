/*
 * Turns a colour and the values that go with it into a material, and reuses the result when the
 * same values come again. Both public Get overloads fill a Key and pass a function that builds the
 * material; the private one searches the records and calls it only when nothing matches. The
 * record keeps the original, while the project's list and the caller receive clones. RemoveSources
 * reads the identities from the same records, so it reaches only sources converted by then.
 */
#include "Model/Base/Project/ConvertedMaterials.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Material.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Color;
using Core::Types::String;

namespace {

std::unique_ptr<Material> Create(Project* project, const Material* source, Color color) {
    std::unique_ptr<Material> material =
        source ? source->Clone(project, true) : std::make_unique<Material>(project);
    const String name =
        source ? source->name.Get() : Core::GetPhrase(U"MaterialsToolPane", U"NewMaterialName");
    material->name.Store(Core::Types::Format(U"{0} ({1})", name, Core::GetPhrase(U"Common", U"Converted")));
    material->baseColor.Store(color);
    return material;
}

} // namespace

ConvertedMaterials::ConvertedMaterials() = default;
ConvertedMaterials::~ConvertedMaterials() = default;

std::unique_ptr<Material> ConvertedMaterials::Get(Project* project, const Material* source, Color color,
                                                  float transparency) {
    Key key;
    key.source = source ? source->GetIdentity() : Core::Types::Uuid();
    key.color = color;
    key.transparency = transparency;
    return Get(project, key, [&] {
        std::unique_ptr<Material> material = Create(project, source, color);
        material->transparency.Store(transparency);
        return material;
    });
}

std::unique_ptr<Material> ConvertedMaterials::Get(Project* project, const ImageStoredImageData::Handle& image,
                                                  Color color, float roughness, float metallic) {
    Key key;
    // Without the flag, a null image with roughness and metallic of 0 would match a plain colour
    // of transparency 0.
    key.isTexture = true;
    key.image = image ? image->GetData() : nullptr;
    key.color = color;
    key.roughness = roughness;
    key.metallic = metallic;
    return Get(project, key, [&] {
        std::unique_ptr<Material> material = Create(project, nullptr, color);
        material->image.Store(image);
        material->roughness.Store(roughness);
        material->metallic.Store(metallic);
        return material;
    });
}

std::unique_ptr<Material> ConvertedMaterials::Get(Project* project, const Key& key,
                                                  const std::function<std::unique_ptr<Material>()>& create) {
    // From the newest back, so a run of equal colours is found at the first step.
    const auto found = std::find_if(records_.rbegin(), records_.rend(),
                                    [&key](const Record& record) { return record.key == key; });
    if (found != records_.rend())
        return found->material->Clone(project);
    // Only the first call for a key gets here, so the list receives one clone however many objects
    // ask.
    const Material& material = *records_.emplace_back(Record{key, create()}).material;
    if (project)
        project->materials.AppendWithoutUndo(material.Clone(project));
    return material.Clone(project);
}

void ConvertedMaterials::RemoveSources(Project& project) const {
    for (const Record& record : records_) {
        // A source that went with two colours has two records; Find may give null for the second.
        const Material* const source =
            record.key.source.IsNil() ? nullptr : project.materials.Find(record.key.source);
        if (source)
            project.materials.RemoveAtWithoutUndo(project.materials.IndexOf(source));
    }
}

} // namespace Model::Base
