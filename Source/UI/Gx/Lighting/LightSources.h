#pragma once

#include "Model/Base/Document/DocumentNodeExtension.h"
#include "UI/Gx/Lighting/LightSourceGroup.h"

#include <memory>
#include <span>
#include <vector>

namespace Model::Base {
class FilterSet;
class LightingFixture;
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
    void OnNodeChanged(Model::Base::DocumentNode&, uint32_t, bool) override {}
    void OnChildChanged(Model::Base::DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(Model::Base::DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    Model::Base::Fixture& fixture;
    std::vector<std::unique_ptr<LightBeamInstance>> beams;
    std::vector<std::unique_ptr<LightSphereInstance>> spheres;

private:
    LightSources& owner_;
};

/// Every light of a project, sorted into groups that are drawn at once. Once a frame it takes over what the
/// lamps do, and brings records and textures on the device up to date; what didn't change costs next to
/// nothing.
class LightSources {
public:
    LightSources(RenderResources& resources, TextureCache& textures, const BodyRenderer& bodies);
    /// Fixtures that are still there lose all of their extensions.
    ~LightSources();
    LightSources(const LightSources&) = delete;
    LightSources& operator=(const LightSources&) = delete;

    /// Hangs a new instance on the fixture, which keeps it until it leaves the document.
    void AddLightingFixture(Model::Base::LightingFixture& fixture);
    void RemoveInstance(const LightSourceInstance& instance);

    /// Before anything is drawn with light. `groupCapacity` is how many beams may share a group, 128 at most.
    void Update(uint32_t groupCapacity);
    /// With a set, only lamps that it shows are lit.
    void SetLayerSet(const Model::Base::FilterSet* set);

    std::span<const std::unique_ptr<LightSourceCategory>> GetCategories() const { return categories_; }
    std::span<const std::unique_ptr<LightSourceInstance>> GetInstances() const { return instances_; }

private:
    RenderResources& resources_;
    TextureCache& textures_;
    const BodyRenderer& bodies_;
    std::vector<std::unique_ptr<LightSourceInstance>> instances_;
    std::vector<std::unique_ptr<LightSourceCategory>> categories_;
    const Model::Base::FilterSet* layerSet_ = nullptr;
};

} // namespace UI::Gx
