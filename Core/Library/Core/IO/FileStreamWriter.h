#pragma once

#include "Core/IO/BufferedStreamWriter.h"
#include "Core/IO/File.h"

#include <functional>

namespace Core::IO {

/// Writes a file, which is created or emptied with the first bytes that reach it: without any, no file
/// appears. The owner of the file closes it after `Finish`, and asks whether that succeeded.
class FileStreamWriter : public BufferedStreamWriter {
public:
    explicit FileStreamWriter(File& file) : file_(file) {}

    /// As `File::Rewrite` does it.
    [[nodiscard]] static bool Replace(const Types::String& path,
                                      const std::function<void(StreamWriter&)>& write);

protected:
    bool WriteToSink(const void* data, uint32_t size) override {
        return file_.OpenWrite() && file_.Write(data, size);
    }

private:
    File& file_;
};

} // namespace Core::IO
