/*
 * Creates a form's controls and places them in the order of the calls. A group is a light handle
 * on either a box or a table, and groups made from one another share one `FormControls`, through
 * which the form later finds its inputs and its confirming button. The cell counter belongs to the
 * group itself, so a table must be filled through one group and not through copies of it. Methods
 * that use `box_` directly need a group that isn't a table.
 */
#include "UI/Dialogs/FormGroup.h"

#include "Core/FailAssertion.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/ImageButton.h"
#include "Core/Windows/Controls/IntEditBoxFormatter.h"
#include "Core/Windows/PaintContext.h"
#include "Core/Windows/TableLayout.h"
#include "Platform/Controls/ComboBox.h"
#include "Platform/Controls/EditBox.h"

#include <algorithm>

namespace UI::Dialogs {

using namespace Core::Windows;
using Core::Imaging::Image;

namespace {

/// The height is rounded up, so that the last line is never cut.
Vector2i MeasureLines(const Static& label, float share, int32_t lines) {
    const Vector2i line = label.GetPreferredSize();
    // The share applies to the text's length on a single line: 600 with a share of 0.5 gives lines
    // of 300.
    const auto width = static_cast<int32_t>(static_cast<float>(line.x) * share);
    const Font font = Platform::Windows::GetFont(label.GetHandle());
    const auto dpi = static_cast<int32_t>(label.GetDpi());
    // Wrapped at the real pixel width, so that the breaks fit the font as it is at this DPI.
    const Vector2i pixels = MeasureWrappedText(
        label.GetText(), font, static_cast<float>(ScaleValue(static_cast<uint32_t>(width), label)));
    // Back to 96 DPI, rounded up: 50 pixels at 144 DPI give (4800 + 143) / 144 = 34, where plain
    // division would give 33 and cut the text. The room for `lines` is a minimum.
    return {width, std::max(lines * line.y, (pixels.y * 96 + dpi - 1) / dpi)};
}

} // namespace

// Arrangement

FormGroup FormGroup::AddRow(uint32_t spacing) {
    BoxLayout* row = nullptr;
    if (table_) {
        // With two columns, cell 3 passes, since 3 % 2 is 1, and the box goes into row 3 / 2 = 1.
        // The label in the first column must have been added or skipped before.
        CORE_ASSERT(cell_ % columns_ == 1);
        row = table_->SetBoxLayout(cell_++ / columns_);
    } else {
        row = box_->AddBoxLayout(Orientation::Horizontal);
    }
    row->spacing = spacing;
    row->stretch = {1, 0};
    return {*controls_, *row};
}

/// The row around it grows with it.
FormGroup FormGroup::AddColumn() {
    box_->stretch.vertical = 1;
    return {*controls_, *box_->AddBoxLayout(Orientation::Vertical)};
}

FormGroup FormGroup::AddTable(uint32_t columns, uint32_t rows) {
    TableLayout* const table = box_->AddTableLayout(columns, rows);
    table->stretch = {1, 0};
    return {*controls_, *table, columns};
}

void FormGroup::SkipCell() {
    // Nothing is created; the next control just lands one cell further on.
    ++cell_;
}

void FormGroup::AddGap(int32_t length) {
    box_->AddSpacer({length, length}, {0, 0});
}

void FormGroup::AddFiller() {
    box_->AddSpacer({}, {1, 0});
}

FormGroup FormGroup::AddLabelled(const String& label) {
    BoxLayout* const field = box_->AddBoxLayout(Orientation::Vertical);
    field->spacing = 2;
    field->stretch = {1, 0};
    FormGroup group(*controls_, *field);
    group.AddLabel(label);
    return group;
}

FormGroup FormGroup::AddLastRow(int32_t gap) {
    // Without a growing window this spacer takes the spare height and pushes the row to the
    // bottom. With one it must not stretch, or both would share that height. So a growing window
    // has to be added before the last row.
    box_->AddSpacer({0, gap}, {0, controls_->hasGrowingWindow ? 0 : 1});
    return AddRow();
}

void FormGroup::AddButtons(const String& confirm) {
    FormGroup row = AddLastRow();
    row.AddFiller();
    row.AddButton(confirm, ConfirmId);
    row.AddButton(Core::GetPhrase(U"Common", U"Cancel"), CancelId);
}

void FormGroup::AddCancelButton() {
    FormGroup row = AddLastRow();
    row.AddFiller();
    row.AddButton(Core::GetPhrase(U"Common", U"Cancel"), CancelId);
}

LayoutWindowItem* FormGroup::Place(const WindowHandle& window, Vector2i size, Stretch stretch,
                                   uint32_t alignment) {
    if (!table_)
        return box_->AddWindow(window, size, stretch, alignment);
    const uint32_t cell = cell_++;
    // Cells run row after row: in a table of six columns, cell 8 is column 2 of row 1, both
    // counted from 0.
    return table_->SetWindow(window, size, stretch, cell % columns_, cell / columns_, alignment);
}

/// Its size follows its text and the DPI.
template <typename Control>
Control* FormGroup::PlaceMeasured(Control* control, uint32_t alignment) {
    // The function is called again whenever the layout needs the size, and it holds a plain
    // pointer, so the control must exist as long as its layout item is measured.
    Place(*control, {}, {0, 0}, alignment)->SetSizeFunction([control] {
        return control->GetPreferredSize();
    });
    return control;
}

// Texts

Static* FormGroup::AddLabel(const String& text, uint32_t flags) {
    return PlaceMeasured(Static::Create(controls_->window, text, flags), LayoutLimitHeight);
}

Static* FormGroup::AddWrappedText(const String& text, float share, int32_t lines, uint32_t flags) {
    Static* const label = Static::Create(controls_->window, text, flags);
    Place(*label, {}, {1, 0}, LayoutFill)->SetSizeFunction([=] {
        return MeasureLines(*label, share, lines);
    });
    return label;
}

// Fields

EditBox* FormGroup::PlaceField(EditBox* field, int32_t width) {
    // The order of this list decides which field gets the first focus, and `Form::Check` goes
    // through it. A field that isn't added here would never be checked.
    controls_->inputs.push_back(*field);
    Place(*field, {width, Platform::Controls::EditBox::Height}, {0, 0}, LayoutLimitHeight);
    return field;
}

EditBox* FormGroup::AddText(const String& text, int32_t width) {
    return AddFormatted(text, nullptr, width);
}

EditBox* FormGroup::AddReadOnlyText(const String& text, int32_t width) {
    EditBox* const field =
        EditBox::Create(controls_->window, controls_->editBoxHandler, EditBox::HasEdge | EditBox::IsReadOnly);
    field->SetText(text);
    // Read-only fields are listed as inputs too, so one that comes first can get the focus.
    return PlaceField(field, width);
}

EditBox* FormGroup::AddInteger(int32_t value, int32_t minimum, int32_t maximum, int32_t width) {
    // The limits are in the formatter, and the start value is set as text.
    return AddFormatted(Core::Types::Format(U"{0}", value),
                        Core::Types::MakeRef<Controls::IntEditBoxFormatter>(minimum, maximum), width);
}

EditBox* FormGroup::AddFormatted(const String& text, Ref<Formatter> formatter, int32_t width) {
    EditBox* const field =
        EditBox::CreateFormatted(controls_->window, controls_->editBoxHandler, std::move(formatter));
    field->SetText(text);
    return PlaceField(field, width);
}

EditBox* FormGroup::AddMeasure(float value, Kind kind, int32_t width) {
    EditBox* const field = EditBox::CreateMeasure(controls_->window, controls_->editBoxHandler, kind);
    field->SetMeasureValue(value);
    return PlaceField(field, width);
}

CoordinateFields FormGroup::AddCoordinates(const Vector3f& value, Kind kind, int32_t width) {
    // Separate statements keep the order of the cells: x, "Y:", y, "Z:", z. That makes five, and
    // six with the caller's label, which is why tables of coordinates have six columns.
    EditBox* const x = AddMeasure(value.x, kind, width);
    AddLabel(U"Y:");
    EditBox* const y = AddMeasure(value.y, kind, width);
    AddLabel(U"Z:");
    return {x, y, AddMeasure(value.z, kind, width)};
}

ComboBox* FormGroup::AddComboBox(int32_t width) {
    ComboBox* const box = ComboBox::Create(controls_->window, controls_->comboBoxHandler);
    controls_->inputs.push_back(*box);
    Place(*box, {width, Platform::Controls::ComboBox::Height}, {0, 0}, LayoutLimitHeight);
    return box;
}

CheckBox* FormGroup::AddCheckBox(const String& caption, uint32_t id, bool isChecked) {
    // Not listed among the inputs: it gets no first focus and needs no check. Its clicks reach
    // `OnClicked` with this id.
    CheckBox* const box = CheckBox::Create(controls_->window, caption, id);
    box->SetChecked(isChecked);
    return PlaceMeasured(box, LayoutLimitWidth | LayoutLimitHeight);
}

// Others

PushButton* FormGroup::AddButton(const String& caption, uint32_t id) {
    PushButton* const button = PushButton::Create(controls_->window, caption, id);
    // `Form` enables and relabels the button through this pointer, so a form should have one
    // button with this id; a later one would take its place.
    if (id == ConfirmId)
        controls_->confirmButton = button;
    return PlaceMeasured(button, LayoutLimitWidth | LayoutLimitHeight);
}

void FormGroup::AddImageButton(const String& caption, const char* picture, uint32_t id) {
    PlaceMeasured(Controls::ImageButton::Create(controls_->window, caption, Image::LoadFromPack(picture), id),
                  LayoutLimitWidth | LayoutLimitHeight);
}

void FormGroup::AddPicture(const char* name) {
    const Ref<Image> picture = Image::LoadFromPack(name);
    if (!picture)
        return;
    // Whole numbers: a width of 65 pixels becomes 32.
    const Vector2i size{static_cast<int32_t>(picture->GetWidth()) / 2,
                        static_cast<int32_t>(picture->GetHeight()) / 2};
    BoxLayout* const column = box_->AddBoxLayout(Orientation::Vertical);
    column->stretch = {0, 0};
    column->AddWindow(*Controls::ImageBox::Create(controls_->window, picture), size, {0, 0});
}

void FormGroup::AddWindow(const WindowHandle& window, Vector2i size, Stretch stretch) {
    // The flag is for `AddLastRow`, and the box must stretch as well to pass the spare height on
    // to the window. A growing window therefore belongs in a box, not in a table.
    if (stretch.vertical > 0) {
        controls_->hasGrowingWindow = true;
        box_->stretch.vertical = 1;
    }
    Place(window, size, stretch, LayoutFill);
}

void FormGroup::AddInput(const WindowHandle& window, Vector2i size, Stretch stretch) {
    // Listed before it is placed, in the same order as the fields. Unless it is an edit box,
    // `Form::Check` takes it as valid.
    controls_->inputs.push_back(window);
    AddWindow(window, size, stretch);
}

} // namespace UI::Dialogs
