#pragma once

#include "UI/Gx/Scene/BillboardCanvas.h"
#include "UI/Gx/View/InstanceList.h"
#include "UI/Gx/View/PrimitiveRenderer.h"

#include <functional>

namespace UI::Gx {

/// Draws over the bodies what has none, or what a body doesn't tell: icons, diagrams, measures, what lamps
/// are doing.
class BillboardRenderer {
public:
    template <typename T>
    using DrawFunction = void (*)(BillboardCanvas& canvas, T& object);

    explicit BillboardRenderer(RenderResources& resources);
    ~BillboardRenderer();

    /// Unless the object has a billboard already. It keeps it until it leaves the document. The function is
    /// called for each view that shows the object; for plots only if they may have something of it.
    template <typename T>
    void AddInstance(T& object, DrawFunction<T> draw, bool isInPlots = true) {
        Add(
            object, [&object, draw](BillboardCanvas& canvas) { draw(canvas, object); }, isInPlots);
    }

    /// In the phase `Billboards` and for picking. The encoder loses its views.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);

private:
    class Instance;
    using Function = std::function<void(BillboardCanvas&)>;

    /// The places in the world, and those on the screen.
    struct Buffers {
        explicit Buffers(bool wideLines) : world(wideLines), screen(wideLines) {}

        Support::PrimitiveBuffer world;
        Support::PrimitiveBuffer screen;
    };

    void Add(Model::Base::Object& object, Function draw, bool isInPlots);

    RenderResources& resources_;
    PrimitiveRenderer renderer_;
    Buffers drawn_{true};
    Buffers picked_{false};
    InstanceList<Instance> instances_;
};

} // namespace UI::Gx
