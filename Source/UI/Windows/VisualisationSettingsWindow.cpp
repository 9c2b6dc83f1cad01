/*
 * Builds a small form that edits a project's rendering settings in place: a slider between detail
 * and frame rate, two check boxes and a list of resolution limits. Build fills the controls from
 * the settings, and after that each change by the user goes straight into them, so closing has
 * nothing left to save. Adaptive quality and the resolution limit depend on each other, and
 * SetAdapting handles both. Open registers the window with the coordinator, through which it
 * learns that its project is closing and then destroys itself.
 */
#include "UI/Windows/VisualisationSettingsWindow.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/MessageBox.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Document/Document.h"
#include "Platform/Controls/TrackBar.h"

namespace UI::Windows {

using namespace Core::Windows::Controls;
using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::String;
using Core::Windows::WindowFlags;
using Core::Windows::WindowHandle;
using Dialogs::FormGroup;

namespace {

enum ButtonId : uint32_t { AdaptiveQualityId = 101, ShowPerformanceId };
using ResolutionItem = GenericComboBoxItem<uint32_t>;

/// In lines, as high as pictures may be while nothing adapts them.
constexpr uint32_t LimitWithoutAdapting = 720;
// Serves as the slider's maximum and as its number of steps, so a change here alters both. The
// highest value lies at the end labelled with the frame rate.
constexpr float FrameRateFirst = 4;

} // namespace

void VisualisationSettingsWindow::Open(const WindowHandle& owner, RenderingSettings& settings,
                                       Support::ModelViewRegistry& registry,
                                       Support::ProjectCoordinator& coordinator) {
    // Has to come before the creation of a window; the Add further down is what lets the next call
    // find this one.
    if (registry.BringToTop(settings))
        return;
    auto* const window = Create(std::make_unique<VisualisationSettingsWindow>(settings, coordinator), owner,
                                GetPhrase(U"VisualisationSettingsDialog", U"Title"),
                                WindowFlags::TopMost | WindowFlags::CentreOnCursor | WindowFlags::DialogKeys,
                                Default, Default, 40, 40);
    if (!window)
        return;
    window->StayBelow(owner.ToScreen({}).y); // where its owner's menu bar ends
    registry.Add(settings, *window);
    // The coordinator gets a plain pointer that it doesn't own, so OnDestroy must take it out
    // again, or later notices would reach a window that is gone.
    coordinator.handlers.AddUnowned(window);
    window->Show();
}

void VisualisationSettingsWindow::OnDestroy(Event&) {
    coordinator_.handlers.Remove(this);
}

// The settings are held by reference and belong to this document, so the window must not outlive
// it. The closing of another project changes nothing here.
void VisualisationSettingsWindow::HandleNodeClosing(const Model::Base::DocumentNode* project) {
    if (project == settings_.GetDocument())
        Destroy();
}

// Controls

void VisualisationSettingsWindow::Build(FormGroup& column) {
    FormGroup table = column.AddTable(2, 4);
    table.AddLabel(GetPhrase(U"VisualisationSettingsDialog", U"Prioritise"), Static::AlignRight);
    FormGroup balance = table.AddRow();
    balance.AddLabel(GetPhrase(U"VisualisationSettingsDialog", U"Detail"));
    auto* const slider = Slider::Create(*this, this);
    slider->maximum = FrameRateFirst;
    slider->SetSteps(static_cast<uint32_t>(FrameRateFirst), true);
    slider->SetValue(static_cast<float>(settings_.prioritise.Get()));
    balance.AddWindow(*slider, {100, Platform::Controls::TrackBar::HeightWithTicks}, {1, 0});
    balance.AddLabel(GetPhrase(U"VisualisationSettingsDialog", U"Framerate"));

    table.SkipCell();
    adaptiveQuality_ = table.AddCheckBox(GetPhrase(U"VisualisationSettingsDialog", U"AdaptiveQuality"),
                                         AdaptiveQualityId, settings_.adaptiveQuality.Get());
    table.AddLabel(GetPhrase(U"VisualisationSettingsDialog", U"ResolutionLimit"), Static::AlignRight);
    resolutionLimit_ = table.AddRow().AddComboBox(80);
    AddLimits();
    table.SkipCell();
    showPerformance_ =
        table.AddCheckBox(GetPhrase(U"VisualisationSettingsDialog", U"ShowPerformanceInformation"),
                          ShowPerformanceId, settings_.showPerformanceInformation.Get());

    FormGroup last = column.AddLastRow();
    last.AddFiller();
    last.AddButton(GetPhrase(U"Common", U"Close"), Dialogs::CancelId);
}

// The value 0 stands for no limit. Only items of the type ResolutionItem may be added, as
// SelectLimit and OnSelectionChanged cast to it without a check.
void VisualisationSettingsWindow::AddLimits() {
    resolutionLimit_->AddItem(std::make_unique<ResolutionItem>(GetPhrase(U"Property", U"NoValue"), 0));
    for (const uint32_t lines : {1440, 1080, 900, 720, 540, 480})
        resolutionLimit_->AddItem(std::make_unique<ResolutionItem>(Format(U"{0}p", lines), lines));
    // This remains selected if the stored limit isn't in the list: 720 goes on to select "720p",
    // while 600 would leave the first entry.
    resolutionLimit_->SelectItem(0);
    SelectLimit(settings_.resolutionLimit.Get());
    resolutionLimit_->Enable(!settings_.adaptiveQuality.Get());
}

/// One that isn't offered changes nothing.
void VisualisationSettingsWindow::SelectLimit(uint32_t lines) {
    for (uint32_t i = 0; i < resolutionLimit_->GetItemCount(); ++i)
        if (static_cast<const ResolutionItem*>(resolutionLimit_->GetItem(i))->GetValue() == lines)
            resolutionLimit_->SelectItem(static_cast<int32_t>(i));
}

// Changes

/// Nobody waits for this form to end.
void VisualisationSettingsWindow::OnCommand(Event& event, const WindowHandle& sender, uint32_t notification,
                                            uint32_t id) {
    if (id == Dialogs::CancelId)
        Destroy();
    else
        Form::OnCommand(event, sender, notification, id);
}

void VisualisationSettingsWindow::OnSliderMoved(Slider& slider) {
    settings_.prioritise.Set(static_cast<uint32_t>(slider.GetValue()), false);
}

// Relies on an item being selected, which AddLimits ensures from the start.
void VisualisationSettingsWindow::OnSelectionChanged(ComboBox& box) {
    settings_.resolutionLimit.Set(static_cast<const ResolutionItem*>(box.GetSelectedItem())->GetValue(),
                                  true);
}

void VisualisationSettingsWindow::OnClicked(uint32_t id) {
    switch (id) {
    case AdaptiveQualityId:
        SetAdapting(adaptiveQuality_->IsChecked());
        break;
    case ShowPerformanceId:
        settings_.showPerformanceInformation.Set(showPerformance_->IsChecked(), true);
        break;
    default:
        break;
    }
}

// Switching adaptive quality off needs the user's consent, switching it on doesn't. Once it is
// off, a missing limit or one above 720 is lowered to 720: 0 and 1080 both become 720, while 540
// stays. Switching it on keeps the limit as it is and only locks the list.
void VisualisationSettingsWindow::SetAdapting(bool isAdapting) {
    if (!isAdapting && !AskToStopAdapting()) {
        // The click has already cleared the box, so a refusal has to tick it again. Nothing has
        // been written to the settings by then.
        adaptiveQuality_->SetChecked(true);
        return;
    }
    settings_.adaptiveQuality.Set(isAdapting, true);
    const uint32_t limit = settings_.resolutionLimit.Get();
    if (!isAdapting && (limit == 0 || limit > LimitWithoutAdapting)) {
        settings_.resolutionLimit.Set(LimitWithoutAdapting, false);
        SelectLimit(LimitWithoutAdapting);
    }
    resolutionLimit_->Enable(!isAdapting);
}

/// Each sentence is a paragraph.
bool VisualisationSettingsWindow::AskToStopAdapting() {
    using namespace Core::Windows;
    String text = GetPhrase(U"VisualisationSettingsDialog", U"DisableAdaptiveQualityWarning");
    // The space belongs to the pattern, so "A? B. C." becomes three paragraphs and the full stop
    // at the very end adds no empty lines.
    text.ReplaceAll(U"? ", U"?\n\n");
    text.ReplaceAll(U". ", U".\n\n");
    const String title = GetPhrase(U"VisualisationSettingsDialog", U"DisableAdaptiveQuality");
    return ShowMessageBox(*this, text, title, AnswerYes | AnswerNo, MessageIcon::Warning, AnswerNo) ==
           AnswerYes;
}

} // namespace UI::Windows
