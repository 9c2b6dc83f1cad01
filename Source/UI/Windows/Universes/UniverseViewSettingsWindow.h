#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "UI/Windows/Universes/UniverseView.h"

namespace UI::Windows {

/// Two lists beside a universe view: whether it shows channels or fixtures, and how levels read.
class UniverseViewSettingsWindow : public Core::Windows::Window,
                                   private Core::Windows::Controls::ComboBoxHandler {
public:
    /// The view lives as long as the window.
    static UniverseViewSettingsWindow* Create(const Core::Windows::WindowHandle& parent, UniverseView& view);

    explicit UniverseViewSettingsWindow(UniverseView& view) : view_(view) {}

    /// For the view, too.
    void SetSettings(UniverseView::Mode mode, bool showsDmxValues);
    Core::Windows::Vector2i GetPreferredSize() const; ///< for 96 DPI

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;

private:
    using String = Core::Types::String;
    using ComboBox = Core::Windows::Controls::ComboBox;

    /// Of two entries.
    ComboBox* AddList(const String& label, const String& first, const String& second, int32_t width);
    void OnSelectionChanged(ComboBox& box) override;

    UniverseView& view_;
    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Horizontal};
    ComboBox* mode_ = nullptr;
    ComboBox* levels_ = nullptr;
};

} // namespace UI::Windows
