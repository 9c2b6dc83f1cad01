#pragma once

#include "Core/Types/Color.h"
#include "Core/Windows/GxWindow.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/View/PrimitiveRenderer.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <atomic>

namespace UI::Windows {

/// A graphics view that is made of widgets. It takes part in the frames of the program, but draws only when
/// it has got an event or a widget has asked for it.
class GxUiSpaceWindow : public Core::Windows::GxWindow, private Model::RealTime::RealTimeRenderer {
public:
    using Vector2i = Core::Windows::Vector2i;
    using Vector2f = Core::Windows::Vector2f;
    template <typename T>
    using Ref = Core::Types::Ref<T>;

    /// The window is created with these.
    static constexpr uint32_t Flags = Core::Windows::WindowFlags::Child | Core::Windows::WindowFlags::Plain |
                                      Core::Windows::WindowFlags::NoErase |
                                      Core::Windows::WindowFlags::WantAllKeys;

    GxUiSpaceWindow(Gx::RenderResources& resources, Core::Types::Color background);
    ~GxUiSpaceWindow() override;

    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event& event) override;
    void OnActivate(Event& event) override;
    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t modifiers) override;
    void OnCharacter(Event& event, char32_t character, uint32_t modifiers) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void Invalidate(Event& event) override;
    void OnPaint(Event& event, Core::Windows::PaintContext& context) override;
    void OnDestroy(Event& event) override;
    int32_t OnDragHover(Core::Windows::DragAndDrop& drag, Vector2i point, uint32_t modifiers) override;
    void OnDragLeave() override;
    intptr_t DefaultProcedure(const Core::Windows::Message& message) override;

    bool InitializeGx() override;
    void Render(bool waitForScreen) override;

protected:
    void Prepare(Platform::Windows::WindowRequest& request) override;

    /// Below the widgets, in the same pass. A hook that no window uses.
    virtual void RenderUnderlay(Gx::PrimitiveRenderer&, Gx::RenderCommandEncoder&, Vector2i /*size*/) {}
    /// The window is drawn in each frame, whatever happens.
    virtual bool IsAlwaysDrawn() const { return false; }

    /// The next frame draws it. From any thread.
    void Redraw() { isDirty_ = true; }

    /// From its creation to its end.
    const Ref<Support::GxUiSpace>& GetSpace() const { return space_; }

    // For windows that render by themselves

    Gx::RenderResources& GetResources() const { return resources_; }
    const Ref<Gx::TextureHandle>& GetColorTarget() const { return color_; }
    /// What is in here is drawn together with the widgets, below them.
    Support::PrimitiveBuffer& GetPrimitives() { return buffer_; }
    void RenderWidgets(Gx::RenderCommandEncoder& encoder);
    void RenderPrimitives(Gx::RenderCommandEncoder& encoder);

    /// The next frame makes all that widgets have on the device anew. It is drawn for an icon, too.
    void RenewPrimitives();

private:
    void RenderRealTimeFrame() override;
    void UpdateMultisampleTargets(Vector2i size);

    Gx::RenderResources& resources_;
    const Core::Types::Color background_;
    Ref<Support::GxUiSpace> space_;
    Support::PrimitiveBuffer buffer_{false};
    std::unique_ptr<Gx::PrimitiveRenderer> primitiveRenderer_;
    Ref<Gx::TextureHandle> color_; ///< of the window
    Ref<Gx::TextureHandle> depth_;
    Ref<Gx::TextureHandle> multisampleColor_; ///< none where the device can't
    Ref<Gx::TextureHandle> multisampleDepth_;
    bool isMultisampled_ = false;
    std::atomic<bool> isDirty_ = true; ///< a frame is due
    bool hasFrame_ = false;            ///< at least one has been drawn
    bool isDraggedOver_ = false;
};

} // namespace UI::Windows
