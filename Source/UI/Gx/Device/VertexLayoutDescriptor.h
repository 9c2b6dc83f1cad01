#pragma once

#include "Platform/Gx/Types.h"

#include <array>
#include <cstdint>

namespace UI::Gx {

/// How the vertices of up to four streams are laid out.
struct VertexLayoutDescriptor {
    enum class Type : uint32_t { Float = 0, UInt16 = 1 };
    enum class Semantic : uint32_t {
        Position = 0,
        Normal = 1,
        Tangent = 2,
        Bitangent = 3,
        TexCoord = 4,
        Color = 5,
        BlendIndices = 6,
        BlendWeight = 7,
    };

    struct Element {
        Type type = Type::Float;
        uint32_t components = 0; ///< 1 to 4
        Semantic semantic = Semantic::Position;
        uint32_t semanticIndex = 0;
        uint32_t offset = 0; ///< bytes from the start of the vertex
    };

    struct Stream {
        std::array<Element, 8> elements;
        uint32_t elementCount = 0;
        uint32_t stride = 0; ///< bytes a vertex
    };

    std::array<Stream, 4> streams;
    uint32_t hash = 0;

    /// Fills the hash; every creator of a layout calls it.
    void ComputeHash();
    /// The same for the device, which knows attributes by their location in the shaders.
    Platform::Gx::VertexFormat ToVertexFormat() const;
};

} // namespace UI::Gx
