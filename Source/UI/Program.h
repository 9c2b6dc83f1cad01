#pragma once

#include "Application/Options/Configuration.h"
#include "Core/Process.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Device/Renderer.h"

#include <memory>

namespace UI {

inline constexpr char32_t ProductTitle[] = U"Trelvan 2024 Quelmar";

/// How the program ends.
enum ExitCode : int {
    Ended = 0,
    FailedStart = 2, ///< after a message that says why
};

/// The running program as its windows see it. They get it from whoever opens the main window.
class Program : public Core::Process {
public:
    /// The main window, for requests that come from outside.
    class ApplicationHandler {
    public:
        virtual void Activate() = 0;
        virtual void OpenFile(const Core::Types::String& path) = 0;
        virtual void Close() = 0;

    protected:
        ~ApplicationHandler() = default;
    };

    /// Null when it goes.
    void SetApplicationHandler(ApplicationHandler* handler) { handler_ = handler; }

    virtual Application::Configuration& GetConfiguration() const = 0;

    /// Makes the renderer and what all renderers share. False: the machine has no graphics that suffice.
    virtual bool InitializeGx() = 0;
    // From `InitializeGx` until the main window goes, which releases them.
    Gx::Renderer* GetRenderer() const { return renderer_.get(); }
    Gx::RenderResources* GetRenderResources() const { return renderResources_.get(); }
    void ReleaseGx() {
        renderResources_ = nullptr;
        renderer_ = nullptr;
    }

    /// The page of the About dialog, in HTML; null when the asset pack has none. Needs the renderer.
    virtual Core::Types::String BuildAboutPage() const = 0;

protected:
    ApplicationHandler* handler_ = nullptr;
    std::unique_ptr<Gx::Renderer> renderer_;
    std::unique_ptr<Gx::RenderResources> renderResources_;
};

} // namespace UI
