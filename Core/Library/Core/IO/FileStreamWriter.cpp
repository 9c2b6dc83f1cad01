#include "Core/IO/FileStreamWriter.h"

namespace Core::IO {

bool FileStreamWriter::Replace(const Types::String& path, const std::function<void(StreamWriter&)>& write) {
    const Types::String fresh = path + U".new";
    File file(fresh);
    FileStreamWriter writer(file);
    write(writer);
    writer.Finish();
    const bool isClosed = file.Close();
    if (!writer.IsFailed() && isClosed && File::Replace(fresh, path))
        return true;
    File::Delete(fresh);
    return false;
}

} // namespace Core::IO
