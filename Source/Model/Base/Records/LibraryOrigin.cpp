/*
 * Writes and reads the origin of an item as four fields in a row, and reads it from named values
 * of a block tree as well. The stream holds no names, so Serialize and Deserialize have to keep
 * the same order.
 */
#include "Model/Base/Records/LibraryOrigin.h"

namespace Model::Base {

void LibraryOrigin::Serialize(Core::IO::StreamWriter& writer, uint32_t recognizedSchemeRevision) const {
    writer.WriteUuid(identity);
    writer.Write<uint32_t>(revision);
    writer.Write<uint32_t>(schemeRevision);
    // The argument is written and not the member, which still holds what the program of the
    // previous save knew.
    writer.Write<uint32_t>(recognizedSchemeRevision);
}

void LibraryOrigin::Deserialize(Core::IO::StreamReader& reader) {
    identity = reader.ReadUuid();
    revision = reader.Read<uint32_t>();
    schemeRevision = reader.Read<uint32_t>();
    schemeRevisionRecognizedAtSave = reader.Read<uint32_t>();
}

void LibraryOrigin::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                         const Core::IO::BlockTree& block) {
    block.GetUuid(context, U"LibraryIdentifier", identity);
    block.GetValue(context, U"LibraryRevision", revision);
    block.GetValue(context, U"LibrarySchemeRevision", schemeRevision);
    block.GetValue(context, U"LibrarySchemeRevisionRecognizedAtSave", schemeRevisionRecognizedAtSave);
}

} // namespace Model::Base
