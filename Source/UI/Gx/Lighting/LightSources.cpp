/*
 * Sorts the lights of lamps and glowing shapes into groups of one category each, and once a frame
 * brings their records, shadow maps and beam textures on the device up to date. Adding a lamp only
 * makes its instances. `Update` then copies their state, sorts every light into a group with room,
 * lets the groups allocate, works out what has changed, and writes and draws last. Sorting comes
 * before writing because a light's slot counts only within its group. Shadow casters and beam
 * textures go into two separate command buffers, each begun only when something has to be drawn.
 */
#include "UI/Gx/Lighting/LightSources.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Scene/BodyRenderer.h"

#include <algorithm>

namespace UI::Gx {

using Model::Base::LightBeam;
using Model::Base::LightingFixtureLightSource;

void LightSourceInstance::OnNodeReleased(Model::Base::DocumentNode&) {
    // The owner's list holds the only owning pointer, so this call deletes the instance. Nothing
    // may touch a member after it.
    owner_.RemoveInstance(*this);
}

void LightSourceInstance::OnNodeChanged(Model::Base::DocumentNode&, uint32_t propertyId, bool) {
    // Neither change adds or removes a light, so groups stay as they are and only the number moves
    // on.
    if (propertyId == Model::Base::Object::CarrierChanged ||
        propertyId == Model::Base::Object::DrawingChanged)
        ++owner_.arrangement_;
}

LightSources::LightSources(RenderResources& resources, TextureCache& textures, BodyRenderer& bodies)
    : resources_(resources), bodies_(bodies), shadowMaps_(resources, bodies),
      beamTextures_(resources, textures) {
    // Set while there are no lamps yet, so no light has to be marked as `SetShadowTechnique` does.
    shadowMaps_.SetTechnique(ShadowTechnique::Moments32, 1);
}

LightSources::~LightSources() {
    // The loop relies on the release coming back through `OnNodeReleased`, which takes the
    // instance off the list. No iterator would survive that, so the last one is fetched anew each
    // time.
    while (!instances_.empty())
        instances_.back()->fixture.ReleaseExtensions();
}

// Lamps

void LightSources::AddLightingFixture(Model::Base::LightingFixture& fixture,
                                      std::span<const std::unique_ptr<LightBeam>> beams) {
    auto instance = std::make_unique<LightSourceInstance>(*this, fixture);
    for (const std::unique_ptr<LightBeam>& beam : beams) {
        const LightBeam::Definition& definition = beam->GetDefinition();
        // A beam without openings gets no light. If all beams are like that, the lamp still gets
        // an instance, just an empty one.
        if (definition.apertures.IsEmpty())
            continue;
        // Tubes go the way of spheres: six shadow layers each, and neither profile nor picture.
        if (Model::Base::ApertureType::Get(definition.apertureType).shape == LightBeam::OpeningShape::Tube)
            instance->spheres.push_back(std::make_unique<LightSphereInstance>(fixture, *beam));
        else
            instance->beams.push_back(std::make_unique<LightBeamInstance>(fixture, *beam));
    }
    ++arrangement_;
    // The fixture gets a plain pointer, while the list below keeps ownership. Moving the
    // `unique_ptr` leaves the object where it is, so the pointer stays good.
    fixture.AddExtension(instance.get());
    instances_.push_back(std::move(instance));
}

void LightSources::AddLightingShape(Model::Base::LightingShape& shape) {
    auto instance = std::make_unique<LightSourceInstance>(*this, shape);
    instance->spheres.push_back(std::make_unique<LightSphereInstance>(shape, shape.GetLightSphere()));
    ++arrangement_;
    shape.AddExtension(instance.get());
    instances_.push_back(std::move(instance));
}

void LightSources::RemoveInstance(const LightSourceInstance& instance) {
    ++arrangement_;
    // The lights leave before they are deleted, so that their groups don't count them any longer
    // and empty groups go with them.
    for (const std::unique_ptr<LightBeamInstance>& light : instance.beams)
        Leave(*light);
    for (const std::unique_ptr<LightSphereInstance>& light : instance.spheres)
        Leave(*light);
    // This deletes `instance`, so the reference is dead from here on.
    std::erase_if(instances_, [&](const auto& other) { return other.get() == &instance; });
}

// Groups

template <typename Light>
void LightSources::Leave(Light& light) {
    // Kept in a local, as it is still needed after `Remove`. A light that was never sorted has no
    // group and nothing to leave.
    LightSourceGroup* const group = light.group;
    if (!group)
        return;
    group->Remove(light);
    if (group->GetCount() == 0)
        std::erase_if(groups_, [group](const auto& other) { return other.get() == group; });
}

template <typename Light>
void LightSources::Sort(Light& light) {
    // A light stays where it is while its category is the same, even if its group could be merged
    // with another.
    const LightSourceCategory category(light);
    if (light.group && light.group->category == category)
        return;
    Leave(light);
    const auto hasRoom = [&](const std::unique_ptr<LightSourceGroup>& group) {
        return group->category == category && group->GetCount() < group->capacity;
    };
    // The search has to follow `Leave`, which may erase a group and shift the others in the
    // vector.
    auto found = std::ranges::find_if(groups_, hasRoom);
    // With a group capacity of 128, lights to all sides share a group by 128 / 6 = 21, which makes
    // 126 layers. The floor of 1 keeps a capacity below 6 from giving groups without any room.
    if (found == groups_.end()) {
        // The shadow map of a light to all sides has six layers.
        const uint32_t capacity =
            category.kind == LightListKind::Omni ? std::max(groupCapacity_ / 6, 1u) : groupCapacity_;
        groups_.push_back(std::make_unique<LightSourceGroup>(category, capacity));
        // The push may have moved the vector's storage, so the iterator is taken anew.
        found = std::prev(groups_.end());
    }
    (*found)->Add(light);
}

bool LightSources::HasLasers() const {
    // Groups vanish with their last light, so asking them is enough. A laser added since the last
    // `Update` isn't sorted yet and doesn't count.
    return std::ranges::any_of(groups_, [](const std::unique_ptr<LightSourceGroup>& group) {
        return group->category.sourceKind == LightSourceCategory::SourceKind::Laser;
    });
}

// Frames

bool LightSources::SetShadowTechnique(ShadowTechnique technique, uint32_t samples) {
    if (!shadowMaps_.SetTechnique(technique, samples))
        return false;
    // Only marks the lights. A dark one keeps its mark until it throws light again, and its map is
    // drawn then.
    for (const std::unique_ptr<LightSourceInstance>& instance : instances_) {
        for (const std::unique_ptr<LightBeamInstance>& light : instance->beams)
            light->needsShadowMap = true;
        for (const std::unique_ptr<LightSphereInstance>& light : instance->spheres)
            light->needsShadowMap = true;
    }
    return true;
}

void LightSources::Update(uint32_t groupCapacity, bool haveShadowsChanged, bool leavesShadowMaps) {
    // The functions may run on several threads at once, so they write only to the lights of their
    // own instance. Whatever changes groups stays in the plain loops below.
    const auto forEachInstance = [this](const auto& function) {
        constexpr size_t Few = 64; // Other threads would take longer to wake up.
        Core::Concurrency::ParallelFor(
            static_cast<uint32_t>(instances_.size()), [&](uint32_t index) { function(*instances_[index]); },
            instances_.size() < Few ? 1 : 0);
    };
    forEachInstance([](LightSourceInstance& instance) {
        for (const std::unique_ptr<LightBeamInstance>& light : instance.beams)
            light->TakeState();
        for (const std::unique_ptr<LightSphereInstance>& light : instance.spheres)
            light->TakeState();
    });

    // A group's capacity is fixed when it is made. So after a change all lights leave, which
    // deletes every group, and the sorting below builds new ones.
    if (std::exchange(groupCapacity_, groupCapacity) != groupCapacity) {
        for (const std::unique_ptr<LightSourceInstance>& instance : instances_) {
            for (const std::unique_ptr<LightBeamInstance>& light : instance->beams)
                Leave(*light);
            for (const std::unique_ptr<LightSphereInstance>& light : instance->spheres)
                Leave(*light);
        }
    }
    for (const std::unique_ptr<LightSourceInstance>& instance : instances_) {
        for (const std::unique_ptr<LightBeamInstance>& light : instance->beams)
            Sort(*light);
        for (const std::unique_ptr<LightSphereInstance>& light : instance->spheres)
            Sort(*light);
    }
    // The lights have their places by now. The format is passed each frame, so that another shadow
    // technique reaches groups that exist already.
    for (const std::unique_ptr<LightSourceGroup>& group : groups_)
        group->Allocate(resources_.GetRenderer(), shadowMaps_.GetFormat());

    // Has to come after sorting and before `UpdateOnDevice`: finding shadow casters asks whether
    // the group is new, and that mark is cleared on the device side.
    forEachInstance([&](LightSourceInstance& instance) {
        // A lamp that the layer set leaves out is merely hidden. It keeps its place in its group,
        // so another set costs no sorting.
        const bool isHidden =
            instance.fixture.IsHidden() || (layerSet_ && !instance.fixture.IsInFilterSet(*layerSet_));
        for (const std::unique_ptr<LightBeamInstance>& light : instance.beams)
            light->Update(bodies_, isHidden, haveShadowsChanged);
        for (const std::unique_ptr<LightSphereInstance>& light : instance.spheres)
            light->Update(bodies_, isHidden, haveShadowsChanged);
    });
    // Before `UpdateOnDevice`, which draws an aperture only for a light that has a picture.
    for (const std::unique_ptr<LightSourceGroup>& group : groups_)
        group->AssignPictures(resources_.GetRenderer());
    UpdateOnDevice();
    if (!leavesShadowMaps)
        DrawShadowMaps();
}

/// Textures are drawn in as few command buffers as is sensible: none while nothing changes.
void LightSources::UpdateOnDevice() {
    constexpr uint32_t MostInBuffer = 256;
    CommandBuffer* buffer = nullptr;
    uint32_t count = 0;
    const auto getBuffer = [&]() -> CommandBuffer& {
        if (!buffer)
            buffer = &resources_.GetRenderer().AcquireCommandBuffer();
        return *buffer;
    };
    const auto limit = [&] {
        // Counting starts with the light that opens a buffer. From then on each light counts,
        // drawn or not, and the 257th has the work so far committed.
        if ((!buffer && !casters_) || ++count <= MostInBuffer)
            return;
        if (buffer)
            std::exchange(buffer, nullptr)->Commit();
        // Happens even if `Update` was told to leave the shadow maps. Only those drawn after this
        // point are then left to the caller.
        DrawShadowMaps();
        count = 0;
    };
    for (const std::unique_ptr<LightSourceInstance>& instance : instances_) {
        for (const std::unique_ptr<LightBeamInstance>& light : instance->beams) {
            UpdateOnDevice(*light, getBuffer);
            limit();
        }
        for (const std::unique_ptr<LightSphereInstance>& light : instance->spheres) {
            UpdateOnDevice(*light);
            limit();
        }
    }
    if (buffer)
        buffer->Commit();
}

CommandBuffer& LightSources::GetCasters() {
    // The pointer is also the sign that shadow maps are waiting, so it stays null until a light
    // really needs one.
    if (!casters_)
        casters_ = &resources_.GetRenderer().AcquireCommandBuffer();
    return *casters_;
}

void LightSources::DrawShadowCasters() {
    if (casters_)
        std::exchange(casters_, nullptr)->Commit();
}

void LightSources::DrawShadowMaps() {
    if (!casters_)
        return;
    // The casters are committed first, because finishing works on what they have drawn.
    DrawShadowCasters();
    CommandBuffer& buffer = resources_.GetRenderer().AcquireCommandBuffer();
    FinishShadowMaps(buffer);
    buffer.Commit();
}

template <typename GetBuffer>
void LightSources::UpdateOnDevice(LightBeamInstance& light, const GetBuffer& getBuffer) {
    LightSourceGroup& group = *light.group;
    // The first draw with a program takes longer than a frame. So one lamp of each new group gets its
    // textures at once, dark as it may be.
    const bool isFirst = std::exchange(group.isNew, false);
    // Written for dark lamps, too, or the old record would keep shining.
    if (std::exchange(light.needsRecord, false))
        group.lightList->SetLightTransforms(light.slot, light.GetLight());
    if (std::exchange(light.needsCells, false))
        group.lightList->SetLightData(light.slot, light.cells);
    // A dark lamp keeps `needsShadowMap` until it emits, so maps aren't drawn for light that
    // nobody sees.
    if (group.shadowMaps && (isFirst || (light.needsShadowMap && light.IsEmitting()))) {
        const LightBeam::Definition& definition = light.beam.GetDefinition();
        const bool isLaser = definition.kind == LightBeam::Kind::Laser;
        // The range counts from the near plane: an apex offset of 0.5 and a range of 20 give
        // planes at 0.5 and 20.5.
        const RenderCommandEncoder::View view{.view = light.optics.view,
                                              .projection = light.optics.shadowProjection,
                                              .near = light.optics.apexOffset,
                                              .far = light.optics.apexOffset + light.optics.range};
        const uint32_t blurRadius =
            isLaser ? 0
                    : ShadowMapRenderer::GetBlurRadius(
                          light.shadowMapSize, light.GetCurrentAngle(), definition.apertureType,
                          LightBeamInstance::ComputeDiffusion(light.GetState().parameters));
        shadowMaps_.RenderShadowMap2D(GetCasters(), light.shadowCasters, view, blurRadius, group.shadowMaps,
                                      light.slot);
        light.needsShadowMap = false;
        ++statistics_.shadowMaps;
    }
    // A dark lamp stops here with `needsProfile` still set, and gets its profile when it comes on.
    if (!isFirst && !light.HasVisibleOutput())
        return;
    if ((std::exchange(light.needsProfile, false) || isFirst) && group.profiles) {
        beamTextures_.RenderIntensityProfile(getBuffer(), light, group.profiles);
        ++statistics_.profiles;
    }
    // Drawing the aperture takes the profiles as input, so it has to follow them.
    if (light.picture != LightBeamInstance::NoPicture && group.pictures.BeginDrawing(light.picture)) {
        beamTextures_.RenderAperture(getBuffer(), light, group.pictures.GetTexture(), group.profiles);
        ++statistics_.pictures;
    }
}

void LightSources::UpdateOnDevice(LightSphereInstance& light) {
    LightSourceGroup& group = *light.group;
    if (std::exchange(light.needsRecord, false))
        group.lightList->SetOmniLight(light.slot, light.GetLight());
    // A glowing sphere has no beam and no cells. Its flag is cleared all the same.
    if (std::exchange(light.needsCells, false) && light.beam)
        group.lightList->SetLightData(light.slot, light.cells);
    // The exchange stands first so that it always runs. Otherwise a second light could take the
    // group for new.
    if (std::exchange(group.isNew, false) || (light.needsShadowMap && light.IsEmitting())) {
        shadowMaps_.RenderShadowCube(GetCasters(), light.shadowCasters, light.bounds, group.shadowMaps,
                                     light.slot);
        light.needsShadowMap = false;
        ++statistics_.shadowMaps;
    }
}

uint32_t LightSources::ComputeLoad() const {
    uint32_t load = 0;
    // The weight follows from the number of the kind: 0 weighs 1 and 1 weighs 3, so ten lights of
    // kind 1 add 30. Groups without an active light add nothing.
    for (const std::unique_ptr<LightSourceGroup>& group : groups_)
        if (group->IsAnyActive())
            load +=
                group->lightList->CountCulledLights() * (2 * static_cast<uint32_t>(group->category.kind) + 1);
    return load;
}

} // namespace UI::Gx
