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

inline Core::Types::Ref<const Model::Base::BodyModel> MakeBox(float x, float y, float z) {
    Model::Base::BodyModelBuilder builder;
    builder.AddBox({x, y, z});
    return builder.Finish();
}
