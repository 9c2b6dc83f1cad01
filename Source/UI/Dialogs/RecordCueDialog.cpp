/*
 * Builds a form from the options that a cue recorder offers and sends the entered texts back to
 * it. Each option becomes a property in the list, paired in values_ with a function that reads its
 * text. The entries of values_ and recorder_.options correspond by index, which both the
 * description and Confirm depend on.
 */
#include "UI/Dialogs/RecordCueDialog.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/StringProperty.h"

#include <algorithm>

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::AlternativesProperty;
using Core::Types::StringProperty;

void RecordCueDialog::Run(const WindowHandle& owner, CommunicationManager& manager,
                          const CueRecorder::Entry& recorder) {
    Form::Run(std::make_unique<RecordCueDialog>(manager, recorder), owner,
              Core::Types::Format(GetPhrase(U"RecordCueDialog", U"Title"), recorder.name),
              WindowFlags::CentreOnCursor, {290, 280});
}

void RecordCueDialog::Build(FormGroup& column) {
    auto* const list = PropertyList::Create(*this, this);
    list->AddHeading(GetPhrase(U"RecordCueDialog", U"Options"));
    // One value for each option and in the same order. Skipping an option here would shift names
    // and descriptions.
    for (const CueRecorder::RecordingOption& option : recorder_.options)
        values_.push_back(AddValue(*list, option));
    column.AddInput(*list, {}, {1, 3});

    description_ = TextWindow::Create(*this, TextWindow::HasEdge | TextWindow::IsReadOnly);
    if (!recorder_.options.empty())
        description_->SetText(recorder_.options.front().description);
    column.AddWindow(*description_, {}, {1, 1});
    column.AddButtons(GetPhrase(U"Common", U"Record"));
}

RecordCueDialog::Value RecordCueDialog::AddValue(PropertyList& list,
                                                 const CueRecorder::RecordingOption& option) {
    // An option without choices is free text; one with choices becomes a selection.
    if (option.choices.IsNullOrEmpty()) {
        auto text = std::make_unique<StringProperty>(option.name, String());
        auto* const added = text.get();
        list.AddProperty(std::move(text));
        // The list owns the property and the function keeps a plain pointer, so it may be called
        // only while the property is in the list.
        return {added, [added] { return added->GetValue(); }};
    }
    auto choice = std::make_unique<AlternativesProperty>(option.name, 0);
    int32_t count = 0;
    // Choices are separated by tabs and numbered from 0: "A", tab, "B" gives A the number 0 and B
    // the number 1, and A is selected at first.
    for (const String& name : option.choices.Split(U"\t", false, true))
        choice->AddAlternative(name, count++);
    auto* const added = choice.get();
    list.AddProperty(std::move(choice));
    return {added, [added] { return added->GetText(); }};
}

void RecordCueDialog::OnPropertySelected(PropertyList&, Property* property) {
    // A property that isn't in values_, or none at all, clears the description.
    const auto value = std::ranges::find(values_, property, &Value::property);
    description_->SetText(value == values_.end()
                              ? String()
                              : recorder_.options[static_cast<size_t>(value - values_.begin())].description);
}

/// The console may have gone meanwhile. Then nothing is recorded.
void RecordCueDialog::Confirm() {
    std::vector<CueRecorder::RecordingValue> values;
    for (size_t i = 0; i < values_.size(); ++i)
        values.push_back({recorder_.options[i].name, values_[i].getText()});
    // Looks the recorder up by identity instead of keeping a reference to it while the dialog is
    // open.
    manager_.UseCueRecorder(recorder_.identity, [&](CueRecorder& recorder) { recorder.RecordCue(values); });
}

} // namespace UI::Dialogs
