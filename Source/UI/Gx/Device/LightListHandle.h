#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Platform/Gx/Device.h"
#include "UI/Gx/Device/LightCulling.h"
#include "UI/Gx/Device/LightRecords.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace UI::Gx {

class TextureHandle;

enum class LightListKind : uint32_t {
    Glows = 0, ///< beams that light nothing, so no place needs to know them
    Beams = 1,
    Omni = 2,
};

struct LightListDescriptor {
    LightListKind kind = LightListKind::Beams;
    uint32_t capacity = 0;  ///< lights, at most 128
    uint32_t cellLimit = 0; ///< of each light; 0 for omni lights without cells
    // Texture arrays with a layer, or a cube, for each light; any may be none.
    Core::Types::Ref<TextureHandle> profiles{};
    Core::Types::Ref<TextureHandle> shadowMaps{};
};

/// The lights of a group as shaders see them, and which of them reach which part of a picture. It is given to
/// draws by `RenderCommandEncoder::SetLights`; shaders include BeamLights.glsl or OmniLights.glsl.
///
/// Changes reach the device with the next `CullLights`. For the main thread.
class LightListHandle : public Core::ReferenceCounted {
public:
    using Cone = Core::Types::Composite::Cone;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Sphere = Core::Types::Composite::Sphere;

    struct BeamLight {
        bool isEmitting = false; ///< it throws light on others
        bool isVisible = false;  ///< its openings glow at least
        Cone bounds;             ///< of all that it lights
        BeamRecord record;
    };

    LightListHandle(Platform::Gx::Device& device, const LightListDescriptor& descriptor);

    // Of one light, by its slot

    /// `rings` is empty, or has an entry for each cell.
    void SetLightListEntry(uint32_t slot, const std::vector<LightCell>& cells,
                           const std::vector<LightCellRing>& rings = {});
    void SetLightTransforms(uint32_t slot, const BeamLight& light);
    /// None for a light that is off.
    void SetOmniLight(uint32_t slot, const std::optional<OmniRecord>& light);
    /// The colours of its cells. Those beyond the limit stay dark.
    void SetLightData(uint32_t slot, const std::vector<LightCellColor>& colors);

    // Of all

    /// None for lights without. Their records name the layers.
    void SetPictures(const Core::Types::Ref<TextureHandle>& pictures) { pictures_ = pictures; }
    /// For the draws of one view. Commit what was recorded for another view before.
    void CullLights(const Matrix4f& view, const Matrix4f& projection);
    /// How much work the last view has with them: the lights of each tile, added up.
    uint32_t CountCulledLights() const;

    /// For the draws that follow.
    void Bind(Platform::Gx::DrawContext& draws) const;

    const LightListDescriptor descriptor;

private:
    using Buffer = std::shared_ptr<Platform::Gx::Buffer>;

    Buffer MakeTable(Platform::Gx::Format format, size_t size) const;
    void Write(const Buffer& buffer, std::span<const uint8_t> bytes, size_t offset = 0) const;
    void WriteRecords();
    void FindLights();
    void WriteLights();

    Platform::Gx::Device& device_;

    Core::Types::Ref<TextureHandle> pictures_;

    // By slot

    std::vector<BeamLight> beams_;
    std::vector<std::optional<OmniRecord>> omnis_;
    std::vector<uint32_t> cellCounts_;
    std::vector<LightCellColor> colors_;
    bool recordsChanged_ = true;
    bool colorsChanged_ = true;

    // By record: what each light reaches

    std::vector<Cone> cones_;
    std::vector<Sphere> spheres_;
    CompactedLightGrid grid_; ///< for the view below
    Matrix4f view_;
    Matrix4f projection_;

    // On the device

    Buffer records_; ///< of the lights that are on
    Buffer places_;  ///< in `records_`, by slot
    Buffer cells_;
    Buffer rings_;
    Buffer cellColors_;
    Buffer ranges_;
    Buffer lights_;
};

} // namespace UI::Gx
