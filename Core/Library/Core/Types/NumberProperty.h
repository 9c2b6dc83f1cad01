#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/Types/TextProperty.h"

#include <cstring>

namespace Core::Types {

/// A property whose value is a number of four bytes. Preferences and blocks keep it as it stands in memory.
template <typename T>
class NumberProperty : public TextProperty, public IO::BlockTree::Unstreamable {
    static_assert(sizeof(T) == 4);

public:
    /// The first value is taken as it is.
    NumberProperty(String name, T value, PropertyHandler* handler = nullptr, bool isReadOnly = false)
        : TextProperty(std::move(name), handler, isReadOnly), value_(value) {}

    T GetValue() const { return value_; }
    /// Tells the handlers, also of an equal value.
    virtual void SetValue(T value, bool isSilent = false) {
        value_ = value;
        if (!isSilent)
            TellChanged();
    }

    int Compare(const Property& other) const override {
        const T value = static_cast<const NumberProperty&>(other).value_;
        return value_ >= value ? value_ > value : -1;
    }

    bool SaveTo(Preferences& preferences, const String& key) const override {
        return preferences.WriteBinary(key, &value_, sizeof value_);
    }
    bool LoadFrom(const Preferences& preferences, const String& key) override {
        T value;
        if (!preferences.ReadBinaryInto(key, &value, sizeof value))
            return false;
        SetValue(value, true);
        return true;
    }
    bool ReadFromBlock(IO::StreamingContext&, const IO::BlockTree& block) override {
        T value;
        if (block.GetBytes().GetCount() != sizeof value)
            return false;
        std::memcpy(&value, block.GetBytes().GetData(), sizeof value);
        SetValue(value, true);
        return true;
    }

protected:
    /// Equal limits are none. What is no number becomes the minimum.
    static T Limit(T value, T minimum, T maximum) {
        if (!(minimum < maximum || minimum > maximum))
            return value;
        if (!(value >= minimum))
            return minimum;
        return value > maximum ? maximum : value;
    }

private:
    T value_;
};

} // namespace Core::Types
