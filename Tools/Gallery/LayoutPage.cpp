/*
 * Builds a dialog from a table of labels and fields, with a stretching spacer and a row of buttons
 * below it. OnCreate calls the Add methods in the order of the rows, because they share a row
 * counter that moves on when a row is complete. A changed text leads to OnTextChanged, which
 * enables OK only while the collected fields are all valid. The check box leads to OnCommand,
 * which shows or hides the last row and places everything again.
 */
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/IntEditBoxFormatter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Slider.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/MessageBox.h"
#include "Core/Windows/TableLayout.h"
#include "Gallery/DialogPage.h"
#include "Platform/Controls/ComboBox.h"
#include "Platform/Controls/EditBox.h"
#include "Platform/Controls/TrackBar.h"

namespace Gallery {

using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Core::Types::String;
using Core::Types::Expression::Kind;

namespace {

// Has to differ from AnswerOk and AnswerCancel, as OnCommand tells the check box from the buttons
// by this id alone.
constexpr uint32_t MoreId = 101;

constexpr int32_t FieldHeight = Platform::Controls::EditBox::Height;

/// A dialog of ten rows: what lines up, what grows, and what can be hidden. OK needs valid texts.
class LayoutPage : public DialogPage, private EditBoxHandler {
public:
    bool OnCreate(Event&) override {
        // The rows are four single fields, then position, universe, slider, check box, wide text
        // and the hidden row. A further row needs a higher count here.
        table_ = layout_.AddTableLayout(2, 10);
        AddField(U"Name", EditBox::Create(*this, this))->SetText(U"Front truss");
        AddField(U"Height", EditBox::CreateMeasure(*this, this, Kind::Length))->SetMeasureValue(6.5f);
        AddField(U"Rotation", EditBox::CreateMeasure(*this, this, Kind::Angle))->SetMeasureValue(45);
        AddField(U"Fixtures (1 to 48)",
                 EditBox::CreateFormatted(*this, this, Core::Types::MakeRef<IntEditBoxFormatter>(1, 48)))
            ->SetText(U"12");
        AddPosition();
        AddUniverses();
        AddSlider();
        AddChecks();
        AddWideText();
        AddHiddenRow();
        // Takes up the spare height, so the buttons stay at the lower edge when the dialog grows.
        layout_.AddSpacer({0, 6}, {0, 1});
        AddButtons();
        fields_.front()->SetFocus();
        return true;
    }

    void OnCommand(Event& event, const WindowHandle&, uint32_t, uint32_t id) override {
        // Other ids, those of OK and Cancel among them, leave the event unhandled.
        event.handled = id == MoreId;
        if (!event.handled)
            return;
        hiddenLabel_->SetHidden(!more_->IsChecked());
        hiddenField_->SetHidden(!more_->IsChecked());
        // Shares out the present content size again, so the other rows follow what was just shown
        // or hidden.
        layout_.Place(*this, {}, GetContentSize());
    }

private:
    void OnTextChanged(EditBox&) override {
        // Asks all fields, not just the changed one: while the height is invalid, a good edit of
        // the name must not enable OK.
        bool isValid = true;
        for (const EditBox* field : fields_)
            isValid = isValid && field->IsValid();
        confirm_->Enable(isValid);
    }

    // Uses the present row without moving row_ on, so it has to come before the call that fills
    // the second column. The returned item lets AddHiddenRow hide the label later.
    LayoutItem* AddLabel(const String& text) {
        const auto* const label = Static::Create(*this, text, Static::AlignRight);
        return table_->SetWindow(*label, label->GetPreferredSize(), {0, 0}, 0, row_, LayoutLimitHeight);
    }
    // Completes the row that AddLabel began. The field also joins fields_ and so has a say in
    // whether OK is enabled.
    EditBox* AddField(const String& name, EditBox* field) {
        AddLabel(name);
        table_->SetWindow(*field, {200, FieldHeight}, {1, 0}, 1, row_++);
        fields_.push_back(field);
        return field;
    }
    void AddPosition() {
        AddLabel(U"Position X:");
        BoxLayout* const box = table_->SetBoxLayout(row_++);
        box->stretch = {1, 0};
        for (const char32_t axis : {U'X', U'Y', U'Z'}) {
            // X is named by the label of the row already; only Y and Z get a label inside the box.
            if (axis != U'X') {
                const char32_t name[] = {axis, U':', 0};
                const auto* const label = Static::Create(*this, String::FromUtf32(name));
                box->AddWindow(*label, label->GetPreferredSize(), {0, 0}, LayoutLimitHeight);
            }
            auto* const field = EditBox::CreateMeasure(*this, this, Kind::Position);
            box->AddWindow(*field, {75, FieldHeight}, {1, 0});
            // W stands just before X in the character table, so the differences 1, 2 and 3 give
            // 1.25, 2.5 and 3.75.
            field->SetMeasureValue(static_cast<float>(axis - U'W') * 1.25f);
            fields_.push_back(field);
        }
    }
    void AddUniverses() {
        AddLabel(U"Universe");
        auto* const box = ComboBox::Create(*this, nullptr, true);
        // Neither in the order of the numbers nor in that of the letters, so a sorted list can be
        // told from one that keeps the order of adding.
        for (const char32_t* const text : {U"Universe 10", U"Universe 2", U"Universe 1"})
            box->AddItem(std::make_unique<ComboBoxItem>(String::FromUtf32(text)));
        box->SelectItem(0);
        table_->SetWindow(*box, {100, Platform::Controls::ComboBox::Height}, {1, 0}, 1, row_++);
    }
    void AddSlider() {
        AddLabel(U"Prioritise");
        BoxLayout* const box = table_->SetBoxLayout(row_++);
        box->stretch = {1, 0};
        const auto* const left = Static::Create(*this, U"Detail");
        const auto* const right = Static::Create(*this, U"Frame rate");
        auto* const slider = Slider::Create(*this, nullptr);
        slider->maximum = 4;
        slider->SetSteps(4, true);
        slider->SetValue(3);
        // Only the slider stretches with the width; the texts at its ends keep their preferred
        // size.
        box->AddWindow(*left, left->GetPreferredSize(), {0, 0}, LayoutLimitHeight);
        box->AddWindow(*slider, {100, Platform::Controls::TrackBar::HeightWithTicks}, {1, 0});
        box->AddWindow(*right, right->GetPreferredSize(), {0, 0}, LayoutLimitHeight);
    }
    void AddChecks() {
        more_ = CheckBox::Create(*this, U"Show the tenth row", MoreId);
        table_->SetWindow(*more_, more_->GetPreferredSize(), {1, 0}, 1, row_++,
                          LayoutLimitWidth | LayoutLimitHeight);
    }
    void AddWideText() {
        const auto* const text = Static::Create(
            *this, U"This text stands over both columns, and the columns are wide enough for it.");
        table_->SetWindow(*text, text->GetPreferredSize(), {1, 0}, 0, row_++)->columnSpan = 2;
    }
    void AddHiddenRow() {
        hiddenLabel_ = AddLabel(U"Tenth row");
        // Has no handler and stays out of fields_, so a field that may be hidden can't keep OK
        // disabled.
        auto* const field = EditBox::Create(*this, nullptr);
        hiddenField_ = table_->SetWindow(*field, {200, FieldHeight}, {1, 0}, 1, row_++);
        hiddenLabel_->SetHidden(true);
        hiddenField_->SetHidden(true);
    }
    void AddButtons() {
        BoxLayout* const buttons = layout_.AddBoxLayout(Orientation::Horizontal);
        buttons->stretch = {1, 0};
        // The stretching spacer pushes the pair of buttons to the right.
        buttons->AddSpacer({}, {1, 0});
        confirm_ = PushButton::Create(*this, U"OK", AnswerOk);
        buttons->AddButtonPair(*confirm_, *PushButton::Create(*this, U"Cancel", AnswerCancel));
    }

    TableLayout* table_ = nullptr;
    uint32_t row_ = 0;
    // The four single fields and the three of the position, in the order of adding; the first gets
    // the focus.
    std::vector<EditBox*> fields_;
    CheckBox* more_ = nullptr;
    PushButton* confirm_ = nullptr;
    LayoutItem* hiddenLabel_ = nullptr;
    LayoutItem* hiddenField_ = nullptr;
};

const AddPage layout{{"layout", {560, 370}, FillWith<LayoutPage>}};

} // namespace

} // namespace Gallery
