#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/StoredBodyModel.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <array>
#include <cstdint>
#include <memory>

namespace Model::Base {

class GeometrySink;

/// How an object shows a mesh: the shared mesh and its size. It has no record; its owner stores both values.
class Body : public ProjectItem {
public:
    enum PropertyId : uint32_t { ModelId = 0x400001, ScaleId = 0x400002 };

    explicit Body(Project* project) : ProjectItem(project, TypeValue::Body) {}

    /// For the unit of a drawing, in metres. What can't scale anything, from a file, counts as metres.
    static float GetScale(float drawingUnit);

    // The transformation is applied after the scale.

    /// Not valid without a model or without points. One thread at a time may ask: the last answers are kept,
    /// and an object that has only moved is answered from them.
    Core::Types::Composite::Extent GetBounds(const Core::Types::Composite::Matrix4f& transformation) const;
    void EmitGeometry(const Core::Types::Composite::Matrix4f& transformation, GeometrySink& sink) const;

    /// For meshes that follow from something else: without undo, and without a notice when it is the same.
    void ShowMesh(StoredBodyModel::Handle mesh);

    std::unique_ptr<Body> Clone(Project* project) const;
    /// A body with the triangles of one block.
    std::unique_ptr<Body> ExtractPolygonBlock(Project* project, uint32_t index) const;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;

    DocumentProperty<Core::Types::Ref<StoredBodyModel>> model{this, ModelId};
    DocumentProperty<float> scale{this, ScaleId, 1};

private:
    struct CachedBounds {
        Core::Types::Composite::Matrix4f matrix;
        Core::Types::Composite::Extent bounds; ///< Not valid in a free entry.
        uint32_t lastUse = 0;
    };
    using Cache = std::array<CachedBounds, 10>;

    Core::Types::Composite::Matrix4f GetScaled(const Core::Types::Composite::Matrix4f& transformation) const;
    Core::Types::Composite::Extent ComputeBounds(const Core::Types::Composite::Matrix4f& matrix) const;

    mutable std::unique_ptr<Cache> cache_; ///< Made when first needed: most bodies are never asked.
    mutable uint32_t useCounter_ = 0;
};

} // namespace Model::Base
