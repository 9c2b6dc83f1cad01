/*
 * Keeps a number that is shown and compared by the text of its alternative. Reading the text and
 * setting a value both search the alternatives by value. A choice in the drop-down list comes back
 * through SetValue, so it passes the same check as a value set by the program.
 */
#include "Core/Types/AlternativesProperty.h"

#include <algorithm>

namespace Core::Types {

using Windows::Controls::ComboBox;
using Windows::Controls::ComboBoxItem;
using Item = Windows::Controls::GenericComboBoxItem<int32_t>;

// The first value goes straight to the base class, unchecked, since there are no alternatives yet.
AlternativesProperty::AlternativesProperty(String name, int32_t value, PropertyHandler* handler,
                                           bool isReadOnly)
    : NumberProperty(std::move(name), value, handler, isReadOnly),
      editor_(*this, [this](const ComboBoxItem& item) {
          // The list also reports that it was closed without a choice.
          const int32_t chosen = static_cast<const Item&>(item).GetValue();
          if (chosen != GetValue())
              SetValue(chosen);
      }) {}

void AlternativesProperty::AddAlternative(String text, int32_t value, bool isOffered) {
    alternatives_.push_back({std::move(text), value, isOffered});
}

/// The first one of equal values.
const AlternativesProperty::Alternative* AlternativesProperty::Find(int32_t value) const {
    const auto found = std::ranges::find(alternatives_, value, &Alternative::value);
    return found == alternatives_.end() ? nullptr : &*found;
}

void AlternativesProperty::SetValue(int32_t value, bool isSilent) {
    if (Find(value))
        NumberProperty::SetValue(value, isSilent);
}

String AlternativesProperty::GetShownText() const {
    const Alternative* const current = Find(GetValue());
    return current ? current->text : String();
}

// Orders by text, not by number. The cast is unchecked: the other property must be of this class,
// too.
int AlternativesProperty::Compare(const Property& other) const {
    return GetText().Compare(static_cast<const AlternativesProperty&>(other).GetText());
}

bool AlternativesProperty::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    return editor_.Open(host, cell, isSorted_, [this](ComboBox& box) { Fill(box); });
}

// When the current value isn't offered, nothing is selected.
void AlternativesProperty::Fill(ComboBox& box) const {
    const Item* current = nullptr;
    for (const Alternative& alternative : alternatives_) {
        if (!alternative.isOffered)
            continue;
        const Item* const item = box.AddItem(std::make_unique<Item>(alternative.text, alternative.value));
        if (item && alternative.value == GetValue())
            current = item;
    }
    // Asked for only after the last item is in, as a sorted box may place later items before this
    // one and so move its index.
    if (current)
        box.SelectItem(current->GetIndex());
}

} // namespace Core::Types
