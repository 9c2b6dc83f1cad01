#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "UI/Gx/Device/ProgramNames.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

#include <memory>
#include <vector>

namespace Model::Base {
class EnvironmentImage;
}

namespace UI::Gx {

class EnvironmentLighting;
class RenderResources;
struct ViewState;

/// A panorama on the graphics device. It hangs on the node that has the picture.
class EnvironmentLightInstance final : public Model::Base::DocumentNodeExtension {
public:
    EnvironmentLightInstance(EnvironmentLighting& owner, Model::Base::EnvironmentImage& node)
        : DocumentNodeExtension(Kind::EnvironmentLight), owner_(owner), node_(node) {}

    void OnNodeReleased(Model::Base::DocumentNode& node) override;
    void OnNodeChanged(Model::Base::DocumentNode& node, uint32_t propertyId, bool byUndo) override;
    void OnChildChanged(Model::Base::DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(Model::Base::DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

private:
    friend class EnvironmentLighting;

    /// As the shaders read it: three rows, each with a gap.
    using Rotation = std::array<std::array<float, 4>, 3>;

    /// Of its light on the scene, in cd/m² of the picture's 1.
    float GetStrength() const;

    EnvironmentLighting& owner_;
    Model::Base::EnvironmentImage& node_;
    Rotation rotation_{};
    float intensity_ = 0;
    float lightingIntensity_ = 0;
    float blur_ = 0;
    bool hasNewImage_ = true;
    bool hasNewParameters_ = true;
    bool isReady_ = false;
    Ref<TextureHandle> cube_;
    Ref<TextureHandle> diffuse_;  ///< the mean luminance that a matt surface sees, by its normal
    Ref<TextureHandle> specular_; ///< what glossy surfaces mirror, a level for each roughness
};

/// Light from panoramas, and what one sees of them behind the scene. Each view has that of the first panorama
/// that it shows.
class EnvironmentLighting {
public:
    explicit EnvironmentLighting(RenderResources& resources) : resources_(resources) {}
    /// Nodes that are still there lose all of their extensions.
    ~EnvironmentLighting();
    EnvironmentLighting(const EnvironmentLighting&) = delete;
    EnvironmentLighting& operator=(const EnvironmentLighting&) = delete;

    /// Hangs a new instance on the node, which keeps it until it leaves the document.
    void AddInstance(Model::Base::EnvironmentImage& node);
    void RemoveInstance(const EnvironmentLightInstance& instance);

    /// Once in a frame, before anything is drawn. A new picture takes a moment.
    void Update(CommandBuffer& buffer);
    /// Those that the view would show. More than one is too many.
    uint32_t CountReady(const ViewState& view) const;

    // Both need the view of the encoder; lighting also depth and G-buffer as the first four textures. They
    // draw nothing without a panorama, and surfaces replace the background.

    void DrawBackground(RenderCommandEncoder& encoder, const ViewState& view) const;
    void DrawLighting(RenderCommandEncoder& encoder, const ViewState& view) const;

    /// Adds the light on what is white and the same from every side to all of the target. Nothing without a
    /// panorama.
    void DrawMeanLight(RenderCommandEncoder& encoder, const ViewState& view) const;

    /// For programs with Panorama.glsl. False without a panorama.
    bool SetUpMirroring(RenderCommandEncoder& encoder, const ViewState& view) const;

private:
    const EnvironmentLightInstance* Find(const ViewState& view) const;
    void UpdateImage(CommandBuffer& buffer, EnvironmentLightInstance& instance);
    Ref<TextureHandle> MakeCube(const char* name, uint32_t side, uint32_t levels) const;
    /// Faces of one level. `roughness` is for programs that ask for it.
    void DrawFaces(CommandBuffer& buffer, const Ref<TextureHandle>& cube, uint32_t level, const char* program,
                   const Ref<TextureHandle>& source, float roughness = 0) const;
    void MakeTable(CommandBuffer& buffer);
    Ref<ProgramHandle> GetProgram(ProgramKind kind, const char* name) const;

    RenderResources& resources_;
    std::vector<std::unique_ptr<EnvironmentLightInstance>> instances_;
    Ref<TextureHandle> table_; ///< how much of it glossy surfaces mirror
};

} // namespace UI::Gx
