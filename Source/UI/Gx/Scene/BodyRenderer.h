#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "UI/Gx/Scene/MaterialCache.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Model::Base {
class Body;
class FilterSet;
class ImageStoredImageData;
class MaterialProperty;
class Object;
} // namespace Model::Base

namespace UI::Gx {

class BodyRenderInstance;
class RenderCommandEncoder;
class RenderResources;
struct ViewState;

/// What is to be drawn for an object. Everything that it points at must live as long as the object stays in
/// the document.
struct BodyRenderInstanceDescription {
    using Matrix4f = Core::Types::Composite::Matrix4f;

    enum class Kind : uint32_t {
        Plain = 0,
        LightingShape = 1,
        Panel = 2, ///< its surface shows a live picture
        Gas = 3,
        Fire = 4,
        Water = 5,
    };
    /// In which plots it is drawn.
    enum class PlotClass : uint8_t {
        Always = 0,
        Fixture = 1, ///< not where the symbol of its fixture is
        FixtureLens = 2,
    };
    enum class DefaultMaterial : uint8_t { Dark = 0, Truss = 1, Grey = 2 };

    Model::Base::Object* object = nullptr;
    Kind kind = Kind::Plain;
    const Model::Base::Body* body = nullptr;
    const Model::Base::Body* emitter = nullptr; ///< of a lighting shape
    bool wideLines = false;
    PlotClass plotClass = PlotClass::Always;
    const Matrix4f* mounting = nullptr; ///< of a part, before the object's place
    const Matrix4f* movement = nullptr;

    // The material: the first of these that there is.

    MaterialCache::Entry material = nullptr;
    const Model::Base::MaterialProperty* materialProperty = nullptr;
    const Core::Types::Ref<Model::Base::ImageStoredImageData>* image = nullptr;
    DefaultMaterial defaultMaterial = DefaultMaterial::Dark;
};

/// Draws the bodies of a project: everything solid in it. Equal meshes are on the graphics device once.
///
/// The instances hang on the objects and hear of their changes; the next frame takes these over. Objects come
/// and go in write transactions, frames are prepared and recorded under the document's read lock.
class BodyRenderer {
public:
    BodyRenderer(RenderResources& resources, MaterialCache& materials);
    ~BodyRenderer();

    /// Hangs a new instance on the object, which keeps it until the object leaves the document.
    void AddInstance(const BodyRenderInstanceDescription& description);

    /// Null: everything. Otherwise only what the set has casts shadows.
    void SetLayerSet(const Model::Base::FilterSet* set);

    // Once a frame, in this order

    /// Takes over what has changed, and builds new meshes on all processors.
    void Update();
    /// Moves what has an animation. True: something has moved.
    bool Animate(RenderCommandEncoder& encoder, float seconds);
    void Upload(RenderCommandEncoder& encoder);

    /// What the phase of the view asks for.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);

    /// Whether anything needs the phase `ShiningGBuffer`.
    bool HasShiningBodies() const;
    bool HasBodies() const;

private:
    class Instances;

    const std::unique_ptr<Instances> instances_;
};

} // namespace UI::Gx
