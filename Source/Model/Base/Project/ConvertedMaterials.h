#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Resources/ImageStoredImageData.h"

#include <functional>
#include <memory>
#include <vector>

namespace Model::Base {

class Material;
class Project;

/// Old projects gave objects a colour where they have a material now. Equal colours become one new material
/// in the project's list, and each object gets a copy of it.
class ConvertedMaterials {
public:
    ConvertedMaterials();
    ConvertedMaterials(const ConvertedMaterials&) = delete;
    ConvertedMaterials& operator=(const ConvertedMaterials&) = delete;
    ~ConvertedMaterials();

    // The project may be null: then no list gets the new material.

    /// `source` is the material that the colour went with, or null.
    std::unique_ptr<Material> Get(Project* project, const Material* source, Core::Types::Color color,
                                  float transparency);
    std::unique_ptr<Material> Get(Project* project, const ImageStoredImageData::Handle& image,
                                  Core::Types::Color color, float roughness, float metallic);

    /// Takes the materials from the list that new ones were made of.
    void RemoveSources(Project& project) const;

private:
    struct Key {
        Core::Types::Uuid source;                         ///< Nil without one.
        Core::Types::Ref<Core::Imaging::ImageData> image; ///< Null for a colour alone.
        Core::Types::Color color;
        bool isTexture = false;
        float transparency = 0;
        float roughness = 0;
        float metallic = 0;

        friend bool operator==(const Key&, const Key&) = default;
    };
    struct Record {
        Key key;
        std::unique_ptr<Material> material; ///< In no project.
    };

    std::unique_ptr<Material> Get(Project* project, const Key& key,
                                  const std::function<std::unique_ptr<Material>()>& create);

    std::vector<Record> records_; ///< The newest last.
};

} // namespace Model::Base
