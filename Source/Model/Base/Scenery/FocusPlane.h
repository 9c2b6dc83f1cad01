#pragma once

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base {

/// A rectangle to point fixtures at, and to see how much light falls there. Its record:
///
///   u32 10 | object | f32 width, height, grid width, grid height
///
/// It came with 2020000009.
class FocusPlane : public Object {
public:
    enum PropertyId : uint32_t {
        WidthId = 0x4C0001,
        HeightId = 0x4C0002,
        GridWidthId = 0x4C0003,
        GridHeightId = 0x4C0004,
        BodyId = 0x4C0005,
    };
    static constexpr bool IsSizeId(uint32_t id) { return WidthId <= id && id <= GridHeightId; }

    explicit FocusPlane(Project* project);

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    /// The same in all views.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);

    // In metres

    DocumentProperty<float> width{this, WidthId, 12};  ///< Along x.
    DocumentProperty<float> height{this, HeightId, 8}; ///< Along z.
    DocumentProperty<float> gridWidth{this, GridWidthId, 1};
    DocumentProperty<float> gridHeight{this, GridHeightId, 1};
    /// Planes of one size share their mesh.
    DocumentNodeProperty<Body> body{this, BodyId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;

private:
    StoredBodyModel::Handle GetMesh() const;
};

} // namespace Model::Base
