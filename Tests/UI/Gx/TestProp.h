#pragma once

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "Model/Base/TestObject.h"

/// A piece of scenery: a mesh with a material.
class TestProp : public Model::Base::TestObject {
public:
    static constexpr uint32_t BodyId = 0x7B0003;
    static constexpr uint32_t MaterialId = 0x7B0004;

    TestProp(Model::Base::Project& project, const Core::Types::Ref<const Model::Base::BodyModel>& mesh)
        : TestObject(&project) {
        body.Store(std::make_unique<Model::Base::Body>(&project));
        body->model.Store(Model::Base::StoredBodyModel::Share(mesh, project.bodyModelStore.Get()));
        material.material.Set(std::make_unique<Model::Base::Material>(&project), false);
    }

    Model::Base::Material& GetMaterial() { return *material.material.Get(); }

    Model::Base::DocumentNodeProperty<Model::Base::Body> body{this, BodyId};
    Model::Base::MaterialProperty material{this, MaterialId};
};

/// Four pixels of this colour and alpha, and four red ones. Objects that are as wide as the picture, and have
/// it laid on them, show the red ones on their left.
inline Model::Base::ImageStoredImageData::Handle MakeHalfRed(uint32_t other) {
    const auto image = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 8, 1, Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    for (size_t i = 0; i < 8; ++i)
        image->GetPixels()[i] = i < 4 ? other : 0xFFFF0000;
    return Model::Base::ImageStoredImageData::Create(image->GetImageData(), nullptr);
}

/// Lays it on an object that is so wide.
inline void LayOn(Model::Base::MaterialProperty& property,
                  const Model::Base::ImageStoredImageData::Handle& picture, float width) {
    property.mappingStyle.Set(Model::Base::MaterialProperty::MappingStyle::Transformed, false);
    property.material->image.Set(picture, false);
    property.material->width.Set(width, false);
}

inline Core::Types::Ref<const Model::Base::BodyModel> MakeBox(float x, float y, float z) {
    Model::Base::BodyModelBuilder builder;
    builder.AddBox({x, y, z});
    return builder.Finish();
}
