#pragma once

#include "Core/IO/BlockTree.h"
#include "Model/Base/Bodies/BodyModel.h"

namespace Model::Base {

/// Reads the meshes of older projects and of the built-in models: a block with children of these names.
///
///   PB                             any number: P u32 faces, C colour, [T image]
///   PolygonCount, Polygons         u32, and so many triangles of one of four kinds
///   VNCPolygonCount, VNCPolygons
///   VNTMCPolygonCount, VNTMCPolygons
///   VNTEPolygonCount, VNTEPolygons
///   LineCount, Lines
class OldBodyModelReader {
public:
    OldBodyModelReader(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                       ImageStore* images)
        : context_(context), block_(block), images_(images) {}

    /// Whatever is there; whether it fits together is for the caller to find out.
    Core::Types::Ref<BodyModel> Read();

private:
    void ReadBlocks();
    void ReadPolygons();
    void ReadSmoothPolygons();
    void ReadTexturedPolygons();
    void ReadCorners();

    template <typename Record>
    Core::Types::Collections::ValBuffer<Record> ReadRecords(const Core::Types::String& countName,
                                                            const Core::Types::String& name);

    Core::IO::StreamingContext& context_;
    const Core::IO::BlockTree& block_;
    ImageStore* const images_;
    const Core::Types::Ref<BodyModel> model_ = Core::Types::MakeRef<BodyModel>();
};

} // namespace Model::Base
