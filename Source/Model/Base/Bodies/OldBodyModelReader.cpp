/*
 * Builds a BodyModel from a block of named children. ReadBlocks takes the colours and images, then
 * each kind of triangle is read in turn, and the lines come last. ReadRecords does the common
 * part: it copies a child's bytes into an array of records once their size agrees with the stored
 * count. Three kinds go through AddTexturedTriangle, while ReadCorners appends to the model's
 * arrays itself.
 */
#include "Model/Base/Bodies/OldBodyModelReader.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Collections::ValBuffer;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

// The records as they are stored. What has no name is not read.

struct Polygon {
    Vector3f positions[3];
    uint8_t unused1[4];
    uint8_t edges;
    uint8_t unused2[3];
};
// The records are copied byte for byte, so the layout must not shift: 36 bytes of positions, 4
// unused, 1 of edges and 3 unused make 44.
static_assert(sizeof(Polygon) == 44);

struct SmoothPolygon {
    Core::Types::Composite::Triangle triangle;
    uint8_t unused[4];
};
static_assert(sizeof(SmoothPolygon) == 76);

struct TexturedPolygon {
    Core::Types::Composite::Triangle triangle;
    Vector2f textureCoordinates[3];
    uint8_t unused1[4];
    Uuid image;
    uint8_t unused2[4];
    uint8_t edges;
    uint8_t unused3[3];
};
static_assert(sizeof(TexturedPolygon) == 124);

// ReadCorners reads straight into this type, which makes its layout part of the stored format.
static_assert(sizeof(BodyModel::TexturedTriangle) == 100);

} // namespace

Ref<BodyModel> OldBodyModelReader::Read() {
    ReadBlocks();
    ReadPolygons();
    ReadSmoothPolygons();
    ReadTexturedPolygons();
    ReadCorners();
    model_->lines = ReadRecords<BodyModel::Line>(U"LineCount", U"Lines");
    return model_;
}

// Empty when the count or the block is missing, which is no failure. A block of the wrong size is
// one.
template <typename Record>
ValBuffer<Record> OldBodyModelReader::ReadRecords(const String& countName, const String& name) {
    ValBuffer<Record> records;
    uint32_t count = 0;
    const BlockTree* const block = block_.FindChild(name);
    if (!block_.GetValue(context_, countName, count) || !block)
        return records;
    // In 64 bits, for the product may not fit 32: 97612894 records of 44 bytes would wrap to 40
    // and match a tiny block.
    if (block->GetBytes().GetCount() != uint64_t{sizeof(Record)} * count) {
        context_.SetFailure(name);
    } else if (records.TryReserve(count)) {
        records.SetCount(count);
        std::copy_n(block->GetBytes().GetData(), sizeof(Record) * count,
                    reinterpret_cast<uint8_t*>(records.GetData()));
    }
    return records;
}

void OldBodyModelReader::ReadBlocks() {
    for (const BlockTree* const child : block_.GetChildren()) {
        BodyModel::PolygonBlock block;
        // A block counts only with both its number of faces and its colour; the image may be
        // absent.
        if (child->GetName() != U"PB" || !child->GetValue(context_, U"P", block.faceCount) ||
            !child->GetUInt32(context_, U"C", block.color.value))
            continue;
        if (const BlockTree* const image = child->FindChild(U"T"))
            block.image = ImageStoredImageData::DeserializeBlockTree(context_, *image, images_);
        model_->polygonBlocks.Add(std::move(block));
    }
}

void OldBodyModelReader::ReadPolygons() {
    for (const Polygon& polygon : ReadRecords<Polygon>(U"PolygonCount", U"Polygons")) {
        BodyModel::TexturedTriangle triangle;
        std::copy_n(polygon.positions, 3, triangle.triangle.positions);
        // These records hold no normals, so the triangle gets that of its plane.
        triangle.triangle.SetFaceNormal();
        triangle.edges = polygon.edges;
        model_->AddTexturedTriangle(triangle);
    }
}

void OldBodyModelReader::ReadSmoothPolygons() {
    const auto polygons = ReadRecords<SmoothPolygon>(U"VNCPolygonCount", U"VNCPolygons");
    // There are no edge flags in these records. 7 sets all three bits, and RefineEdges runs once
    // all the triangles are in.
    for (const SmoothPolygon& polygon : polygons)
        model_->AddTexturedTriangle({polygon.triangle, {}, 7});
    if (!polygons.IsEmpty())
        model_->RefineEdges(2.5f, false);
}

void OldBodyModelReader::ReadTexturedPolygons() {
    for (const TexturedPolygon& polygon :
         ReadRecords<TexturedPolygon>(U"VNTMCPolygonCount", U"VNTMCPolygons")) {
        BodyModel::TexturedTriangle triangle{polygon.triangle, {}, polygon.edges};
        std::copy_n(polygon.textureCoordinates, 3, triangle.textureCoordinates);
        model_->AddTexturedTriangle(triangle, ImageStoredImageData::Find(polygon.image, images_));
    }
}

void OldBodyModelReader::ReadCorners() {
    // Their blocks are those named PB.
    for (const auto& [triangle, textureCoordinates, edges] :
         ReadRecords<BodyModel::TexturedTriangle>(U"VNTEPolygonCount", U"VNTEPolygons")) {
        // Three entries go to each array, so that one corner index fits all four. Edges of 5 give
        // the flags 1, 0, 1.
        model_->positions.Append(triangle.positions, 3);
        model_->normals.Append(triangle.normals, 3);
        model_->textureCoordinates.Append(textureCoordinates, 3);
        for (int corner = 0; corner < 3; ++corner)
            model_->edgeFlags.Add(edges >> corner & 1);
    }
}

} // namespace Model::Base
