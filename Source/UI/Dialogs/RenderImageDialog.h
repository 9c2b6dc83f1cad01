#pragma once

#include "Core/Imaging/PixelBuffer.h"
#include "UI/Dialogs/Form.h"

namespace Application {
class Configuration;
}
namespace Model::Base {
class SimulatorView;
class UISettings;
} // namespace Model::Base
namespace UI::Gx {
class RenderResources;
}

namespace UI::Dialogs {

/// Asks how large a picture of a saved view is to be, renders it, and writes it to a file. The end of the
/// file's name tells the format.
class RenderImageDialog : public Form {
public:
    static void Run(const WindowHandle& owner, const Application::Configuration& configuration,
                    Gx::RenderResources& resources, Model::Base::SimulatorView& view, const String& path);

    RenderImageDialog(const Application::Configuration& configuration, Gx::RenderResources& resources,
                      Model::Base::SimulatorView& view, String path)
        : configuration_(configuration), resources_(resources), view_(view), path_(std::move(path)) {}

private:
    /// Of the last picture. The project has it under this name:
    ///
    ///   u32 2 | u32 width, height | u32 has high range
    ///
    /// Version 1 ends behind the height.
    struct Choice {
        static constexpr char32_t Name[] = U"RenderImageDialog";
        void Load(const Model::Base::UISettings& settings);
        void Save(Model::Base::UISettings& settings) const;

        uint32_t width = 1920;
        uint32_t height = 1080;
        bool hasHighRange = false;
    };

    void Build(FormGroup& column) override;
    bool PrepareConfirmation() override;

    bool HasEnd(std::u32string_view end) const;
    bool RenderFile(const Choice& choice) const;

    const Application::Configuration& configuration_;
    Gx::RenderResources& resources_;
    Model::Base::SimulatorView& view_;
    const String path_;
    ComboBox* size_ = nullptr;
    ComboBox* range_ = nullptr; ///< of PNG files; others have only one
};

} // namespace UI::Dialogs
