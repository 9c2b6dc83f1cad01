#pragma once

#include "Core/Phrases.h"
#include "Core/Preferences.h"
#include "Core/Types/AlternativesProperty.h"

#include <vector>

namespace Application {

/// Properties that are kept together, each under its own key. A set declares them as its fields:
///
///     Option<Switch> invertZoom{*this, U"InvertZoom", false};
class OptionSet {
public:
    using String = Core::Types::String;

    OptionSet() = default;
    OptionSet(const OptionSet&) = delete;
    OptionSet& operator=(const OptionSet&) = delete;

    /// Yes or no.
    class Switch : public Core::Types::AlternativesProperty {
    public:
        Switch(String name, bool isOn);

        bool IsOn() const { return GetValue() != 0; }
    };

    struct Key {
        template <size_t Size>
        Key(const char32_t (&key)[Size]) : key(key), label(key) {}
        Key(String key, String label) : key(std::move(key)), label(std::move(label)) {}

        String key;
        String label; ///< a phrase of the options window
    };

    template <typename T>
    class Option : public T {
    public:
        template <typename... Arguments>
        Option(OptionSet& set, const Key& key, Arguments&&... arguments)
            : T(Core::GetPhrase(U"OptionsWindow", key.label), std::forward<Arguments>(arguments)...) {
            set.options_.push_back({key.key, this});
        }
    };

protected:
    ~OptionSet() = default;

    void LoadOptions(const Core::Preferences& preferences); ///< tells nobody
    void SaveOptions(Core::Preferences& preferences) const;

private:
    struct Entry {
        String key;
        Core::Types::Property* property;
    };

    std::vector<Entry> options_;
};

} // namespace Application
