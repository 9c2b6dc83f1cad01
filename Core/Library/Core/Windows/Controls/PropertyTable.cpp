#include "Core/Windows/Controls/PropertyTable.h"

#include "Core/Windows/Controls/EditableList.h"
#include "Platform/Controls/ListView.h"

#include <algorithm>
#include <utility>

namespace Core::Windows::Controls {

namespace ListView = Platform::Controls::ListView;
using Platform::Controls::ControlCode;
using Platform::Controls::Notice;
using Platform::Drawing::Rect;
using Platform::Windows::Code;
using Platform::Windows::Key;
using Types::Property;

namespace {

// For 96 DPI
constexpr int NarrowestFit = 20;
constexpr int RowMargins = 4; ///< above and below the text together

PropertyTableRow* ToRow(void* pointer) {
    return static_cast<PropertyTableRow*>(pointer);
}

/// Rows without a property there come first.
int Compare(const PropertyTableRow& first, const PropertyTableRow& second, int32_t column) {
    const Property* const a = first.GetProperty(column);
    const Property* const b = second.GetProperty(column);
    return a && b ? a->Compare(*b) : int{a != nullptr} - int{b != nullptr};
}

} // namespace

/// What the table wants to know before its list does.
class PropertyTable::List : public EditableList {
public:
    explicit List(PropertyTable& table) : EditableList([&table] { table.FinishEdit(); }), table_(table) {}

protected:
    intptr_t HandleMessage(const Message& message) override {
        switch (message.code) {
        case Code::KeyDown:
            if (table_.PressKey(message.key))
                return 0;
            break;
        case Code::LeftDown:
            if (const ListView::Cell cell = ListView::FindCell(handle_, message.point); cell.column >= 0)
                table_.SetEditColumn(cell.column);
            break;
        case ControlCode::DividerDoubleClicked:
            table_.FitColumn(static_cast<int32_t>(message.value));
            return 0;
        default:
            break;
        }
        return EditableList::HandleMessage(message);
    }

private:
    PropertyTable& table_;
};

// The window

PropertyTable* PropertyTable::Create(const WindowHandle& parent, PropertyTableHandler* handler) {
    return Window::Create(std::make_unique<PropertyTable>(handler), parent, U"",
                          WindowFlags::Child | WindowFlags::Plain);
}

PropertyTable::~PropertyTable() {
    for (const auto& row : rows_)
        if (row)
            row->table_ = nullptr;
}

WindowHandle PropertyTable::MakeControl() {
    dpi_ = GetDpi();
    const Platform::Windows::Handle list = ListView::Create(handle_);
    SubClassWindow::Wrap(std::make_unique<List>(*this), list);
    return list;
}

void PropertyTable::OnDestroy(Event& event) {
    DropEdit();
    ControlHost::OnDestroy(event);
}

intptr_t PropertyTable::DefaultProcedure(const Message& message) {
    switch (message.code) {
    case ControlCode::DrawRow:
        DrawRow(message);
        return 0;
    case ControlCode::MeasureRow:
        return MeasureRow();
    case Code::Command:
        FollowList(message);
        return 0;
    case Code::ContextMenu:
        if (handler_)
            handler_->ContextMenu(*this, {message.screen.x, message.screen.y});
        return 0;
    case Code::DpiChangedBeforeParent:
        Rescale();
        break;
    default:
        break;
    }
    return ControlHost::DefaultProcedure(message);
}

void PropertyTable::FollowList(const Message& message) {
    switch (message.notification) {
    case Notice::SelectionChanged:
        FollowSelection(message);
        break;
    case Notice::DoubleClicked: {
        const ListView::Cell cell = ListView::FindCell(GetList(), message.point);
        if (PropertyTableRow* const row = GetRow(cell.row))
            BeginEditCell(*row, cell.column);
        break;
    }
    case Notice::ColumnClicked:
        if (isSortable_)
            SortByColumn(static_cast<int32_t>(message.value));
        break;
    case Notice::DragBegun: {
        PropertyTableRow* const row = GetRow(static_cast<int32_t>(message.value));
        if (auto item = row ? row->GetDragItem() : nullptr)
            GetControlObject(GetControl())->StartDrag(std::move(item));
        break;
    }
    default:
        break;
    }
}

// Columns

void PropertyTable::SetColumns(const std::vector<PropertyTableColumn>& columns, bool isSortable) {
    const WindowHandle self = *this;
    FinishEdit();
    if (!self.Exists())
        return;
    const auto count = static_cast<int32_t>(columns.size());
    while (GetColumnCount() > std::max(count, 1))
        ListView::RemoveLastColumn(GetList());
    while (GetColumnCount() < count)
        ListView::AddColumn(GetList(), {}, 0);
    for (int32_t i = 0; i < count; ++i) {
        ListView::SetColumnTitle(GetList(), i, columns[static_cast<size_t>(i)].title.ToStdString());
        SetColumnWidth(i, columns[static_cast<size_t>(i)].width);
    }
    isSortable_ = isSortable;
    sortColumn_ = -1;
    MarkSortColumn(-1);
    editColumn_ = std::clamp(editColumn_, 0, std::max(count - 1, 0));
}

int32_t PropertyTable::GetColumnCount() const {
    return ListView::CountColumns(GetList());
}

int32_t PropertyTable::GetColumnWidth(int32_t column) const {
    const auto dpi = static_cast<int32_t>(dpi_);
    return (ListView::GetColumnWidth(GetList(), column) * 96 + dpi / 2) / dpi;
}

void PropertyTable::SetColumnWidth(int32_t column, int32_t width) {
    ListView::SetColumnWidth(GetList(), column, Theme::Scale(width, static_cast<int>(dpi_)));
}

/// What the user has made of the widths stays, so they are scaled from pixels to pixels.
void PropertyTable::Rescale() {
    FinishEdit();
    const auto before = static_cast<int32_t>(std::exchange(dpi_, GetDpi()));
    const auto now = static_cast<int32_t>(dpi_);
    for (int32_t i = 0; i < GetColumnCount(); ++i) {
        const int32_t width = ListView::GetColumnWidth(GetList(), i);
        ListView::SetColumnWidth(GetList(), i, (width * now + before / 2) / before);
    }
}

void PropertyTable::FitColumn(int32_t column) {
    if (rows_.empty())
        return;
    Canvas canvas(static_cast<int>(dpi_));
    canvas.SetFont(Font::System(canvas.Dpi()));
    PaintContext context(canvas);
    int32_t width = Theme::Scale(NarrowestFit, canvas.Dpi());
    for (const auto& row : rows_)
        if (row)
            width = std::max(width, row->MeasureCell(context, column));
    ListView::SetColumnWidth(GetList(), column, width);
}

// Rows

void PropertyTable::BeginUpdate() {
    if (updates_++ == 0)
        ListView::SetPainting(GetList(), false);
}

void PropertyTable::EndUpdate() {
    if (--updates_ > 0)
        return;
    if (std::exchange(hasGaps_, false))
        CloseGaps();
    ListView::SetPainting(GetList(), true);
    const bool isShowOwed = std::exchange(isShowOwed_, false);
    if (isSortOwed_)
        Sort();
    else if (isShowOwed)
        ShowFocusedRow();
}

void PropertyTable::Add(std::shared_ptr<PropertyTableRow> row) {
    row->table_ = this;
    row->number_ = static_cast<uint32_t>(rows_.size());
    row->index_ = ListView::InsertRow(GetList(), ListView::CountRows(GetList()), row.get());
    rows_.push_back(std::move(row));
    Sort();
}

/// Its place stays until the end of the update: so each removal takes the same short time.
void PropertyTable::RemoveRow(PropertyTableRow& row) {
    if (row.table_ != this)
        return;
    const std::shared_ptr<PropertyTableRow> removed = rows_[row.number_];
    DropEdit();
    if (removed->table_ != this)
        return;
    BeginUpdate();
    if (IsSelected(*removed))
        TellSelectionSoon();
    ListView::ClearRow(GetList(), removed->index_);
    rows_[removed->number_] = nullptr;
    removed->table_ = nullptr;
    hasGaps_ = true;
    EndUpdate();
}

void PropertyTable::CloseGaps() {
    std::erase(rows_, nullptr);
    for (uint32_t i = 0; i < rows_.size(); ++i)
        rows_[i]->number_ = i;
    ListView::RemoveClearedRows(GetList());
    NumberRows();
}

void PropertyTable::RemoveAllRows() {
    DropEdit();
    if (CountSelected() > 0)
        TellSelectionSoon();
    ListView::RemoveAllRows(GetList());
    hasGaps_ = false;
    const auto removed = std::exchange(rows_, {});
    for (const auto& row : removed)
        if (row)
            row->table_ = nullptr;
}

void PropertyTable::NumberRows() {
    for (int32_t i = 0; PropertyTableRow* const row = GetRow(i); ++i)
        row->index_ = i;
}

PropertyTableRow* PropertyTable::GetRow(int32_t index) const {
    return ToRow(ListView::GetRow(GetList(), index));
}

void PropertyTable::ForEachRow(const std::function<void(const PropertyTableRow&)>& function) const {
    for (int32_t i = 0; const PropertyTableRow* const row = GetRow(i); ++i)
        function(*row);
}

void PropertyTable::RedrawRow(const PropertyTableRow& row) {
    if (row.table_ == this)
        ListView::RedrawRow(GetList(), row.index_);
}

Rect PropertyTable::GetCellPlace(const PropertyTableRow& row, int32_t column) const {
    return ListView::GetCellPlace(GetList(), row.index_, column);
}

int PropertyTable::MeasureRow() const {
    Canvas canvas(static_cast<int>(GetDpi()));
    canvas.SetFont(Font::System(canvas.Dpi()));
    return canvas.LineHeight() + Theme::Scale(RowMargins, canvas.Dpi());
}

void PropertyTable::DrawRow(const Message& message) {
    const PropertyTableRow* const row = ToRow(message.pointer);
    if (!row)
        return;
    PaintContext context(*message.canvas);
    row->Draw(context, message.rect,
              {(message.notification & Platform::Controls::RowSelected) != 0,
               (message.notification & Platform::Controls::RowFocused) != 0, GetControl().HasFocus()});
}

// Order

void PropertyTable::SortByColumn(int32_t column) {
    if (column != sortColumn_)
        MarkSortColumn(column);
    sortColumn_ = column;
    Sort();
}

void PropertyTable::MarkSortColumn(int32_t column) {
    ListView::SetSortMark(GetList(), column);
}

/// Under an open editor the rows stay where they are.
void PropertyTable::Sort() {
    isSortOwed_ = sortColumn_ >= 0 && (updates_ > 0 || edit_.property);
    if (isSortOwed_ || sortColumn_ < 0)
        return;
    ListView::Sort(GetList(), sortColumn_, [](void* first, void* second, int column) {
        return Compare(*ToRow(first), *ToRow(second), column);
    });
    NumberRows();
    ShowFocusedRow();
}

void PropertyTable::SortSoon() {
    if (std::exchange(isSortPosted_, true))
        return;
    Post([this] {
        isSortPosted_ = false;
        Sort();
    });
}

void PropertyTable::FollowChange(const PropertyTableRow& row, const Property& property) {
    if (sortColumn_ >= 0 && row.GetProperty(sortColumn_) == &property)
        SortSoon();
    RedrawRow(row);
}

// Selection

void PropertyTable::FollowSelection(const Message& message) {
    const auto& change = *static_cast<const ListView::Change*>(message.pointer);
    if (!((change.before ^ change.now) & ListView::Selected))
        return;
    TellSelectionSoon();
    if (change.now & ListView::Selected)
        ToRow(change.row)->OnSelected();
    else
        ToRow(change.row)->OnDeselected();
}

void PropertyTable::TellSelectionSoon() {
    if (!handler_ || std::exchange(isSelectionPosted_, true))
        return;
    Post([this] {
        isSelectionPosted_ = false;
        handler_->SelectionChanged(*this);
    });
}

bool PropertyTable::IsSelected(const PropertyTableRow& row) const {
    return ListView::GetState(GetList(), row.index_) & ListView::Selected;
}

int32_t PropertyTable::CountSelected() const {
    return ListView::CountSelected(GetList());
}

PropertyTableRow* PropertyTable::GetSelectedRow() const {
    const auto found =
        std::ranges::find_if(rows_, [this](const auto& row) { return row && IsSelected(*row); });
    return found == rows_.end() ? nullptr : found->get();
}

void PropertyTable::SelectRow(const PropertyTableRow& row) {
    constexpr uint32_t Both = ListView::Selected | ListView::Focused;
    for (int32_t i = 0; i < ListView::CountRows(GetList()); ++i)
        ListView::SetState(GetList(), i, i == row.index_ ? Both : 0, Both);
    ShowFocusedRow();
}

void PropertyTable::SelectRowsById(std::vector<Types::Uuid> ids) {
    std::ranges::sort(ids);
    for (const auto& row : rows_) {
        if (!row)
            continue;
        const Types::Uuid id = row->GetId();
        const bool isWanted = !id.IsNil() && std::ranges::binary_search(ids, id);
        ListView::SetState(GetList(), row->index_, isWanted ? ListView::Selected : 0u, ListView::Selected);
    }
    if (const PropertyTableRow* const first = GetSelectedRow()) {
        ListView::SetState(GetList(), first->index_, ListView::Focused, ListView::Focused);
        ShowFocusedRow();
    }
}

void PropertyTable::ForEachSelectedRow(const std::function<void(PropertyTableRow&)>& function) {
    std::vector<std::shared_ptr<PropertyTableRow>> selected;
    for (int32_t i = -1; (i = ListView::FindNext(GetList(), i, ListView::Selected)) >= 0;)
        selected.push_back(GetRow(i)->shared_from_this());
    for (const auto& row : selected)
        if (row->table_ == this)
            function(*row);
}

void PropertyTable::ShowFocusedRow() {
    isShowOwed_ = updates_ > 0;
    if (!isShowOwed_)
        ListView::ScrollToRow(GetList(), ListView::FindNext(GetList(), -1, ListView::Focused));
}

// Editing

void PropertyTable::SetEditColumn(int32_t column) {
    if (column == editColumn_)
        return;
    editColumn_ = column;
    GetControl().Repaint();
    EnsureEditColumnVisible(); // Scrolling ends an edit, and that may close the window.
}

/// Its left part, when it is wider than the list.
void PropertyTable::EnsureEditColumnVisible() {
    const Rect cell = ListView::GetCellPlace(GetList(), 0, editColumn_);
    const int32_t beyond = cell.right - GetControl().GetClientSize().x;
    ListView::Scroll(GetList(), {std::min(cell.left, std::max(beyond, 0)), 0});
}

bool PropertyTable::PressKey(Key key) {
    switch (key) {
    case Key::Left:
        SetEditColumn(std::max(editColumn_ - 1, 0));
        return true;
    case Key::Right:
        SetEditColumn(std::min(editColumn_ + 1, std::max(GetColumnCount() - 1, 0)));
        return true;
    case Key::Enter:
        Platform::Windows::DropCharacters(); // else the editor gets them
        EditFocusedRow();
        return true;
    default:
        return false;
    }
}

void PropertyTable::EditFocusedRow() {
    if (PropertyTableRow* const row = GetRow(ListView::FindNext(GetList(), -1, ListView::Focused)))
        BeginEditCell(*row, editColumn_);
}

/// While the editor opens, others lose the focus, or a dialog runs: anything may be gone afterwards.
void PropertyTable::BeginEditCell(PropertyTableRow& row, int32_t column) {
    Property* const property = row.GetProperty(column);
    if (!property || property->IsReadOnly() || (CountSelected() != 1 && !row.AllowsMultipleEdit(column)))
        return;
    const WindowHandle self = *this;
    const auto edited = row.shared_from_this();
    GetControl().SetFocus();
    if (!self.Exists() || edited->table_ != this)
        return;
    ListView::ScrollToRow(GetList(), edited->index_);
    SetEditColumn(column);
    EnsureEditColumnVisible();

    edit_ = {edited, column, property};
    property->AddHandler(*this);
    const bool isOpen = property->BeginEdit(*this, ToRectangle(GetCellPlace(*edited, column)));
    if (!isOpen && self.Exists() && edit_.row == edited)
        EditingEnded(*property, edit_.isChanged); // by a dialog
}

void PropertyTable::EditingEnded(Property&, bool isConfirmed) {
    const Edit ended = ForgetEdit();
    if (isConfirmed && handler_ && CountSelected() > 1)
        handler_->CellEdited(*this, *ended.row, ended.column);
}

PropertyTable::Edit PropertyTable::ForgetEdit() {
    const Edit ended = std::exchange(edit_, {});
    if (ended.property)
        ended.property->RemoveHandler(*this);
    const bool mayHaveMoved = ended.property && ended.column == sortColumn_;
    if (isSortOwed_ || mayHaveMoved)
        SortSoon();
    return ended;
}

/// The editor takes what is typed, as always when it loses the focus. Whoever is told may close the window.
void PropertyTable::FinishEdit() {
    if (!edit_.property)
        return;
    const WindowHandle self = *this;
    GetControl().SetFocus();
    if (self.Exists())
        DropEdit();
}

void PropertyTable::DropEdit() {
    if (edit_.property)
        edit_.property->EndEdit();
    ForgetEdit(); // A dialog can't be closed: what it gives belongs to nobody.
}

} // namespace Core::Windows::Controls
