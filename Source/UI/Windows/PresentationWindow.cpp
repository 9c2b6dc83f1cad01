#include "UI/Windows/PresentationWindow.h"

#include "Core/Phrases.h"
#include "Core/Resource.h"
#include "Core/Windows/GxWindow.h"
#include "Core/Windows/MessageBox.h"
#include "Core/Windows/WindowSystem.h"
#include "Platform/Windows/Window.h"
#include "UI/Gx/RenderCommandEncoder.h"

namespace UI::Windows {

using Core::GetPhrase;
using Core::Windows::WindowFlags;

namespace {

void ReportMissingGraphics() {
    Core::Windows::ShowMessageBox({}, GetPhrase(U"Application", U"StartupGraphicsErrorMessage"),
                                  GetPhrase(U"Application", U"StartupErrorTitle"), Core::Windows::AnswerOk,
                                  Core::Windows::MessageIcon::Error, Core::Windows::AnswerNone,
                                  Core::Windows::MessageBoxTopMost);
}

} // namespace

/// What the window shows while it has nothing else to show.
class PresentationWindow::EmptyView : public Core::Windows::GxWindow {
public:
    explicit EmptyView(Gx::Renderer& renderer)
        : GxWindow(renderer.GetAdapter(), ColorOnly), renderer_(renderer) {}

    bool InitializeGx() override {
        color_ = renderer_.CreateWindowColorTexture(GetSurface());
        return true;
    }

    void OnSize(Event& event, uint32_t width, uint32_t height) override {
        GxWindow::OnSize(event, width, height);
        isDirty_ = true;
    }

    void Render(bool) override {
        if (!std::exchange(isDirty_, false))
            return;
        Gx::RenderPassDescriptor pass;
        pass.colors[0].texture = color_;
        pass.colors[0].clearColor = {1, 1, 1, 1};
        Gx::CommandBuffer& buffer = renderer_.AcquireCommandBuffer();
        Gx::RenderCommandEncoder(buffer, pass);
        buffer.SetPresentTarget(GetSurface());
        buffer.Commit();
    }

private:
    Gx::Renderer& renderer_;
    Gx::Ref<Gx::TextureHandle> color_;
    bool isDirty_ = true;
};

bool PresentationWindow::Create(Program& program) {
    if (!Platform::Windows::GetDisplay()) {
        ReportMissingGraphics();
        Core::Windows::PostQuit(ExitCode::FailedStart);
        return false;
    }
    PresentationWindow* const window =
        Window::Create(std::unique_ptr<PresentationWindow>(new PresentationWindow(program)), {}, ProductTitle,
                       0, Default, Default, 1920, 1080);
    if (!window)
        return false;
    program.SetApplicationHandler(window);
    window->Show();
    return true;
}

bool PresentationWindow::OnCreate(Event&) {
    if (const Core::Resource::Item* const icon = Core::Resource::Find("Icons/Program.png"))
        if (const auto image =
                Core::Imaging::Image::LoadFromMemory(icon->Bytes(), Core::Imaging::Alpha::Present))
            SetIcon(*image);
    if (!program_.InitializeGx()) {
        ReportMissingGraphics();
        return false;
    }
    view_ = Window::Create(std::make_unique<EmptyView>(*program_.GetRenderer()), *this, U"",
                           WindowFlags::Child | WindowFlags::Plain);
    if (!view_) {
        ReportMissingGraphics();
        return false;
    }
    program_.SetFrameHandler([this] { RunFrame(); });
    exitCode_ = ExitCode::Ended;
    return true;
}

void PresentationWindow::OnSize(Event&, uint32_t width, uint32_t height) {
    if (view_)
        view_->Move({}, {static_cast<int32_t>(width), static_cast<int32_t>(height)});
}

void PresentationWindow::OnDestroy(Event& event) {
    event.handled = false;
    if (view_)
        view_->Destroy();
    program_.SetApplicationHandler(nullptr);
    program_.SetFrameHandler(nullptr);
    program_.ReleaseGx();
    Core::Windows::PostQuit(exitCode_);
}

void PresentationWindow::RunFrame() {
    view_->RenderFrame(false);
}

} // namespace UI::Windows
