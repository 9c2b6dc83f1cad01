/*
 * Keeps two lists and a universe view in step. OnCreate fills the lists and takes over the options
 * that the view has at that time. From then on, a choice by the user and a call from outside both
 * end in SetSettings, which sets the view first and then the lists.
 */
#include "UI/Windows/Universes/UniverseViewSettingsWindow.h"

#include "Core/Phrases.h"
#include "Core/Windows/Controls/ControlText.h"
#include "Core/Windows/Controls/Static.h"
#include "Platform/Controls/ComboBox.h"

namespace UI::Windows {

using Core::GetPhrase;
using Core::Windows::Vector2i;
using Core::Windows::WindowFlags;
using Core::Windows::Controls::ComboBoxItem;
using Core::Windows::Controls::Static;

UniverseViewSettingsWindow* UniverseViewSettingsWindow::Create(const Core::Windows::WindowHandle& parent,
                                                               UniverseView& view) {
    return Window::Create(std::make_unique<UniverseViewSettingsWindow>(view), parent, U"",
                          WindowFlags::Child | WindowFlags::Plain);
}

bool UniverseViewSettingsWindow::OnCreate(Event&) {
    layout_.margin = 0;
    mode_ = AddList(GetPhrase(U"DMXUniverseView", U"Mode"), GetPhrase(U"DMXUniverseView", U"ChannelMode"),
                    GetPhrase(U"DMXUniverseView", U"FixtureMode"), 80);
    levels_ =
        AddList(GetPhrase(U"DMXUniverseView", U"Levels"), GetPhrase(U"DMXUniverseView", U"PercentageLevels"),
                GetPhrase(U"DMXUniverseView", U"DMXLevels"), 60);
    // These are the view's own options, so this only brings the lists up to them.
    SetSettings(view_.GetMode(), view_.ShowsDmxValues());
    return true;
}

UniverseViewSettingsWindow::ComboBox* UniverseViewSettingsWindow::AddList(const String& label,
                                                                          const String& first,
                                                                          const String& second,
                                                                          int32_t width) {
    const Static* const text = Static::Create(*this, label);
    layout_.AddWindow(*text, text->GetPreferredSize(), {0, 0}, Core::Windows::LayoutLimitHeight);
    ComboBox* const box = ComboBox::Create(*this, this);
    box->AddItem(std::make_unique<ComboBoxItem>(first));
    box->AddItem(std::make_unique<ComboBoxItem>(second));
    layout_.AddWindow(*box, {width, Platform::Controls::ComboBox::Height}, {0, 0});
    return box;
}

Vector2i UniverseViewSettingsWindow::GetPreferredSize() const {
    // The owners put this size into their own layouts, so it goes back from this window's pixels
    // to 96 DPI.
    const Vector2i size = layout_.GetPreferredSize(*this);
    return Core::Windows::Controls::ToLayoutSize(*this, {size.x, size.y});
}

void UniverseViewSettingsWindow::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
}

void UniverseViewSettingsWindow::SetSettings(UniverseView::Mode mode, bool showsDmxValues) {
    if (view_.GetMode() != mode) // It would go back to its top.
        view_.SetMode(mode);
    view_.SetShowDmxValues(showsDmxValues);
    // The bool becomes the index, 0 or 1. Fixtures and DMX values must therefore stay the second
    // entries of their lists in OnCreate, and OnSelectionChanged relies on the same order.
    mode_->SelectItem(mode == UniverseView::Mode::Fixtures);
    levels_->SelectItem(showsDmxValues);
}

void UniverseViewSettingsWindow::OnSelectionChanged(ComboBox&) {
    // Either list may have changed. Both are read, so it doesn't matter which one reports.
    const bool showsFixtures = mode_->GetSelectedItem()->GetIndex();
    SetSettings(showsFixtures ? UniverseView::Mode::Fixtures : UniverseView::Mode::Channels,
                levels_->GetSelectedItem()->GetIndex());
}

} // namespace UI::Windows
