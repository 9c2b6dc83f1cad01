#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Frame/RenderTargets.h"

#include <vector>

namespace UI::Gx {

class RenderResources;
struct ViewState;

/// The bright faces of screens and LED panels, in pictures whose silhouettes have more lines than their
/// light.
///
/// A face and its frame lie in one plane, so depth can't tell to which of them a texel of the light belongs.
/// Those of faces are marked, and count for nothing elsewhere. Then the faces are painted from them, with
/// smooth edges.
class ScreenFaces {
public:
    using Size = RenderTargets::Size;

    ScreenFaces(const RenderResources& resources, const RenderTargets& targets)
        : resources_(resources), targets_(targets) {}

    /// For a picture whose silhouettes have this size. Each matrix puts the unit square onto a face.
    void Place(std::vector<Matrix4f> faces, const ViewState& view, const Size& silhouettes);
    bool IsAnySeen() const { return !vertices_.empty(); }

    /// In the light's picture, `used` of which was drawn: the nearness of its texels gets negative on faces.
    void Mark(CommandBuffer& buffer, const Size& used) const;
    /// Into the fine picture. The parameters are those that it was enlarged with.
    void Paint(CommandBuffer& buffer, const std::array<float, 4>& source) const;

private:
    void Draw(RenderCommandEncoder& encoder, const Size& size) const;

    const RenderResources& resources_;
    const RenderTargets& targets_;
    RenderCommandEncoder::View eye_;
    Size silhouettes_;
    std::vector<Ref<VertexData>> vertices_; ///< in each as many faces as fit into one draw
};

} // namespace UI::Gx
