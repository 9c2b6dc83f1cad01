/*
 * Lets a document property be chosen from a fixed list of values with names. The base class runs
 * the list and the editing; this class reads and writes the property and translates values into
 * names. The property is held by reference and has to outlive this object.
 */
#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "UI/Support/Tables/ChoiceUIProperty.h"

namespace UI::Support {

/// One of a few named values.
///
///     AlternativesUIProperty<PatchStyle> style(table, name, universe.patchStyle,
///                                              {{PatchStyle::Indexed, U"Indexed"}, ...});
template <typename T>
class AlternativesUIProperty : public ChoiceUIProperty<T> {
public:
    using typename UIProperty::String;
    using typename UIProperty::WindowHandle;
    using Alternatives = std::vector<std::pair<T, String>>;

    AlternativesUIProperty(const WindowHandle& table, String name, Model::Base::DocumentProperty<T>& value,
                           Alternatives alternatives)
        : ChoiceUIProperty<T>(table, std::move(name), value.GetOwner(), value.GetId()), value_(value),
          alternatives_(std::move(alternatives)) {}

protected:
    T GetValue() const override { return value_.Get(); }
    void SetValue(const T& value) override { value_.Set(value, true); }
    String Format(const T& value) const override;
    std::vector<T> GetChoices() const override;

private:
    Model::Base::DocumentProperty<T>& value_;
    const Alternatives alternatives_;
};

// The first alternative that equals the value gives the name. A value that isn't among them yields
// an empty text, and the list then opens with nothing selected.
template <typename T>
UIProperty::String AlternativesUIProperty<T>::Format(const T& value) const {
    for (const auto& [alternative, text] : alternatives_)
        if (alternative == value)
            return text;
    return {};
}

// Keeps the order in which the alternatives were given, which becomes the order in the list.
template <typename T>
std::vector<T> AlternativesUIProperty<T>::GetChoices() const {
    std::vector<T> choices;
    for (const auto& alternative : alternatives_)
        choices.push_back(alternative.first);
    return choices;
}

} // namespace UI::Support
