#pragma once

#include "UI/Gx/Device/Handles.h"
#include "UI/Gx/Lighting/LightBeamInstance.h"
#include "UI/Gx/Lighting/LightSphereInstance.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace UI::Gx {

class LightListHandle;
class LightSourceGroup;

/// Lights that can share programs and texture arrays.
struct LightSourceCategory {
    enum class Kind : uint32_t {
        Glows = 0, ///< Beams that are seen and light nothing.
        Beams = 1,
        Spheres = 2,
    };
    struct Key {
        Kind kind = Kind::Beams;
        uint32_t pictureSize = 0;
        uint32_t shadowMapSize = 128;
        LightKind lightKind = LightKind::Picture;
        LightBeamInstance::LightBeam::Kind sourceKind{};
        uint32_t cellLimit = 0; ///< Of each light: 0, 1, 7, 19, 63 or 512.
        bool hasBarnDoors = false;
        bool spins = false;
        bool hasTubes = false; ///< Of spheres: they belong to lamps, and have cells.

        friend bool operator==(const Key&, const Key&) = default;
    };

    const Key key;
    const uint32_t groupCapacity;
    std::vector<std::unique_ptr<LightSourceGroup>> groups{};
};

/// As many lights of one category as one draw can handle. Each has a slot, in the light list and in the
/// texture arrays.
class LightSourceGroup {
public:
    explicit LightSourceGroup(const LightSourceCategory::Key& key);
    ~LightSourceGroup();
    LightSourceGroup(const LightSourceGroup&) = delete;
    LightSourceGroup& operator=(const LightSourceGroup&) = delete;

    bool IsAnyActive() const { return CountActive() > 0; }
    /// Those that throw light.
    uint32_t CountActive() const;

    const LightSourceCategory::Key category;
    std::vector<LightBeamInstance*> beams;
    std::vector<LightSphereInstance*> spheres;

    // On the device. None before the first frame.

    Ref<LightListHandle> lightList;
    Ref<TextureHandle> profiles;   ///< How each beam falls off: the square root of the level.
    Ref<TextureHandle> pictures;   ///< What stands in the gates. None for lights of other kinds.
    Ref<TextureHandle> shadowMaps; ///< One for each beam, or a cube for each sphere.
};

} // namespace UI::Gx
