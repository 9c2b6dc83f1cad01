#include "Platform/Controls/ListBox.h"

#include "Platform/Controls/RowList.h"

#include <algorithm>

namespace Platform::Controls::ListBox {

namespace {

class Box : public RowList {
public:
    int AddRow(void* row);
    void RemoveAllRows();
    void Select(int index);
    int Selection() const { return selected_; }
    void SetContentWidth(int width);

protected:
    intptr_t OnMessage(const Message& message) override;
    int ContentWidth() const override { return contentWidth_; }
    int RowWidth() const override { return std::max(contentWidth_, Client().Width()); }
    uint32_t StateOf(int index) const override;

private:
    bool AskParent(const Message& message) const;
    void Choose(int index); ///< as the user does

    int selected_ = -1;
    int contentWidth_ = 0;
};

int Box::AddRow(void* row) {
    rows_.push_back({row, 0});
    Arrange();
    return CountRows() - 1;
}

void Box::RemoveAllRows() {
    rows_.clear();
    selected_ = -1;
    Arrange();
}

void Box::SetContentWidth(int width) {
    contentWidth_ = width;
    Arrange();
}

uint32_t Box::StateOf(int index) const {
    return index != selected_ ? 0 : HasFocus() ? RowSelected | RowFocused : RowSelected;
}

void Box::Select(int index) {
    selected_ = Has(index) ? index : -1;
    ShowRow(selected_);
    Repaint();
}

void Box::Choose(int index) {
    if (index != selected_ && Has(index)) {
        Select(index);
        Notify(Notice::SelectionChanged);
    }
}

bool Box::AskParent(const Message& message) const {
    Message question = message;
    question.code = ControlCode::KeyInList;
    question.sender = Window();
    question.value = selected_;
    return Windows::Send(Windows::Parent(Window()), std::move(question)) != 0;
}

intptr_t Box::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::KeyDown:
        if (AskParent(message))
            return 0;
        if (const int target = FindTarget(message.key, selected_); target >= 0) {
            Choose(target);
            return 0;
        }
        break;
    case Code::LeftDown:
    case Code::LeftDoubleClick: {
        Control::OnMessage(message);
        const int row = RowAt(message.point);
        Choose(row);
        if (row >= 0 && message.code == Code::LeftDoubleClick) {
            Windows::ReleaseCapture(); // an editor may open now
            Notify(Notice::DoubleClicked);
        }
        return 0;
    }
    default:
        break;
    }
    return RowList::OnMessage(message);
}

} // namespace

Handle Create(Handle parent, uint32_t id) {
    Windows::WindowRequest request;
    request.parent = parent;
    request.id = id;
    request.tabStop = true;
    request.border = true;
    request.scrollUpright = true;
    request.scrollLevel = true;
    return Control::Create(std::make_shared<Box>(), std::move(request));
}

int AddRow(Handle list, void* row) {
    const auto box = Control::Find<Box>(list);
    return box ? box->AddRow(row) : -1;
}

void RemoveAllRows(Handle list) {
    if (const auto box = Control::Find<Box>(list))
        box->RemoveAllRows();
}

int CountRows(Handle list) {
    const auto box = Control::Find<Box>(list);
    return box ? box->CountRows() : 0;
}

void* GetRow(Handle list, int index) {
    const auto box = Control::Find<Box>(list);
    return box ? box->GetRow(index) : nullptr;
}

void Select(Handle list, int index) {
    if (const auto box = Control::Find<Box>(list))
        box->Select(index);
}

int GetSelection(Handle list) {
    const auto box = Control::Find<Box>(list);
    return box ? box->Selection() : -1;
}

void SetRowHeight(Handle list, int height) {
    if (const auto box = Control::Find<Box>(list))
        box->SetRowHeight(height);
}

void SetContentWidth(Handle list, int width) {
    if (const auto box = Control::Find<Box>(list))
        box->SetContentWidth(width);
}

Rect GetRowPlace(Handle list, int index) {
    const auto box = Control::Find<Box>(list);
    return box ? box->RowPlace(index) : Rect{};
}

void Scroll(Handle list, Point by) {
    if (const auto box = Control::Find<Box>(list))
        box->Scroll(by);
}

} // namespace Platform::Controls::ListBox
