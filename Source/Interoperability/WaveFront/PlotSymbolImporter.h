#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Interoperability::WaveFront {

class PlotSymbolImporter {
public:
    struct Shape {
        enum Type : uint32_t { Face, Line };

        Type type = Face;
        Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f> points;
    };

    /// The lines and faces of a model in the asset pack, seen from above: x and z. None when there is no such
    /// item.
    static std::optional<std::vector<Shape>> ImportShapes(const Core::Types::String& name);
};

} // namespace Interoperability::WaveFront
