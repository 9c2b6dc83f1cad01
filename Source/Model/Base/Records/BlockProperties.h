#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Model::Base {

/// Stores the child of this name in the property of a new node. Without the child the property stays as it
/// is.
///
///     ReadProperty(context, block, U"Width", wall->width);
template <typename T>
void ReadProperty(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                  const Core::Types::String& name, DocumentProperty<T>& property) {
    T value = property.Get();
    bool found = false;
    if constexpr (std::is_same_v<T, bool>)
        found = block.GetBool(context, name, value);
    else if constexpr (std::is_same_v<T, Core::Types::String>)
        found = block.GetString(context, name, value);
    else if constexpr (std::is_same_v<T, Core::Types::Color>)
        found = block.GetUInt32(context, name, value.value);
    else
        found = block.GetValue(context, name, value);
    if (found)
        property.Store(std::move(value));
}

/// The same for a truth value that is stored in one byte.
inline void ReadFlag(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                     const Core::Types::String& name, DocumentProperty<bool>& property) {
    uint8_t value = 0;
    if (block.GetUInt8(context, name, value))
        property.Store(value != 0);
}

} // namespace Model::Base
