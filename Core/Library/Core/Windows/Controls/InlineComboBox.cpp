#include "Core/Windows/Controls/InlineComboBox.h"

#include <algorithm>

namespace Core::Windows::Controls {
namespace {

constexpr int Margins = 8; ///< above and below the text together

/// It may be higher than the cell, and stands over the neighbours then.
Rectangle FindPlace(const WindowHandle& box, const Rectangle& cell) {
    const int dpi = static_cast<int>(box.GetDpi());
    Canvas canvas(dpi);
    canvas.SetFont(Font::System(dpi));
    const int height = std::max(canvas.LineHeight() + Theme::Scale(Margins, dpi), cell.GetHeight());
    const int top = cell.top - (height - cell.GetHeight()) / 2;
    return {cell.left, top, cell.right, top + height - 1, cell.valid};
}

} // namespace

bool InlineComboBox::Open(InlineEditor::Host& host, const Rectangle& cell, bool isSorted, const Fill& fill) {
    ComboBox* const box = ComboBox::Create(host.GetEditorParent(), this, isSorted);
    if (!box)
        return false;
    fill(*box);
    editor_.Open(host, *box, FindPlace(*box, cell));
    box->OpenList();
    return true;
}

/// Whoever is told of the new value may end the editing, and delete the property.
void InlineComboBox::OnListClosed(ComboBox& box, bool byChoice) {
    const WindowHandle opened = box;
    const Take take = take_;
    const ComboBoxItem* const item = byChoice ? box.GetSelectedItem() : nullptr;
    if (item)
        take(*item);
    if (opened.Exists())
        editor_.Close(item);
}

} // namespace Core::Windows::Controls
