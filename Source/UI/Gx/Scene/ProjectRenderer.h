#pragma once

#include "Core/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Scene/BodyRenderer.h"
#include "UI/Gx/Scene/MaterialCache.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

namespace Model::Base {
class FilterSet;
class Project;
} // namespace Model::Base

namespace UI::Gx {

class CommandBuffer;
class RenderCommandEncoder;
class RenderResources;
class TextureCache;
class ViewportRenderer;
struct ViewState;

/// Draws the objects of one project, in all of its views. It hangs on the project, and goes with it.
///
/// Everything runs on the main thread. Who prepares or draws holds the document's read lock and the frame
/// lock of the render resources.
class ProjectRenderer : public Core::Destructable,
                        public Model::Base::DocumentNodeExtension,
                        private Model::RealTime::RealTimeRenderer {
public:
    /// The one of the project. The first who asks makes it.
    static ProjectRenderer& Get(Model::Base::Project& project, RenderResources& resources);
    ~ProjectRenderer() override;

    // Each frame of each view

    /// Hangs what draws them on new objects.
    void Synchronize();
    /// What views share is done once a frame. For picking there is no command buffer. `lit` is for views with
    /// light; `limitShadowMaps` leaves each kind of lamp one layer of shadow maps, for tiled stills.
    void Prepare(CommandBuffer* buffer, bool lit, bool limitShadowMaps);
    /// What the phase of the view asks for.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);
    /// Of orthographic views.
    void DrawGrid(RenderCommandEncoder& encoder, const ViewState& view);

    // Views say that they are there as long as they live.

    void AddViewport(ViewportRenderer& viewport);
    void RemoveViewport(ViewportRenderer& viewport);
    uint32_t CountActiveViewports() const;

    BodyRenderer& GetBodies() { return bodies_; }

private:
    ProjectRenderer(Model::Base::Project& project, RenderResources& resources);

    Model::Base::Project& project_;
    const std::unique_ptr<TextureCache> textures_; ///< of materials and lamps
    MaterialCache materials_;
    BodyRenderer bodies_;
};

} // namespace UI::Gx
