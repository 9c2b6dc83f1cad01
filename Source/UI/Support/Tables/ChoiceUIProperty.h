/*
 * Edits a value through a combo box that opens in the table's cell. BeginEdit opens it and Fill
 * adds an item for each choice; when the box reports an item, Take writes its value. Derived
 * classes supply value, choices and names. The value type needs only == for comparison.
 */
#pragma once

#include "Core/Windows/Controls/InlineComboBox.h"
#include "UI/Support/Tables/UIProperty.h"

namespace UI::Support {

/// One of several values, chosen in a list.
template <typename T>
class ChoiceUIProperty : public UIProperty {
public:
    ChoiceUIProperty(const WindowHandle& table, String name, Model::Base::DocumentNode& node,
                     uint32_t propertyId);

    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    void EndEdit() override { editor_.Close(); }

    // The cast isn't checked: the other property must be of the same value type, here and in
    // CopyValueFrom.
    bool EqualsValue(const UIProperty& other) const override {
        return GetValue() == static_cast<const ChoiceUIProperty&>(other).GetValue();
    }
    void CopyValueFrom(const UIProperty& other) override {
        SetValue(static_cast<const ChoiceUIProperty&>(other).GetValue());
    }

protected:
    virtual T GetValue() const = 0;
    virtual void SetValue(const T& value) = 0; ///< with undo
    virtual String Format(const T& value) const = 0;
    virtual std::vector<T> GetChoices() const = 0;

    String FormatValue() const override { return Format(GetValue()); }
    bool IsEdited() const override { return editor_.IsOpen(); }

private:
    using ComboBox = Core::Windows::Controls::ComboBox;
    using ComboBoxItem = Core::Windows::Controls::ComboBoxItem;
    using Item = Core::Windows::Controls::GenericComboBoxItem<T>;

    void Fill(ComboBox& box) const;
    void Take(const T& chosen);

    Core::Windows::Controls::InlineComboBox editor_;
};

// The callback may cast to Item because Fill adds no other kind. It captures this object, which
// therefore has to stay where it is.
template <typename T>
ChoiceUIProperty<T>::ChoiceUIProperty(const WindowHandle& table, String name, Model::Base::DocumentNode& node,
                                      uint32_t propertyId)
    : UIProperty(table, std::move(name), node, propertyId),
      editor_(*this, [this](const ComboBoxItem& item) { Take(static_cast<const Item&>(item).GetValue()); }) {}

template <typename T>
bool ChoiceUIProperty<T>::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    return HasNode() && editor_.Open(host, cell, false, [this](ComboBox& box) { Fill(box); });
}

/// With mixed values nothing is selected, so that whoever only looks at the list changes nothing.
template <typename T>
void ChoiceUIProperty<T>::Fill(ComboBox& box) const {
    const bool isMixed = IsMixed();
    for (const T& choice : GetChoices()) {
        const Item* const item = box.AddItem(std::make_unique<Item>(Format(choice), choice));
        // An item knows its index once it is in the box, so it is selected after it was added.
        if (item && !isMixed && choice == GetValue())
            box.SelectItem(item->GetIndex());
    }
}

/// The list also reports that it was closed without a choice.
template <typename T>
void ChoiceUIProperty<T>::Take(const T& chosen) {
    // Choosing the value that is already there writes nothing. With mixed values it is written all
    // the same, because equality with this one says nothing about the others.
    if (HasNode() && (IsMixed() || !(chosen == GetValue())))
        Write([&] { SetValue(chosen); });
}

} // namespace UI::Support
