/*
 * Lets a callback write a file's replacement through the buffered writer.
 */
#include "Core/IO/FileStreamWriter.h"

namespace Core::IO {

bool FileStreamWriter::Replace(const Types::String& path, const std::function<void(StreamWriter&)>& write) {
    return File::Rewrite(path, [&](File& file) {
        FileStreamWriter writer(file);
        write(writer);
        // Brings out the last buffered bytes, so that IsFailed covers them too.
        writer.Finish();
        return !writer.IsFailed();
    });
}

} // namespace Core::IO
