#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Sphere.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "UI/Gx/Scene/BodyAnimator.h"
#include "UI/Gx/Scene/BodyGpuData.h"
#include "UI/Gx/Scene/MaterialCache.h"
#include "UI/Gx/View/ViewState.h"

#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

namespace Model::Base {
class Material;
class MaterialProperty;
class Static;
} // namespace Model::Base
namespace Model::Wizards {
class Panel;
}

namespace UI::Gx {

class BodyRenderer;

/// The property in which an object or one of its parts has a body, of whatever class.
class BodySource {
public:
    template <std::derived_from<Model::Base::Body> T>
    BodySource(const Model::Base::DocumentNodeProperty<T>* property)
        : get_([property]() -> const Model::Base::Body* { return property->Get(); }) {}

    const Model::Base::Body* Get() const { return get_(); }

private:
    std::function<const Model::Base::Body*()> get_;
};

/// What is to be drawn for an object. All that it points at belongs to the object.
struct BodyRenderInstanceDescription {
    Model::Base::Object* object = nullptr;
    BodySource body;
    const Model::Base::Static* animated = nullptr; ///< It says which animation plays.
    const Model::Wizards::Panel* panel = nullptr;  ///< The body is its face, which shines.

    // Of a part that moves by itself. Its mesh goes through its mounting first, then through its movement,
    // and then to the object's place.

    const Core::Types::Composite::Matrix4f* mounting = nullptr;
    const Core::Types::Composite::Matrix4f* movement = nullptr;

    /// Of a screen or an LED panel: puts the unit square onto what shines.
    std::function<Core::Types::Composite::Matrix4f()> getFace{};

    // What it looks like

    bool hasBoldOutline = false; ///< in drawings
    bool isOneSided = false;     ///< whatever its material says
    bool isOnTop = false;        ///< It lies closely over another body, as hair over skin.
    bool isGlowing = false;      ///< So bright that each corner of its outline would be seen.
    const Model::Base::MaterialProperty* material = nullptr;
    /// Where the object has no material. It is asked again whenever the object has changed.
    std::function<MaterialCache::Entry(MaterialCache&)> getDefaultMaterial{};
};

/// Hangs on an object, and knows how one body of it is drawn.
///
/// The object announces its changes on whatever thread makes them, in a transaction. They are only noted
/// there; the next frame takes them over.
class BodyRenderInstance final : public Model::Base::DocumentNodeExtension {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Sphere = Core::Types::Composite::Sphere;

    BodyRenderInstance(BodyRenderer& renderer, BodyRenderInstanceDescription description)
        : DocumentNodeExtension(Kind::Body), renderer_(renderer), description_(std::move(description)) {}

    /// Takes over what the object has announced. False when it is drawn as before.
    bool Update(MaterialCache& materials, BodyGpuDataCache& bodies);

    Model::Base::Object& GetObject() const { return *description_.object; }
    /// Null when there is nothing to draw.
    const BodyGpuData* GetBody() const { return body_.get(); }
    /// Null only without a body.
    CachedMaterial* GetMaterial() const { return material_.get(); }
    /// What the object itself has; for materials with a live source.
    const Model::Base::Material* GetSource() const;

    /// Null unless this is the face of an LED panel.
    const Model::Wizards::Panel* GetPanel() const { return description_.panel; }
    std::optional<Matrix4f> GetFace() const {
        return description_.getFace ? std::optional(description_.getFace()) : std::nullopt;
    }
    bool HasBoldOutline() const { return description_.hasBoldOutline; }
    /// Only for those with a body. It isn't seen from behind.
    bool IsOneSided() const { return description_.isOneSided || !material_->IsDoubleSided(); }
    /// By how many lines of a picture a simpler mesh may be off.
    float GetTolerance() const { return description_.isOnTop || description_.isGlowing ? 0.1f : 0.8f; }
    /// How much farther away than its contour something has to be to show it, by the width of the line. Small
    /// faces, hands and locks of hair would turn black.
    float GetContourStep() const { return description_.isOnTop ? 12 : 2; }
    /// Null when it always keeps its shape.
    BodyAnimator* GetAnimator() const { return animator_.get(); }
    /// Of a mesh that its animation has moved; else none.
    Ref<BufferHandle> GetJoints() const { return animator_ ? animator_->GetJoints() : nullptr; }
    bool HasJoints() const { return static_cast<bool>(GetJoints()); }
    /// Only for those with a body. It is drawn after everything else, from far to near.
    bool IsSeeThrough() const;

    const ObjectAppearance& GetAppearance() const { return appearance_; }
    /// From the mesh into the world, as the view shows the object.
    Matrix4f GetTransformation(const ViewState& view) const;
    /// The same for views with light.
    const Matrix4f& GetLitTransformation() const { return lit_; }

    // For the document

    void OnNodeReleased(Model::Base::DocumentNode& node) override;
    void OnNodeChanged(Model::Base::DocumentNode& node, uint32_t propertyId, bool byUndo) override;
    void OnChildChanged(Model::Base::DocumentNode& child, uint32_t propertyId, bool byUndo) override;
    void OnReferencedNodeChanged(Model::Base::DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

private:
    void UpdateLooks(MaterialCache& materials, BodyGpuDataCache& bodies);
    /// From the mesh into the world, for an object that stands there.
    Matrix4f Place(const Matrix4f& object) const;

    BodyRenderer& renderer_;
    const BodyRenderInstanceDescription description_;

    BodyGpuDataCache::Entry body_;
    MaterialCache::Entry material_;
    std::unique_ptr<BodyAnimator> animator_;
    ObjectAppearance appearance_;
    Matrix4f lit_;
    float scale_ = 1;

    bool hasChanged_ = true;
    bool hasChangedLooks_ = true; ///< the mesh or the material
};

} // namespace UI::Gx
