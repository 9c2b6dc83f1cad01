/*
 * Draws a row as a grey title above a line along its bottom edge, with a focus rectangle when it
 * is selected.
 */
#include "Core/Windows/Controls/PropertyTableSectionRow.h"

#include "Core/Windows/Controls/PropertyTable.h"

namespace Core::Windows::Controls {

using Platform::Drawing::Rect;

void PropertyTableSectionRow::Draw(PaintContext& context, const Rect& row, Look look) const {
    constexpr int Indent = 12;
    const int dpi = context.canvas.Dpi();
    const int line = row.bottom - Theme::LineWidth(dpi);
    context.canvas.Fill(row, Theme::Window);
    context.canvas.Line({row.left + 1, line}, {row.right, line}, Theme::Border);
    context.canvas.SetTextColor(Theme::GreyText);
    context.DrawText(title_,
                     {row.left + Theme::Scale(Indent, dpi), row.top + 1, row.right - 1, line - 1, true});
    // The row has no cells of its own, but the table still has a place for it in the edit column.
    // This needs GetTable(), so the row must be in a table.
    if (look.isSelected)
        context.canvas.FocusRectangle(GetTable()->GetCellPlace(*this, GetTable()->GetEditColumn()));
}

} // namespace Core::Windows::Controls
