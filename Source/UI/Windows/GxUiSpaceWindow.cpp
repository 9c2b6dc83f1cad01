/*
 * Puts a space of widgets on the screen through the graphics device. Events go to the space and
 * set `isDirty_`; `RenderRealTimeFrame` draws only if that flag is set or the window is always
 * drawn. `Render` records one pass with the underlay and the widgets' primitives and, where the
 * device can, resolves the multisampled picture into the window's texture. `OnCreate` signs up
 * with the real-time manager, and `OnDestroy` signs off before it gives up what a frame needs.
 */
#include "UI/Windows/GxUiSpaceWindow.h"

#include "Core/Log.h"
#include "Core/Windows/DragAndDrop.h"
#include "Core/Windows/KeyBinding.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"

#include <array>

namespace UI::Windows {

using Core::Windows::DropEffect;

namespace {

constexpr uint32_t Samples = 4;
constexpr Gx::TextureFormat ColorFormat = Gx::TextureFormat::Bgra8Srgb;
constexpr Gx::TextureFormat DepthFormat = Gx::TextureFormat::Depth32F;

} // namespace

// The window keeps only a reference to the resources, so they have to outlive it.
GxUiSpaceWindow::GxUiSpaceWindow(Gx::RenderResources& resources, Core::Types::Color background)
    : GxWindow(resources.GetRenderer().GetAdapter(), WithDepth), resources_(resources),
      background_(background) {}

GxUiSpaceWindow::~GxUiSpaceWindow() = default;

void GxUiSpaceWindow::Prepare(Platform::Windows::WindowRequest& request) {
    GxWindow::Prepare(request);
    request.background = background_.value;
}

bool GxUiSpaceWindow::OnCreate(Event& event) {
    if (!GxWindow::OnCreate(event))
        return false;
    if (auto* const manager = Model::Base::GetServices().realTimeManager)
        manager->AddRealTimeRenderer(this);
    return true;
}

bool GxUiSpaceWindow::InitializeGx() {
    // The callback is how a widget asks for a frame. It only sets the flag; the drawing waits for
    // the next `RenderRealTimeFrame`.
    space_ = Core::Types::MakeRef<Support::GxUiSpace>(*this, resources_, [this] { isDirty_ = true; });
    RenewPrimitives();
    Gx::Renderer& renderer = resources_.GetRenderer();
    color_ = renderer.CreateWindowColorTexture(GetSurface());
    depth_ = renderer.CreateWindowDepthTexture(GetSurface());
    // Colour and depth are attachments of one pass and need the same number of samples, so one
    // unsupported format rules out both. The window still works then, and is drawn straight into
    // its own textures.
    isMultisampled_ = renderer.SupportsMultisampling(ColorFormat, Samples) &&
                      renderer.SupportsMultisampling(DepthFormat, Samples);
    if (!isMultisampled_)
        Core::Log(Core::LogLevel::Warning, U"UI::Gx::GxUiSpaceWindow::InitializeGx", U"MSAA not supported");
    return true;
}

void GxUiSpaceWindow::OnDestroy(Event& event) {
    // Signing off comes first, so that the manager no longer lists this window while its space and
    // textures go.
    if (auto* const manager = Model::Base::GetServices().realTimeManager)
        manager->RemoveRealTimeRenderer(this);
    if (space_)
        space_->Close();
    multisampleColor_ = nullptr;
    multisampleDepth_ = nullptr;
    color_ = nullptr;
    depth_ = nullptr;
    primitiveRenderer_ = nullptr;
    GxWindow::OnDestroy(event);
}

// Events. Each may change what is shown.

void GxUiSpaceWindow::OnFocusChanged(Event& event) {
    event.handled = false;
    isDirty_ = true;
    if (!HasFocus())
        space_->HandleKeyEvent(Core::Windows::KeyCode::None, false, 0); // widgets let go of keys
}

void GxUiSpaceWindow::OnActivate(Event& event) {
    event.handled = false;
    isDirty_ = true;
}

void GxUiSpaceWindow::OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel,
                              uint32_t modifiers) {
    const bool isPress =
        kind == MouseKind::LeftDown || kind == MouseKind::MiddleDown || kind == MouseKind::RightDown;
    if (isPress && !HasFocus())
        SetFocus();
    event.handled = !isDraggedOver_ && space_->HandleMouse(kind, point, wheel, modifiers);
    // The drag has the mouse from here on, so the space has to let go of it. Else a widget could
    // go on waiting for the button to be released.
    if (IsDragging()) // A widget has just begun it.
        space_->LoseMouse();
    isDirty_ = isDirty_ || !isDraggedOver_;
}

void GxUiSpaceWindow::OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t modifiers) {
    isDirty_ = true;
    event.handled = space_->HandleKeyEvent(keyCode, pressed, modifiers);
}

void GxUiSpaceWindow::OnCharacter(Event& event, char32_t character, uint32_t modifiers) {
    isDirty_ = true;
    event.handled = space_->HandleCharacter(character, modifiers);
}

void GxUiSpaceWindow::OnSize(Event& event, uint32_t width, uint32_t height) {
    // The multisampled textures aren't touched here; `Render` compares them with the client size
    // before it draws.
    GxWindow::OnSize(event, width, height);
    isDirty_ = true;
}

void GxUiSpaceWindow::Invalidate(Event& event) {
    GxWindow::Invalidate(event);
    isDirty_ = true;
}

void GxUiSpaceWindow::OnPaint(Event& event, Core::Windows::PaintContext& context) {
    GxWindow::OnPaint(event, context);
    isDirty_ = true;
}

/// While something is dragged over them, widgets don't get the mouse.
int32_t GxUiSpaceWindow::OnDragHover(Core::Windows::DragAndDrop&, Vector2i, uint32_t) {
    isDraggedOver_ = true;
    return DropEffect::RefuseOnce;
}

void GxUiSpaceWindow::OnDragLeave() {
    isDraggedOver_ = false;
}

intptr_t GxUiSpaceWindow::DefaultProcedure(const Core::Windows::Message& message) {
    using Platform::Windows::Code;
    if (message.code == Code::CaptureLost)
        space_->LoseMouse();
    else if (message.code == Code::PointerLeft)
        space_->HandlePointerLeft();
    return GxWindow::DefaultProcedure(message);
}

// Frames

/// The first picture takes longest. So it is drawn for an icon, too, and is there when the window comes back.
void GxUiSpaceWindow::RenderRealTimeFrame() {
    if (hasFrame_ ? !IsShown() : !Platform::Windows::IsShown(GetHandle()))
        return;
    // The flag is taken after the test for visibility, so a hidden window stays due until it is
    // shown. It is cleared before the drawing, not after: an event that comes meanwhile sets it
    // again and gets the next frame.
    const bool isDirty = isDirty_.exchange(false);
    if (!isDirty && !IsAlwaysDrawn())
        return;
    RenderFrame(false);
    hasFrame_ = true;
}

void GxUiSpaceWindow::RenderWidgets(Gx::RenderCommandEncoder& encoder) {
    space_->RenderWindows(buffer_, GetClientSize());
    RenderPrimitives(encoder);
}

void GxUiSpaceWindow::RenderPrimitives(Gx::RenderCommandEncoder& encoder) {
    primitiveRenderer_->Draw(encoder, buffer_, IsHdr() ? 2 : 0);
}

void GxUiSpaceWindow::RenewPrimitives() {
    primitiveRenderer_ =
        std::make_unique<Gx::PrimitiveRenderer>(resources_, Gx::PrimitiveRenderer::DepthRange::Symmetric);
    // With this unset, `RenderRealTimeFrame` uses its looser test, which lets an icon be drawn as
    // well.
    hasFrame_ = false;
    Redraw();
}

void GxUiSpaceWindow::UpdateMultisampleTargets(Vector2i size) {
    const auto width = static_cast<uint32_t>(size.x);
    const auto height = static_cast<uint32_t>(size.y);
    if (!isMultisampled_)
        return;
    // Colour and depth are made together with one size, so the colour texture speaks for both. At
    // 800 by 600 the second frame returns here; after a change to 801 by 600 both are made anew.
    if (multisampleColor_) {
        const Gx::TextureDescriptor& old = multisampleColor_->GetDescriptor();
        if (old.width == width && old.height == height)
            return;
    }
    const auto create = [&](Gx::TextureFormat format, const char* name) {
        return resources_.GetRenderer().CreateTexture({.flags = Gx::TextureFlags::Target,
                                                       .format = format,
                                                       .width = width,
                                                       .height = height,
                                                       .samples = Samples,
                                                       .name = name},
                                                      {});
    };
    multisampleColor_ = create(ColorFormat, "MSAA Color");
    multisampleDepth_ = create(DepthFormat, "MSAA Depth");
}

void GxUiSpaceWindow::Render(bool) {
    const Core::CriticalSectionGuard guard(resources_.frameLock);
    const Vector2i size = GetClientSize();
    UpdateMultisampleTargets(size);

    const std::array<float, 256>& toLinear = Core::Types::GetSrgbToLinearTable();
    Gx::RenderPassDescriptor pass;
    Gx::ColorAttachment& color = pass.colors[0];
    // The clear colour is given in linear light, and an sRGB texture encodes it on writing. A
    // background byte of 128 thus becomes about 0.216 instead of 0.502; without the table it would
    // come out too light.
    color.clearColor = {toLinear[background_.GetRed()], toLinear[background_.GetGreen()],
                        toLinear[background_.GetBlue()], 1};
    color.texture = color_;
    pass.depth.texture = depth_;
    // The pass draws into the multisampled pair, and the samples are resolved into the window's
    // texture at its end. Depth has to change along with colour, or their sample counts would
    // differ.
    if (multisampleColor_) {
        color.texture = multisampleColor_;
        color.resolveTexture = color_;
        color.storeAction = Gx::StoreAction::Resolve;
        pass.depth.texture = multisampleDepth_;
    }

    Gx::CommandBuffer& commands = resources_.GetRenderer().AcquireCommandBuffer();
    {
        // The block ends the encoder before the buffer is committed. The underlay is recorded
        // first, so that the widgets come on top of it.
        Gx::RenderCommandEncoder encoder(commands, pass);
        RenderUnderlay(*primitiveRenderer_, encoder, size);
        RenderWidgets(encoder);
    }
    commands.SetPresentTarget(GetSurface());
    commands.Commit();
}

} // namespace UI::Windows
