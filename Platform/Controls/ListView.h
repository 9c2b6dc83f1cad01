#pragma once

#include "Platform/Controls/Control.h"

/// A table: a header with columns, and rows that carry one pointer each and are drawn by the parent
/// (ControlCode::DrawRow, MeasureRow). Any number of rows can be selected; one of them, or another, is the
/// focused one, where the keys act. Children, such as in-place editors, lie above the rows.
///
/// Also what the program does to selection and focus comes as Notice::SelectionChanged, once for each row.
/// Every scrolling by the user comes as Code::Scrolled.
namespace Platform::Controls::ListView {

/// Of a row.
enum State : uint32_t { Selected = 1, Focused = 2 };

struct Change {
    int index = 0;
    void* row = nullptr;
    uint32_t before = 0; ///< State
    uint32_t now = 0;
};

Handle Create(Handle parent, uint32_t id = 0);

// Columns; widths in pixels. They are removed from the end, and the first one always stays.
int AddColumn(Handle list, std::string title, int width);
void RemoveLastColumn(Handle list);
int CountColumns(Handle list);
void SetColumnTitle(Handle list, int column, std::string title);
void SetColumnWidth(Handle list, int column, int width);
int GetColumnWidth(Handle list, int column);
void SetSortMark(Handle list, int column); ///< a small arrow; -1: none

// Rows
int InsertRow(Handle list, int index, void* row); ///< gives the index; past the end counts as the end
void RemoveRow(Handle list, int index);           ///< notifies nobody; the focus goes to the next one
void RemoveAllRows(Handle list);
/// For many at once: a cleared row carries null and isn't selected. All of them are removed together.
void ClearRow(Handle list, int index);
void RemoveClearedRows(Handle list);
int CountRows(Handle list);
void* GetRow(Handle list, int index); ///< null when there is none
void RedrawRow(Handle list, int index);
void SetPainting(Handle list, bool painting); ///< false while many changes are made

/// Negative, zero or positive, as `first` stands before, with or behind `second`.
using Comparison = std::function<int(void* first, void* second, int column)>;
/// Equal rows keep their order; selection and focus stay with their rows.
void Sort(Handle list, int column, const Comparison& compare);

// Selection and focus
void SetState(Handle list, int index, uint32_t state, uint32_t mask); ///< index -1: all rows
uint32_t GetState(Handle list, int index);
int FindNext(Handle list, int after, uint32_t state); ///< with all of `state`; from -1. -1: none
int CountSelected(Handle list);

// Places, in the client area; outside it, also negative, for what is scrolled away
Rect GetRowPlace(Handle list, int index);
Rect GetCellPlace(Handle list, int index, int column);
struct Cell {
    int row = -1;
    int column = -1;
};
Cell FindCell(Handle list, Point point); ///< -1 where there is none; the header is no row
void ScrollToRow(Handle list, int index);
void Scroll(Handle list, Point by); ///< in pixels

} // namespace Platform::Controls::ListView
