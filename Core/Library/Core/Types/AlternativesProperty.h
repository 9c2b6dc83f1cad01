#pragma once

#include "Core/Types/NumberProperty.h"
#include "Core/Windows/Controls/InlineComboBox.h"

#include <vector>

namespace Core::Types {

/// One of several named values. Add them before the property is shown or loaded.
class AlternativesProperty : public NumberProperty<int32_t> {
public:
    AlternativesProperty(String name, int32_t value, PropertyHandler* handler = nullptr,
                         bool isReadOnly = false);

    /// One that isn't offered still names its value, but can't be chosen in the list.
    void AddAlternative(String text, int32_t value, bool isOffered = true);
    void RemoveAlternatives() { alternatives_.clear(); }    ///< The value stays.
    void SetSorted(bool isSorted) { isSorted_ = isSorted; } ///< in the list

    /// A value without an alternative changes nothing, and nobody is told.
    void SetValue(int32_t value, bool isSilent = false) override;
    String GetText() const { return GetShownText(); } ///< null for a value without an alternative

    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    void EndEdit() override { editor_.Close(); }

protected:
    String GetShownText() const override;

private:
    struct Alternative {
        String text;
        int32_t value;
        bool isOffered;
    };

    const Alternative* Find(int32_t value) const;
    void Fill(Windows::Controls::ComboBox& box) const;

    std::vector<Alternative> alternatives_;
    bool isSorted_ = false;
    Windows::Controls::InlineComboBox editor_;
};

} // namespace Core::Types
