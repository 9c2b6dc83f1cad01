#include "Core/Windows/Controls/PropertyList.h"

#include "Core/Windows/Controls/EditableList.h"
#include "Platform/Controls/ListBox.h"

#include <algorithm>
#include <utility>

namespace Core::Windows::Controls {

namespace ListBox = Platform::Controls::ListBox;
using Platform::Controls::ControlCode;
using Platform::Controls::Notice;
using Platform::Drawing::Rect;
using Platform::Windows::Code;
using Platform::Windows::Key;
using Types::Property;
using Types::String;

namespace {

constexpr int RowMargins = 3; ///< above and below the text together, with the line; for 96 DPI

} // namespace

struct PropertyList::Item {
    String title;                      ///< of a heading
    Property* property = nullptr;      ///< null: a heading
    std::unique_ptr<Property> owned{}; ///< the same, unless somebody else owns it
};

PropertyList* PropertyList::Create(const WindowHandle& parent, PropertyListHandler* handler) {
    return Window::Create(std::make_unique<PropertyList>(handler), parent, U"",
                          WindowFlags::Child | WindowFlags::Plain);
}

PropertyList::PropertyList(PropertyListHandler* handler) : handler_(handler) {}

PropertyList::~PropertyList() {
    for (const auto& item : items_)
        if (item->property)
            item->property->RemoveHandler(*this);
}

WindowHandle PropertyList::MakeControl() {
    const Platform::Windows::Handle list = ListBox::Create(handle_);
    SubClassWindow::Wrap(std::make_unique<EditableList>([this] { FinishEdit(); }), list);
    return list;
}

void PropertyList::OnFocusChanged(Event& event) {
    if (ListBox::GetSelection(GetList()) < 0) {
        const auto first = std::ranges::find_if(items_, [](const auto& item) { return item->property; });
        if (first != items_.end())
            ListBox::Select(GetList(), static_cast<int>(first - items_.begin()));
    }
    ControlHost::OnFocusChanged(event);
}

void PropertyList::OnDestroy(Event& event) {
    if (edited_)
        edited_->EndEdit();
    ControlHost::OnDestroy(event);
}

intptr_t PropertyList::DefaultProcedure(const Message& message) {
    switch (message.code) {
    case ControlCode::DrawRow:
        DrawRow(message);
        return 0;
    case ControlCode::KeyInList:
        if (message.key != Key::Enter)
            return 0;
        Platform::Windows::DropCharacters(); // else the editor gets them
        EditSelected();
        return 1;
    case Code::Command:
        if (message.notification == Notice::DoubleClicked)
            EditSelected();
        else if (message.notification == Notice::SelectionChanged && handler_)
            handler_->OnPropertySelected(*this, GetSelectedProperty());
        return 0;
    case Code::DpiChangedBeforeParent:
        FinishEdit();
        MeasureSoon();
        break;
    default:
        break;
    }
    return ControlHost::DefaultProcedure(message);
}

// Rows

void PropertyList::AddHeading(String title) {
    Add({std::move(title)});
}

void PropertyList::AddProperty(Property& property) {
    property.AddHandler(*this);
    Add({nullptr, &property});
}

void PropertyList::AddProperty(std::unique_ptr<Property> property) {
    property->AddHandler(*this);
    Property* const added = property.get();
    Add({nullptr, added, std::move(property)});
}

void PropertyList::Add(Item item) {
    items_.push_back(std::make_unique<Item>(std::move(item)));
    ListBox::AddRow(GetList(), items_.back().get());
    MeasureSoon();
}

Property* PropertyList::GetSelectedProperty() const {
    const auto* const item =
        static_cast<const Item*>(ListBox::GetRow(GetList(), ListBox::GetSelection(GetList())));
    return item ? item->property : nullptr;
}

// Columns

/// Once for any number of changes, and before the rows are painted.
void PropertyList::MeasureSoon() {
    if (std::exchange(isMeasureOwed_, true))
        return;
    Post([this] { Measure(); });
}

void PropertyList::Measure() {
    if (!std::exchange(isMeasureOwed_, false))
        return;
    Canvas canvas(static_cast<int>(GetDpi()));
    canvas.SetFont(Font::System(canvas.Dpi()));
    PaintContext context(canvas);
    nameWidth_ = 0;
    valueWidth_ = 0;
    for (const auto& item : items_) {
        const String& text = item->property ? item->property->GetName() : item->title;
        nameWidth_ = std::max(nameWidth_, MeasureText(canvas, text).x);
        if (item->property)
            valueWidth_ = std::max(valueWidth_, item->property->MeasureValue(context));
    }
    const int side = Theme::Scale(ValueMargin, canvas.Dpi());
    nameWidth_ += 2 * side + MeasureText(canvas, U"   ").x;
    valueWidth_ += 2 * side;
    ListBox::SetRowHeight(GetList(), canvas.LineHeight() + Theme::Scale(RowMargins, canvas.Dpi()));
    ListBox::SetContentWidth(GetList(), nameWidth_ + valueWidth_);
}

// Painting

void PropertyList::DrawRow(const Message& message) const {
    const Item& item = *static_cast<const Item*>(message.pointer);
    const Property* const property = item.property;
    const bool isSelected = message.notification & Platform::Controls::RowSelected;
    const bool isFocused = message.notification & Platform::Controls::RowFocused;
    const Rect& row = message.rect;
    Canvas& canvas = *message.canvas;
    const int line = Theme::LineWidth(canvas.Dpi());
    const Rect name{row.left, row.top, row.left + nameWidth_ - line, row.bottom - line};

    canvas.Fill(row, property ? Theme::Window : Theme::Face);
    if (isSelected && property)
        canvas.Fill(name, isFocused ? Theme::Highlight : Theme::SelectionWithoutFocus);
    else if (isSelected)
        canvas.FocusRectangle(name);
    canvas.Line({name.right, row.top}, {name.right, row.bottom}, Theme::Face);
    canvas.Line({row.left, name.bottom}, {row.right, name.bottom}, Theme::Face);

    PaintContext context(canvas);
    canvas.SetTextColor(isFocused && property ? Theme::HighlightText : Theme::Text);
    context.DrawText(property ? property->GetName() : item.title, GetValuePlace(name, canvas.Dpi()));
    if (!property)
        return;
    canvas.SetTextColor(property->IsReadOnly() ? Theme::GreyText : Theme::Text);
    const int value = row.left + nameWidth_;
    property->DrawValue(context,
                        GetValuePlace({value, row.top, value + valueWidth_, name.bottom}, canvas.Dpi()));
}

// Editing

void PropertyList::EditSelected() {
    Property* const property = GetSelectedProperty();
    if (!property || property->IsReadOnly())
        return;
    const WindowHandle self = *this;
    const Rectangle place = ShowValue();
    edited_ = property;
    if (property->BeginEdit(*this, place) || !self.Exists()) // a dialog may have run
        return;
    edited_ = nullptr;
    MeasureSoon();
}

/// Gives the place for the editor: the part of the cell that can be seen.
Rectangle PropertyList::ShowValue() {
    Measure();
    const int index = ListBox::GetSelection(GetList());
    const int width = GetControl().GetClientSize().x;
    ListBox::Select(GetList(), index); // scrolls to it
    const int left = ListBox::GetRowPlace(GetList(), index).left + nameWidth_;
    ListBox::Scroll(GetList(), {std::clamp(left + valueWidth_ - width, 0, std::max(left, 0)), 0});

    Rect cell = ListBox::GetRowPlace(GetList(), index);
    cell.left = std::max(cell.left + nameWidth_, 0);
    cell.right = std::min(cell.right, width);
    cell.bottom -= Theme::LineWidth(static_cast<int>(GetDpi()));
    return ToRectangle(cell);
}

void PropertyList::EditingEnded(Property&, bool) {
    edited_ = nullptr;
    MeasureSoon();
}

/// The editor takes what is typed, as always when it loses the focus. Whoever is told may close the window.
void PropertyList::FinishEdit() {
    if (!edited_)
        return;
    const WindowHandle self = *this;
    GetControl().SetFocus();
    if (self.Exists() && edited_)
        edited_->EndEdit();
}

} // namespace Core::Windows::Controls
