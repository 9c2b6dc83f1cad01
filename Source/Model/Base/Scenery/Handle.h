#pragma once

#include "Model/Base/Scenery/Object.h"

namespace Model::Base {

/// A point of a measure or a snapper, which can be selected and moved by itself. Its owner keeps its record
/// inside its own:
///
///   f32 transformation[16] | u32 count, scene states ...
///
/// The states came with 2024000004.
class Handle : public Object {
public:
    Core::Types::Composite::Vector3f GetPosition(const Scene* scene = nullptr) const {
        return GetTransformation(scene).GetTranslation();
    }
    /// Of what views draw at a point.
    static float GetMarkerSize(const Plots::PlotStyle* style);

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);

protected:
    /// The owner's layer is its own.
    Handle(Kind kind, const Object& owner);
};

} // namespace Model::Base
