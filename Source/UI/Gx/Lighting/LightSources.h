#pragma once

#include "Model/Base/Document/DocumentNodeExtension.h"
#include "UI/Gx/Lighting/LightBeamTextureRenderer.h"
#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/Lighting/ShadowMapRenderer.h"

#include <memory>
#include <span>
#include <vector>

namespace Model::Base {
class FilterSet;
class LightingFixture;
class LightingShape;
} // namespace Model::Base

namespace UI::Gx {

class BodyRenderer;
class LightSources;
class RenderResources;
class TextureCache;

/// All lights of one fixture. It hangs on the fixture.
class LightSourceInstance final : public Model::Base::DocumentNodeExtension {
public:
    LightSourceInstance(LightSources& owner, Model::Base::Fixture& node)
        : DocumentNodeExtension(Kind::LightSources), fixture(node), owner_(owner) {}

    void OnNodeReleased(Model::Base::DocumentNode& node) override;
    void OnNodeChanged(Model::Base::DocumentNode&, uint32_t propertyId, bool) override;
    void OnChildChanged(Model::Base::DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(Model::Base::DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    Model::Base::Fixture& fixture;
    std::vector<std::unique_ptr<LightBeamInstance>> beams;
    std::vector<std::unique_ptr<LightSphereInstance>> spheres;

private:
    LightSources& owner_;
};

/// Every light of a project, sorted into groups that are drawn at once. Once a frame it takes over what the
/// lamps do, and brings records and textures on the device up to date. What didn't change costs next to
/// nothing.
class LightSources {
public:
    using Groups = std::vector<std::unique_ptr<LightSourceGroup>>;

    LightSources(RenderResources& resources, TextureCache& textures, BodyRenderer& bodies);
    /// Fixtures that are still there lose all of their extensions.
    ~LightSources();
    LightSources(const LightSources&) = delete;
    LightSources& operator=(const LightSources&) = delete;

    /// Hangs a new instance on the fixture, which keeps it until it leaves the document. The beams must stay
    /// as long.
    void AddLightingFixture(Model::Base::LightingFixture& fixture,
                            std::span<const std::unique_ptr<Model::Base::LightBeam>> beams);
    void AddLightingShape(Model::Base::LightingShape& shape);
    void RemoveInstance(const LightSourceInstance& instance);

    /// Before anything is drawn with light. `groupCapacity` is how many beams may share a group, 128 at most.
    /// `haveShadowsChanged` tells that bodies have moved since the last frame. Shadow maps may be left for
    /// later, and then both functions below have to follow before anything is lit.
    void Update(uint32_t groupCapacity, bool haveShadowsChanged, bool leavesShadowMaps = false);
    /// What stands in the light.
    void DrawShadowCasters();
    void FinishShadowMaps(CommandBuffer& buffer) { shadowMaps_.FinishShadowMaps(buffer); }
    /// With a set, only lamps that it shows are lit.
    void SetLayerSet(const Model::Base::FilterSet* set) { layerSet_ = set; }

    const Groups& GetGroups() const { return groups_; }
    bool HasLasers() const; ///< Dark ones, too.
    std::span<const std::unique_ptr<LightSourceInstance>> GetInstances() const { return instances_; }
    /// Another number whenever lamps have come or gone, or have been hung elsewhere.
    uint32_t GetArrangement() const { return arrangement_; }
    /// Another choice than the last one is true, and lets every lamp draw its shadows anew in the next
    /// `Update`.
    bool SetShadowTechnique(ShadowTechnique technique, uint32_t samples);
    const ShadowMapRenderer& GetShadowMaps() const { return shadowMaps_; }
    /// How much work the last view had with them; only good for comparisons.
    uint32_t ComputeLoad() const;

    /// Since the start, for those who watch what a frame costs.
    struct Statistics {
        uint32_t shadowMaps = 0;
        uint32_t profiles = 0;
        uint32_t pictures = 0;
    };
    const Statistics& GetStatistics() const { return statistics_; }

private:
    friend class LightSourceInstance;

    template <typename Light>
    void Sort(Light& light);
    template <typename Light>
    void Leave(Light& light);
    void UpdateOnDevice();
    CommandBuffer& GetCasters();
    void DrawShadowMaps();
    /// The function gives the command buffer for textures.
    template <typename GetBuffer>
    void UpdateOnDevice(LightBeamInstance& light, const GetBuffer& getBuffer);
    void UpdateOnDevice(LightSphereInstance& light);

    RenderResources& resources_;
    const BodyRenderer& bodies_;
    ShadowMapRenderer shadowMaps_;
    CommandBuffer* casters_ = nullptr; ///< what `DrawShadowCasters` has to draw
    LightBeamTextureRenderer beamTextures_;
    std::vector<std::unique_ptr<LightSourceInstance>> instances_;
    uint32_t arrangement_ = 0;
    Groups groups_;
    uint32_t groupCapacity_ = 128;
    const Model::Base::FilterSet* layerSet_ = nullptr;
    Statistics statistics_;
};

} // namespace UI::Gx
