#pragma once

#include "Core/Windows/Controls/ControlHost.h"
#include "Core/Windows/Controls/PropertyTableRow.h"

#include <functional>
#include <vector>

namespace Core::Windows::Controls {

struct PropertyTableColumn {
    Types::String title;
    int32_t width = 0; ///< for 96 DPI
};

class PropertyTableHandler {
public:
    /// Soon after it changed, once for any number of rows.
    virtual void SelectionChanged(PropertyTable& /*table*/) {}
    /// The user has set a value while several rows are selected: the others may want it, too.
    virtual void CellEdited(PropertyTable& /*table*/, PropertyTableRow& /*row*/, int32_t /*column*/) {}
    virtual void ContextMenu(PropertyTable& /*table*/, Vector2i /*screen*/) {}

protected:
    ~PropertyTableHandler() = default;
};

/// Rows of properties below titled columns. The table draws, sorts and edits them in place.
///
///     PropertyTable* const table = PropertyTable::Create(*this, this);
///     table->SetColumns({{GetPhrase(U"Common", U"Name"), 100}, {GetPhrase(U"Common", U"Width"), 60}}, true);
///     table->AddRow(std::make_unique<RegionRow>(region));
///
/// One column is the edit column: Left and Right move it, a click chooses it, and Enter edits the focused
/// row's cell in it. A double click edits, too.
///
/// Rows may be added and removed at any time. A cell that is being edited is left as it was when rows are
/// removed.
class PropertyTable : public ControlHost,
                      private Types::Property::InlineEditingHost,
                      private Types::PropertyHandler {
public:
    static PropertyTable* Create(const WindowHandle& parent, PropertyTableHandler* handler);

    explicit PropertyTable(PropertyTableHandler* handler) : handler_(handler) {}
    ~PropertyTable() override;

    // Columns. Widths are for 96 DPI.

    /// Sortable: a click on a title sorts by that column.
    void SetColumns(const std::vector<PropertyTableColumn>& columns, bool isSortable);
    int32_t GetColumnCount() const;
    int32_t GetColumnWidth(int32_t column) const;
    void SetColumnWidth(int32_t column, int32_t width);

    // Rows

    /// Around many changes: painting and sorting wait for the end. Calls nest.
    void BeginUpdate();
    void EndUpdate();

    template <typename T>
    T* AddRow(std::unique_ptr<T> row) {
        T* const added = row.get();
        Add(std::move(row));
        return added;
    }
    void RemoveRow(PropertyTableRow& row);
    void RemoveAllRows();
    void RedrawRow(const PropertyTableRow& row);
    /// In the order shown.
    void ForEachRow(const std::function<void(const PropertyTableRow&)>& function) const;

    // Order

    void SortByColumn(int32_t column);                    ///< upwards, now and after every change
    int32_t GetSortColumn() const { return sortColumn_; } ///< -1: none
    void MarkSortColumn(int32_t column);                  ///< only the mark in its title; -1: none

    // Selection

    PropertyTableRow* GetSelectedRow() const;          ///< the one that was added first, or null
    void SelectRow(const PropertyTableRow& row);       ///< alone, and brings it into view
    void SelectRowsById(std::vector<Types::Uuid> ids); ///< exactly these; the keys go on from the first one
    /// In the order shown. The function may remove any rows.
    void ForEachSelectedRow(const std::function<void(PropertyTableRow&)>& function);

    // Editing

    int32_t GetEditColumn() const { return editColumn_; }
    void SetEditColumn(int32_t column);
    void EnsureEditColumnVisible();
    void EditFocusedRow();
    /// Nothing when the cell can't be edited: it is empty or read-only, or several rows are selected and the
    /// row doesn't allow it.
    void BeginEditCell(PropertyTableRow& row, int32_t column);

    /// In the client area of the list, where the editors are. Empty for a column without width.
    Platform::Drawing::Rect GetCellPlace(const PropertyTableRow& row, int32_t column) const;

    void OnDestroy(Event& event) override;
    intptr_t DefaultProcedure(const Message& message) override;

protected:
    WindowHandle MakeControl() override;

private:
    friend class PropertyTableRow;
    class List;

    struct Edit {
        std::shared_ptr<PropertyTableRow> row; ///< lives as long as its editor, also when it is removed
        int32_t column = 0;
        Types::Property* property = nullptr; ///< null: nothing is edited
        bool isChanged = false;
    };

    Platform::Windows::Handle GetList() const { return GetControl().GetHandle(); }
    void FollowList(const Message& message);
    int MeasureRow() const;
    void DrawRow(const Message& message);
    void Rescale();
    void FitColumn(int32_t column);

    void Add(std::shared_ptr<PropertyTableRow> row);
    void CloseGaps();
    void NumberRows();
    PropertyTableRow* GetRow(int32_t index) const; ///< null when there is none

    void Sort();
    void SortSoon();
    void FollowChange(const PropertyTableRow& row, const Types::Property& property);

    void FollowSelection(const Message& message);
    void TellSelectionSoon();
    bool IsSelected(const PropertyTableRow& row) const;
    int32_t CountSelected() const;
    void ShowFocusedRow();

    bool PressKey(Platform::Windows::Key key);

    WindowHandle GetEditorParent() const override { return GetControl(); }
    void EditingEnded(Types::Property& property, bool isConfirmed) override;
    void PropertyChanged(Types::Property&) override { edit_.isChanged = true; } ///< the edited one
    Edit ForgetEdit();
    void FinishEdit();
    void DropEdit();

    PropertyTableHandler* handler_;
    /// As they were added. Null: removed in this update.
    std::vector<std::shared_ptr<PropertyTableRow>> rows_;
    bool isSortable_ = false;
    int32_t sortColumn_ = -1;
    int32_t editColumn_ = 0;
    Edit edit_;
    uint32_t dpi_ = 96; ///< that the columns' widths are for

    int32_t updates_ = 0;     ///< that have begun and not ended
    bool hasGaps_ = false;    ///< rows were removed in this update
    bool isSortOwed_ = false; ///< at the end of the update or of the editing
    bool isShowOwed_ = false; ///< the focused row, at the end of the update
    bool isSortPosted_ = false;
    bool isSelectionPosted_ = false;
};

} // namespace Core::Windows::Controls
