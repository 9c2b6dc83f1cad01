/*
 * Feeds the buffered base class from a file. Open comes before each use of the size or position;
 * it opens the file on the first call and remembers a failure, so that it isn't tried again.
 * filePosition_ never passes fileSize_, as reads are cut to what remains and Seek checks its
 * target, so their difference can't wrap.
 */
#include "Core/IO/FileStreamReader.h"

#include <algorithm>

namespace Core::IO {

void FileStreamReader::Seek(int32_t offset, bool absolute) {
    if (IsFailed() || !Open())
        return;
    const int64_t position = GetPosition();
    const int64_t target = absolute ? offset : position + offset;
    // A short way ahead is read over: from 1000, up to 17384. A target further back needs a real
    // move, even when its bytes are still buffered.
    const bool isNear = target >= position && target <= position + BufferSize;
    if (isNear || target < 0 || static_cast<uint64_t>(target) > fileSize_) {
        BufferedStreamReader::Seek(offset, absolute); // Reads on, or fails.
        return;
    }
    if (!file_.SetPosition(static_cast<uint64_t>(target))) {
        Fail();
        return;
    }
    filePosition_ = static_cast<uint64_t>(target);
    MoveTo(static_cast<uint32_t>(target));
}

uint32_t FileStreamReader::SourceRemaining() {
    return Open() ? static_cast<uint32_t>(std::min<uint64_t>(Unknown, fileSize_ - filePosition_)) : 0;
}

uint32_t FileStreamReader::ReadFromSource(void* destination, uint32_t size) {
    if (!Open())
        return 0;
    const auto count = static_cast<uint32_t>(std::min<uint64_t>(size, fileSize_ - filePosition_));
    if (!file_.Read(destination, count))
        return 0;
    filePosition_ += count;
    return count;
}

bool FileStreamReader::Open() {
    if (state_ == NotTried) {
        // The file may have been open and read before, while filePosition_ starts at 0.
        state_ = file_.OpenRead() && file_.SetPosition(0) ? Opened : Failed;
        fileSize_ = file_.GetSize();
    }
    return state_ == Opened;
}

} // namespace Core::IO
