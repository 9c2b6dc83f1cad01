#pragma once

#include "Core/Preferences.h"

namespace Core {

/// The few settings that the program needs before it knows its settings file: one file for each section in
/// the user's configuration folder, "{company}/{product}/{section}.cfg", or "{company}/{product}.cfg" without
/// a section.
///
/// Each operation reads the file afresh, and writing changes it as a whole. Any thread may have an object of
/// its own.
class NativePreferences : public Preferences {
public:
    NativePreferences(Types::String company, Types::String product, Types::String section)
        : company_(std::move(company)), product_(std::move(product)), section_(std::move(section)) {}

    bool Has(const Types::String& key) const override;
    bool ReadBinary(const Types::String& key, std::vector<uint8_t>& bytes) const override;
    bool ReadBinaryInto(const Types::String& key, void* buffer, uint32_t size) const override;
    /// Only for a value of one byte.
    bool ReadBool(const Types::String& key, bool& value) const override;
    bool ReadString(const Types::String& key, Types::String& value) const override;
    bool WriteBinary(const Types::String& key, const void* bytes, uint32_t size) override;
    bool WriteBool(const Types::String& key, bool value) override;
    /// The null String is stored as the empty one. False for a text that UTF-16 can't carry.
    bool WriteString(const Types::String& key, const Types::String& value) override;
    bool Delete(const Types::String& key) override;

private:
    /// Null when there is no such folder.
    Types::String GetPath(bool create) const;

    Types::String company_;
    Types::String product_;
    Types::String section_;
};

} // namespace Core
