#pragma once

#include "BlockTreeWriter.h"
#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

#include <cstring>

/// Makes the files that `Model::Base::ProjectFile` opens: the program itself never saves one.
class ProjectFileWriter {
public:
    using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

    /// Everything of it, for the version of the context. Empty when that has failed.
    static Bytes GetBytes(const Model::Base::Project& project,
                          Model::Base::ProjectSerializationContext& context) {
        BlockTreeWriter tree("Project");
        tree.Add<uint32_t>("SoftwareVersion", context.version);
        Bytes stream;
        Core::IO::MemoryStreamWriter writer(stream);
        Model::Base::ProjectStream::Serialize(project, context, writer);
        return context.IsFailed() || writer.IsFailed() ? Bytes() : Frame(tree, stream);
    }

    /// The size of all, the tree, and what follows it.
    static Bytes Frame(const BlockTreeWriter& tree, const Bytes& stream = {}) {
        Bytes bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        writer.Write<uint32_t>(0);
        tree.Write(writer);
        writer.Write(stream.GetData(), stream.GetCount());
        const uint32_t size = bytes.GetCount();
        std::memcpy(bytes.GetData(), &size, sizeof(size));
        return bytes;
    }

    static bool Save(const Core::Types::String& path, const Bytes& bytes) {
        Core::IO::File file(path);
        return file.OpenWrite() && file.Write(bytes.GetData(), bytes.GetCount()) && file.Close();
    }
};
