/*
 * Turns a description of vertex streams into a hash and into the device's own format. Both walk
 * the filled elements of the streams; the format keeps only those for which a shader location is
 * found.
 */
#include "UI/Gx/Device/VertexLayoutDescriptor.h"

#include "Core/SuperFastHash.h"

namespace UI::Gx {

using Platform::Gx::Attribute;

namespace {

/// Transform0 for what no shader reads.
Attribute GetAttribute(const VertexLayoutDescriptor::Element& element) {
    // A row for each semantic, in the order of the enum, and a column for each semantic index.
    // Blend weights with index 1 are row 7, column 1: BlendWeight1. A new semantic needs its row
    // at the same place.
    static constexpr Attribute attributes[][2] = {{Attribute::Position0, Attribute::Position1},
                                                  {Attribute::Normal, Attribute::Transform0},
                                                  {Attribute::Tangent, Attribute::Transform0},
                                                  {Attribute::Bitangent, Attribute::Transform0},
                                                  {Attribute::TexCoord, Attribute::Transform0},
                                                  {Attribute::Color, Attribute::Transform0},
                                                  {Attribute::BlendIndices0, Attribute::BlendIndices1},
                                                  {Attribute::BlendWeight0, Attribute::BlendWeight1}};
    // Both indices are checked before the table is read, so a semantic or an index beyond it gives
    // Transform0, which ToVertexFormat leaves out.
    const auto semantic = static_cast<size_t>(element.semantic);
    return semantic < std::size(attributes) && element.semanticIndex < 2
               ? attributes[semantic][element.semanticIndex]
               : Attribute::Transform0;
}

} // namespace

void VertexLayoutDescriptor::ComputeHash() {
    // Starting from the seed again makes a second call give the same hash.
    hash = Core::SuperFastHashSeed;
    const auto add = [this](uint32_t value) { Core::UpdateSuperFastHash(hash, &value, sizeof(value)); };
    for (uint32_t i = 0; i < streams.size(); ++i) {
        for (uint32_t k = 0; k < streams[i].elementCount; ++k) {
            const Element& element = streams[i].elements[k];
            // The number of the stream goes in, too, so that the same element in another stream
            // changes the hash.
            add(i);
            add(static_cast<uint32_t>(element.type));
            add(element.components);
            add(static_cast<uint32_t>(element.semantic));
            add(element.semanticIndex);
            add(element.offset);
        }
    }
}

Platform::Gx::VertexFormat VertexLayoutDescriptor::ToVertexFormat() const {
    Platform::Gx::VertexFormat format;
    for (uint8_t i = 0; i < Platform::Gx::VertexStreams; ++i) {
        format.strides[i] = streams[i].stride;
        for (uint32_t k = 0; k < streams[i].elementCount; ++k) {
            const Element& element = streams[i].elements[k];
            const Attribute attribute = GetAttribute(element);
            if (attribute == Attribute::Transform0 || element.type > Type::UInt16)
                continue;
            // The place in the array is the attribute. Where two elements name the same one, the
            // later replaces the earlier.
            format.elements[static_cast<size_t>(attribute)] = {static_cast<uint16_t>(element.components), i,
                                                               element.type == Type::UInt16, element.offset};
        }
    }
    return format;
}

} // namespace UI::Gx
