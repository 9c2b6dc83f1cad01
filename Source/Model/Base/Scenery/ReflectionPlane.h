#pragma once

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base {

/// A floor that mirrors what stands on it. Its record:
///
///   u32 12 | object | f32 width, depth
///
/// It came with 2020000013.
class ReflectionPlane : public Object {
public:
    enum PropertyId : uint32_t { WidthId = 0x4F0001, DepthId = 0x4F0002, BodyId = 0x4F0003 };

    explicit ReflectionPlane(Project* project);

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    /// The same in all views.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);

    // In metres

    DocumentProperty<float> width{this, WidthId, 12}; ///< Along x.
    DocumentProperty<float> depth{this, DepthId, 8};  ///< Along z.
    /// Only for bounds: the renderer draws the mirror by itself.
    DocumentNodeProperty<Body> body{this, BodyId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;

private:
    void UpdateMesh();
};

} // namespace Model::Base
