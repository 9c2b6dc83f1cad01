#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "UI/Dialogs/CoordinateFields.h"

#include <vector>

namespace UI::Dialogs {

using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Composite::Vector3f;
using Core::Windows::BoxLayout;
using Core::Windows::TableLayout;
using Core::Windows::Vector2i;
using Core::Windows::WindowHandle;
using Core::Windows::Controls::CheckBox;
using Core::Windows::Controls::ComboBox;
using Core::Windows::Controls::EditBox;
using Core::Windows::Controls::PushButton;
using Core::Windows::Controls::Static;

/// Those of a form's own buttons and check boxes begin at 100.
enum FormCommand : uint32_t { ConfirmId = 1, CancelId = 2 };

/// What a form knows about its controls.
struct FormControls {
    const WindowHandle& window;
    Core::Windows::Controls::EditBoxHandler* editBoxHandler;
    Core::Windows::Controls::ComboBoxHandler* comboBoxHandler;

    std::vector<WindowHandle> inputs{};  ///< the first one has the focus at first
    PushButton* confirmButton = nullptr; ///< none in forms that only inform
    bool hasGrowingWindow = false;       ///< that takes all height which is left over
};

/// Where a form's controls are added: one after another in a row or a column, or cell by cell in a table.
/// Fields in a column are as wide as it is. All lengths are for 96 DPI.
class FormGroup {
public:
    using Kind = Core::Types::Expression::Kind;
    using Formatter = Core::Windows::Controls::EditBoxFormatter;
    using Stretch = Core::Windows::LayoutItem::Stretch;

    static constexpr int32_t FieldWidth = 75;
    static constexpr int32_t ChoiceWidth = 100;
    static constexpr int32_t Gap = 6;

    /// A column.
    FormGroup(FormControls& controls, BoxLayout& box) : controls_(&controls), box_(&box) {}

    FormGroup AddRow(uint32_t spacing = 6); ///< in a table only into the second column
    FormGroup AddColumn();
    FormGroup AddTable(uint32_t columns, uint32_t rows);
    void SkipCell(); ///< of a table
    void AddGap(int32_t length = Gap);
    void AddFiller(); ///< in a row: what follows stands at the right

    /// In a column: for one field, which stands below its label.
    FormGroup AddLabelled(const String& label);

    /// For buttons, at the bottom of a column.
    FormGroup AddLastRow(int32_t gap = Gap);
    /// A last row with one button that confirms and one that cancels.
    void AddButtons(const String& confirm);
    /// The same for forms that something else confirms.
    void AddCancelButton();

    Static* AddLabel(const String& text, uint32_t flags = 0);
    /// In lines of this share of its length. There is room for so many lines, and always for all of the text.
    Static* AddWrappedText(const String& text, float share, int32_t lines, uint32_t flags = 0);
    EditBox* AddText(const String& text, int32_t width = FieldWidth);
    /// To look at and to copy.
    EditBox* AddReadOnlyText(const String& text, int32_t width = FieldWidth);
    EditBox* AddInteger(int32_t value, int32_t minimum, int32_t maximum, int32_t width = FieldWidth);
    EditBox* AddMeasure(float value, Kind kind, int32_t width = FieldWidth);
    EditBox* AddFormatted(const String& text, Ref<Formatter> formatter, int32_t width = FieldWidth);
    /// The label before the first one is the caller's.
    CoordinateFields AddCoordinates(const Vector3f& value, Kind kind, int32_t width = FieldWidth);
    ComboBox* AddComboBox(int32_t width = ChoiceWidth);
    CheckBox* AddCheckBox(const String& caption, uint32_t id, bool isChecked);
    PushButton* AddButton(const String& caption, uint32_t id);
    /// With a picture of the asset pack above its caption.
    void AddImageButton(const String& caption, const char* picture, uint32_t id);
    /// Of the asset pack, at half its size, so that it is sharp at 192 DPI. A missing one leaves no gap.
    void AddPicture(const char* name);
    /// Anything else.
    void AddWindow(const WindowHandle& window, Vector2i size, Stretch stretch);
    /// The same for what the user fills in.
    void AddInput(const WindowHandle& window, Vector2i size, Stretch stretch);

private:
    FormGroup(FormControls& controls, TableLayout& table, uint32_t columns)
        : controls_(&controls), table_(&table), columns_(columns) {}

    Core::Windows::LayoutWindowItem* Place(const WindowHandle& window, Vector2i size, Stretch stretch,
                                           uint32_t alignment);
    template <typename Control>
    Control* PlaceMeasured(Control* control, uint32_t alignment);
    EditBox* PlaceField(EditBox* field, int32_t width);

    FormControls* controls_;
    BoxLayout* box_ = nullptr;
    TableLayout* table_ = nullptr; ///< in place of a box
    uint32_t columns_ = 0;
    uint32_t cell_ = 0; ///< the next one, row after row
};

} // namespace UI::Dialogs
