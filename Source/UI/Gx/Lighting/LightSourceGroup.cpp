/*
 * Keeps lights of one category together and gives each a slot that counts in the light list and in
 * the texture arrays alike. Adding a light only registers it; Allocate then hands out slots, and
 * rebuilds everything on the device when they run short. AssignPictures comes after that, as it
 * needs the light list, and moves picture places from dark lamps to lit ones. Removing a light
 * returns its slot and its picture for others to use.
 */
#include "UI/Gx/Lighting/LightSourceGroup.h"

#include "Core/Types/Composite/Angles.h"
#include "UI/Gx/Device/Renderer.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::StoredDegree;
using Model::Base::LightBeam;
using OpeningShape = LightBeam::OpeningShape;

namespace {

constexpr uint32_t ProfileSize = 128;
constexpr uint32_t ProfileLevels = 3;
// Must rise, because the search for a limit is binary.
constexpr uint32_t CellLimits[] = {0, 1, 7, 19, 63, 512};

// Rounds the number of openings up to the next limit: 8 openings give 19. More than 512 are cut to
// 512, and a light without a beam gets 0.
uint32_t GetCellLimit(const LightBeam* beam) {
    const uint32_t count = beam ? beam->GetDefinition().apertures.GetCount() : 0;
    const auto limit = std::ranges::lower_bound(CellLimits, count);
    return limit != std::end(CellLimits) ? *limit : CellLimits[5];
}

OpeningShape GetShape(const LightBeam& beam) {
    return Model::Base::ApertureType::Get(beam.GetDefinition().apertureType).shape;
}

/// Where its openings are, on a face from 0 to 1.
std::vector<LightCell> GetCells(const LightBeam& beam, uint32_t limit) {
    // Keeps the divisions below from a beam with no extent.
    const float extent = std::max(beam.GetExtent(), 0.01f);
    const OpeningShape shape = GetShape(beam);
    std::vector<LightCell> cells;
    for (const LightBeam::Aperture& aperture : beam.GetDefinition().apertures) {
        if (cells.size() == limit)
            break;
        // A ring sector has its inner size in dimensionA and its outer one in dimensionB, so the
        // outer one sets the cell. Round openings are as high as wide, and tubes take the full
        // height of the face.
        const bool isRing = shape == OpeningShape::RingSector;
        const float width = isRing ? aperture.dimensionB : aperture.dimensionA;
        const float height = shape == OpeningShape::Round ? width : aperture.dimensionB;
        // Centres count from the middle of the face. With an extent of 0.2, a centre at 0.05 lands
        // on 0.05 / 0.2 + 0.5 = 0.75, and a width of 0.02 becomes 0.1.
        cells.push_back({.centre = {aperture.centre.x / extent + 0.5f, aperture.centre.y / extent + 0.5f},
                         .size = {width / extent, shape == OpeningShape::Tube ? 1 : height / extent}});
    }
    return cells;
}

// Runs through the openings in the same order and to the same limit as GetCells, so that ring and
// cell of one index belong together. Other shapes get no rings.
std::vector<LightCellRing> GetRings(const LightBeam& beam, uint32_t limit) {
    std::vector<LightCellRing> rings;
    if (GetShape(beam) != OpeningShape::RingSector)
        return rings;
    for (const LightBeam::Aperture& aperture : beam.GetDefinition().apertures) {
        if (rings.size() == limit)
            break;
        // The hole is a share of the outer size, and 0 where that size is 0. The sweep is the way
        // from start to end: angles of 30 and 120 give 90.
        rings.push_back({.hole = aperture.dimensionB > 0 ? aperture.dimensionA / aperture.dimensionB : 0,
                         .start = aperture.dimensionC * StoredDegree,
                         .sweep = (aperture.dimensionD - aperture.dimensionC) * StoredDegree});
    }
    return rings;
}

} // namespace

LightSourceCategory::LightSourceCategory(const LightBeamInstance& light)
    : kind(light.beam.GetDefinition().kind == SourceKind::Glow ? LightListKind::Glows : LightListKind::Beams),
      pictureSize(light.pictureSize), shadowMapSize(light.shadowMapSize), lightKind(light.lightKind),
      sourceKind(light.beam.GetDefinition().kind), cellLimit(GetCellLimit(&light.beam)),
      hasBarnDoors(light.GetState().clipsAtBarnDoors), spins(light.beam.GetDefinition().axisIndex != -1) {}

// What is not set here keeps its default, so these lights differ only in their cell limit and in
// whether they have a beam.
LightSourceCategory::LightSourceCategory(const LightSphereInstance& light)
    : kind(LightListKind::Omni), cellLimit(GetCellLimit(light.beam)), hasTubes(light.beam != nullptr) {}

// Members

void LightSourceGroup::Add(LightBeamInstance& light) {
    beams.push_back(&light);
    light.group = this;
}

void LightSourceGroup::Add(LightSphereInstance& light) {
    spheres.push_back(&light);
    light.group = this;
}

// Taking the slot out of the light while returning it leaves no two owners of one slot. A light
// that never had one returns nothing.
template <typename Light>
void LightSourceGroup::RemoveFrom(std::vector<Light*>& lights, Light& light) {
    std::erase(lights, &light);
    light.group = nullptr;
    if (light.slot != Light::NoSlot)
        freeSlots_.push_back(std::exchange(light.slot, Light::NoSlot));
}

void LightSourceGroup::Remove(LightBeamInstance& light) {
    // The entry is emptied while the light still knows its slot, since RemoveFrom clears it. A
    // slot implies a light list, because only Allocate gives slots out.
    if (light.slot != LightBeamInstance::NoSlot)
        lightList->SetLightTransforms(light.slot, {});
    ReleasePicture(light);
    RemoveFrom(beams, light);
}

void LightSourceGroup::Remove(LightSphereInstance& light) {
    if (light.slot != LightSphereInstance::NoSlot)
        lightList->SetOmniLight(light.slot, {});
    RemoveFrom(spheres, light);
}

// Glows count as none, whether they emit or not.
uint32_t LightSourceGroup::CountActive() const {
    const auto isActive = [](const auto* light) { return light->IsEmitting(); };
    return category.kind == LightListKind::Glows
               ? 0
               : static_cast<uint32_t>(std::ranges::count_if(beams, isActive) +
                                       std::ranges::count_if(spheres, isActive));
}

// On the device

template <typename Function>
void LightSourceGroup::ForEachLight(Function function) {
    for (LightBeamInstance* const light : beams)
        function(*light);
    for (LightSphereInstance* const light : spheres)
        function(*light);
}

// Lights with a slot keep it as long as the free ones suffice and the format stays. The group may
// hold at most `capacity` lights, since Place takes a slot without asking whether one is left.
void LightSourceGroup::Allocate(Renderer& renderer, TextureFormat shadowMapFormat) {
    uint32_t newLights = 0;
    ForEachLight([&](const auto& light) { newLights += light.slot == light.NoSlot; });
    const bool isShadowMapOfOtherFormat = shadowMaps && shadowMaps->GetDescriptor().format != shadowMapFormat;
    if (newLights > freeSlots_.size() || isShadowMapOfOtherFormat) {
        // Lights that come one after another in the middle of a show shouldn't all take new textures.
        const uint32_t reserve = lightList ? GetCount() / 4 : 0;
        // The old slots point into arrays that are about to be replaced, so all lights must be
        // placed anew.
        ForEachLight([](auto& light) { light.slot = light.NoSlot; });
        Create(renderer, std::min(GetCount() + reserve, capacity), shadowMapFormat);
    }
    ForEachLight([this](auto& light) {
        if (light.slot == light.NoSlot)
            Place(light);
    });
}

void LightSourceGroup::Create(Renderer& renderer, uint32_t size, TextureFormat shadowMapFormat) {
    freeSlots_.clear();
    // Filled backwards because slots are taken from the end: for a size of 3 the list is 2, 1, 0,
    // and slot 0 goes first.
    for (uint32_t slot = size; slot > 0; --slot)
        freeSlots_.push_back(slot - 1);

    const bool isOmni = category.kind == LightListKind::Omni;
    const auto createArray = [&](const TextureDescriptor& part) {
        TextureDescriptor descriptor = part;
        descriptor.flags |= TextureFlags::ShaderReadable | TextureFlags::Target;
        descriptor.height = descriptor.width;
        descriptor.arraySize = size;
        return renderer.CreateTexture(descriptor, {});
    };
    // Lasers, glows and lights to all sides have no profiles; the reference then stays empty and
    // goes to the light list as such.
    if (category.kind == LightListKind::Beams &&
        category.sourceKind != LightSourceCategory::SourceKind::Laser)
        profiles = createArray({.kind = TextureKind::FlatArray,
                                .flags = TextureFlags::GeneratedMipmaps,
                                .format = TextureFormat::R8,
                                .width = ProfileSize,
                                .levels = ProfileLevels,
                                .name = "Beam Intensity Array"});
    if (category.kind != LightListKind::Glows)
        shadowMaps = createArray({.kind = isOmni ? TextureKind::CubeArray : TextureKind::FlatArray,
                                  .format = shadowMapFormat,
                                  .width = category.shadowMapSize,
                                  .name = isOmni ? "Shadow Map Cube Array" : "Shadow Map 2D Array"});
    // Comes last, as it takes the arrays made above.
    lightList = renderer.CreateLightList({.kind = category.kind,
                                          .capacity = size,
                                          .cellLimit = category.cellLimit,
                                          .profiles = profiles,
                                          .shadowMaps = shadowMaps});
}

// Marks the light even if it had no picture, so that it asks for one once it shines again.
void LightSourceGroup::ReleasePicture(LightBeamInstance& light) {
    if (light.picture != LightBeamInstance::NoPicture)
        pictures.GiveBack(std::exchange(light.picture, LightBeamInstance::NoPicture), true);
    light.needsPicture = true;
}

void LightSourceGroup::AssignPictures(Renderer& renderer) {
    if (!category.HasPictures())
        return;
    // The first lamp draws one at once, dark as it may be.
    const auto needsPicture = [this](const LightBeamInstance& light) {
        return light.needsPicture && (light.HasVisibleOutput() || (isNew && &light == beams.front()));
    };
    // First all places become free that nobody needs any more.
    for (LightBeamInstance* const light : beams) {
        if (light->color == LightBeamInstance::Color())
            ReleasePicture(*light);
        else if (needsPicture(*light) && light->picture != LightBeamInstance::NoPicture)
            pictures.GiveBack(light->picture, false);
    }
    for (LightBeamInstance* const light : beams) {
        if (!needsPicture(*light))
            continue;
        const uint32_t picture = pictures.Take(renderer, *light, lightList->descriptor.capacity);
        light->needsPicture = false;
        // The record is only due for writing when the number differs; a request raised earlier
        // stays.
        light->needsRecord |= std::exchange(light->picture, picture) != picture;
    }
    lightList->SetPictures(pictures.GetTexture());
}

// Expects a free slot. The slot may have belonged to another light, so this one is invalidated and
// its cells are written over the old entry. Lights without a beam, or in a category with no cells,
// have none to write.
template <typename Light>
void LightSourceGroup::Place(Light& light) {
    light.slot = freeSlots_.back();
    freeSlots_.pop_back();
    light.Invalidate();
    if (const LightBeam* const beam = light.GetBeam(); beam && category.cellLimit > 0)
        lightList->SetLightListEntry(light.slot, GetCells(*beam, category.cellLimit),
                                     GetRings(*beam, category.cellLimit));
}

} // namespace UI::Gx
