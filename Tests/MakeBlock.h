#pragma once

#include "BlockTreeWriter.h"
#include "Core/IO/BlockTree.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"

/// The tree as the program gets it from a file.
inline Core::Types::Ref<Core::IO::BlockTree> MakeBlock(const BlockTreeWriter& tree) {
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    tree.Write(writer);
    Core::IO::MemoryStreamReader reader(bytes);
    return Core::IO::BlockTree::Deserialize(reader);
}
