#pragma once

#include "UI/Gx/Device/Handles.h"
#include "UI/Gx/Lighting/GatePictures.h"
#include "UI/Gx/Lighting/LightBeamInstance.h"
#include "UI/Gx/Lighting/LightSphereInstance.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace UI::Gx {

class Renderer;

/// What lights have in common that are drawn at once: the same programs, and textures of the same size.
struct LightSourceCategory {
    using SourceKind = Model::Base::LightBeam::Kind;

    explicit LightSourceCategory(const LightBeamInstance& light);
    explicit LightSourceCategory(const LightSphereInstance& light);

    friend bool operator==(const LightSourceCategory&, const LightSourceCategory&) = default;
    bool HasPictures() const { return kind != LightListKind::Omni && lightKind == LightKind::Picture; }

    LightListKind kind;
    uint32_t pictureSize = 0;
    uint32_t shadowMapSize = 128;
    LightKind lightKind = LightKind::Picture;
    SourceKind sourceKind = SourceKind::Light;
    uint32_t cellLimit; ///< Of each light: 0, 1, 7, 19, 63 or 512. Others stay dark.
    bool hasBarnDoors = false;
    bool spins = false;
    bool hasTubes = false; ///< Of lights to all sides: they belong to lamps, and have cells.
};

/// As many lights of one category as one draw can handle. Each has a slot, in the light list and in the
/// texture arrays. Only pictures have places of their own.
class LightSourceGroup {
public:
    LightSourceGroup(const LightSourceCategory& members, uint32_t mostLights)
        : category(members), capacity(mostLights), pictures(members.pictureSize) {}

    // The lights stay where they are. Who leaves makes room.

    void Add(LightBeamInstance& light);
    void Add(LightSphereInstance& light);
    void Remove(LightBeamInstance& light);
    void Remove(LightSphereInstance& light);

    /// Makes room on the device for lights that have no slot. When there is too little, all lights get new
    /// textures, and have to draw them. So do they for shadow maps of another format.
    void Allocate(Renderer& renderer, TextureFormat shadowMapFormat);

    /// Lamps that shine get a picture, and dark ones give theirs back. Before the records are written.
    void AssignPictures(Renderer& renderer);

    uint32_t GetCount() const { return static_cast<uint32_t>(beams.size() + spheres.size()); }
    bool IsAnyActive() const { return CountActive() > 0; }
    /// Those that throw light.
    uint32_t CountActive() const;

    const LightSourceCategory category;
    const uint32_t capacity;
    std::vector<LightBeamInstance*> beams;
    std::vector<LightSphereInstance*> spheres;

    bool isNew = true;                        ///< Nothing was drawn for it yet.
    std::array<uint32_t, 2> emissiveFrames{}; ///< Drawn so far, in mirrors and in the view itself.

    // On the device. None before the first frame.

    Ref<LightListHandle> lightList;
    Ref<TextureHandle> profiles;   ///< How each beam falls off: the roots of the levels.
    Ref<TextureHandle> shadowMaps; ///< One for each beam, or a cube for each other light.
    GatePictures pictures;         ///< Empty for lights of other kinds.

private:
    template <typename Function>
    void ForEachLight(Function function);
    template <typename Light>
    void RemoveFrom(std::vector<Light*>& lights, Light& light);
    void Create(Renderer& renderer, uint32_t size, TextureFormat shadowMapFormat);
    template <typename Light>
    void Place(Light& light);
    void ReleasePicture(LightBeamInstance& light);

    std::vector<uint32_t> freeSlots_; ///< The next one last.
};

} // namespace UI::Gx
