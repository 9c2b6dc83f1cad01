#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <vector>

namespace Core {

/// Settings as named values: texts, truth values and blocks of bytes. Keys are constants of the program; they
/// hold no "=" and no line break.
///
/// Every operation is false when it failed. A read that fails leaves the caller's value alone.
class Preferences : public ReferenceCounted {
public:
    virtual bool Has(const Types::String& key) const = 0;

    virtual bool ReadBinary(const Types::String& key, std::vector<uint8_t>& bytes) const = 0;
    /// Only for a value of exactly this size.
    virtual bool ReadBinaryInto(const Types::String& key, void* buffer, uint32_t size) const = 0;
    virtual bool ReadBool(const Types::String& key, bool& value) const = 0;
    virtual bool ReadString(const Types::String& key, Types::String& value) const = 0;

    virtual bool WriteBinary(const Types::String& key, const void* bytes, uint32_t size) = 0;
    virtual bool WriteBool(const Types::String& key, bool value) = 0;
    virtual bool WriteString(const Types::String& key, const Types::String& value) = 0;

    virtual bool Delete(const Types::String& key) = 0;
};

} // namespace Core
