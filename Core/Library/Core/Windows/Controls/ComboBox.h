#pragma once

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Windows/Controls/ControlHost.h"

namespace Core::Windows::Controls {

class ComboBox;

/// One choice. Subclasses carry what it stands for.
class ComboBoxItem : public Destructable {
public:
    explicit ComboBoxItem(Types::String text) : text_(std::move(text)) {}

    const Types::String& GetText() const { return text_; }
    int32_t GetIndex() const { return index_; } ///< in its box; -1 before it is added

private:
    friend class ComboBox;

    Types::String text_;
    int32_t index_ = -1;
};

template <typename T>
class GenericComboBoxItem : public ComboBoxItem {
public:
    GenericComboBoxItem(Types::String text, T value)
        : ComboBoxItem(std::move(text)), value_(std::move(value)) {}

    const T& GetValue() const { return value_; }

private:
    T value_;
};

/// Both calls come soon after the user's choice. While the list is open, nothing is told.
class ComboBoxHandler {
public:
    virtual void OnSelectionChanged(ComboBox& box) = 0; ///< also when the list closes without a new choice
    virtual void OnListClosed(ComboBox& /*box*/, bool /*byChoice*/) {}

protected:
    ~ComboBoxHandler() = default;
};

/// One choice of a list that drops down.
class ComboBox : public ControlHost {
public:
    /// Sorted: texts stand in their natural order, "Universe 2" before "Universe 10".
    static ComboBox* Create(const WindowHandle& parent, ComboBoxHandler* handler, bool sorted = false);

    ComboBox(ComboBoxHandler* handler, bool sorted) : handler_(handler), sorted_(sorted) {}

    /// Null when it can't be added.
    template <typename T>
    T* AddItem(std::unique_ptr<T> item) {
        T* const added = item.get();
        return Insert(std::move(item)) ? added : nullptr;
    }
    uint32_t GetItemCount() const { return items_.GetCount(); }
    ComboBoxItem* GetItem(uint32_t index) const { return items_[index]; }

    void SelectItem(int32_t index);        ///< -1: nothing. Tells nobody
    ComboBoxItem* GetSelectedItem() const; ///< null when nothing is chosen
    void OpenList();

    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;

protected:
    WindowHandle MakeControl() override;

private:
    bool Insert(std::unique_ptr<ComboBoxItem> item);
    uint32_t FindPlace(const Types::String& text) const;
    enum class Closed { No, ByChoice, Without };
    void Report(Closed closed);

    ComboBoxHandler* handler_;
    bool sorted_;
    bool isListOpen_ = false;
    Types::Collections::PtrArrayList<ComboBoxItem> items_; ///< in the order of the list
};

} // namespace Core::Windows::Controls
