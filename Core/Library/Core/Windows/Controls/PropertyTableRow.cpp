/*
 * Draws a table row cell by cell and passes on what its properties report. For drawing, the table
 * gives each cell's place and the row's own GetProperty its content. A property's call for a
 * redraw or about a change goes the other way, to the table, and is dropped while table_ is null.
 * Draw has no such check, so it needs a row that is in a table.
 */
#include "Core/Windows/Controls/PropertyTableRow.h"

#include "Core/Windows/Controls/EditableList.h"
#include "Core/Windows/Controls/PropertyTable.h"

namespace Core::Windows::Controls {

using Platform::Drawing::Rect;
using Types::Property;

namespace {

Platform::Drawing::Color GetTextColor(const Property& property, bool isHighlighted) {
    return isHighlighted ? Theme::HighlightText : property.IsReadOnly() ? Theme::GreyText : Theme::Text;
}

/// It can be seen on the highlight, too.
void DrawFocus(Canvas& canvas, const Rect& cell) {
    canvas.FocusRectangle(cell);
    canvas.Frame(cell.Shrunk(Theme::LineWidth(canvas.Dpi())), Theme::Window);
}

} // namespace

// The margin is scaled first and then doubled, so both sides get the same rounded width.
int32_t PropertyTableRow::MeasureCell(PaintContext& context, int32_t column) const {
    const Property* const property = GetProperty(column);
    return property ? property->MeasureValue(context) + 2 * Theme::Scale(ValueMargin, context.canvas.Dpi())
                    : 0;
}

void PropertyTableRow::Draw(PaintContext& context, const Rect& row, Look look) const {
    context.canvas.Fill(row, Theme::Window);
    for (int32_t column = 0; column < table_->GetColumnCount(); ++column) {
        const Rect cell = table_->GetCellPlace(*this, column);
        const bool isEditColumn = column == table_->GetEditColumn();
        const bool isHighlighted = look.isSelected && look.isListActive && isEditColumn;
        // Nothing has been saved yet, so skipping here keeps Save and Restore in pairs.
        if (cell.IsEmpty())
            continue;
        context.canvas.Save();
        context.canvas.Clip(cell);
        // With three columns and edit column 1, an active list shows cell 1 of a selected row in
        // Highlight, and cells 0 and 2 in SelectionWithoutFocus.
        if (look.isSelected)
            context.canvas.Fill(cell, isHighlighted ? Theme::Highlight : Theme::SelectionWithoutFocus);
        // After the fill, which would cover it.
        if (look.isFocused && isEditColumn)
            DrawFocus(context.canvas, cell);
        if (const Property* const property = GetProperty(column)) {
            context.canvas.SetTextColor(GetTextColor(*property, isHighlighted));
            property->DrawValue(context, GetValuePlace(cell, context.canvas.Dpi()));
        }
        context.canvas.Restore();
    }
}

void PropertyTableRow::PropertyRedraw(Property&) {
    if (table_)
        table_->RedrawRow(*this);
}

void PropertyTableRow::PropertyChanged(Property& property) {
    if (table_)
        table_->FollowChange(*this, property);
}

} // namespace Core::Windows::Controls
