#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

/// Sizes of texts on plots are points. Older projects store them in a unit of 1.3 points.
namespace Model::Plots::StoredTextSize {

constexpr uint32_t FirstVersionInPoints = 2021000001;
constexpr float OldUnit = 1.3f;

inline void Write(const Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer,
                  const Base::DocumentProperty<float>& size) {
    writer.Write<float>(context.version < FirstVersionInPoints ? size.Get() * 0.7692308f : size.Get());
}

// These return the stored number.

inline float Read(const Base::ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                  Base::DocumentProperty<float>& size) {
    const auto stored = reader.Read<float>();
    size.Store(context.version < FirstVersionInPoints ? stored * OldUnit : stored);
    return stored;
}

/// From a block, which always has the old unit. Without the child, the other number counts.
inline float Read(Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                  const Core::Types::String& name, float otherwise, Base::DocumentProperty<float>& size) {
    block.GetValue(context, name, otherwise);
    size.Store(otherwise * OldUnit);
    return otherwise;
}

} // namespace Model::Plots::StoredTextSize
