#include "Platform/Video/FileReader.h"

#include "Platform/Clock.h"
#include "Platform/Files.h"
#include "Platform/Threads.h"
#include "Platform/Video/SourceThread.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace Platform::Video {

namespace {

constexpr AVRational Units{1, 10'000'000}; // 100 ns

constexpr int64_t Second = 10'000'000;
constexpr int64_t FrameTime = Second / 25;

/// Many files play at once.
constexpr int DecoderThreads = 2;

/// Between two looks at a file that is being written, in nanoseconds.
constexpr uint64_t WritingPause = 500'000'000;

/// Nothing for what is no file: a pipe would wait for its writer.
std::optional<struct stat> Look(const std::string& path) {
    struct stat file {};
    if (stat(GetSystemPath(path).c_str(), &file) != 0 || !S_ISREG(file.st_mode))
        return {};
    return file;
}

bool IsSame(const struct stat& one, const struct stat& other) {
    return one.st_dev == other.st_dev && one.st_ino == other.st_ino && one.st_size == other.st_size &&
           one.st_mtim.tv_sec == other.st_mtim.tv_sec && one.st_mtim.tv_nsec == other.st_mtim.tv_nsec;
}

/// Some kinds of film can be opened before they are complete. The clock of a file server may be ahead.
bool IsBeingWritten(const struct stat& file) {
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    const double age = static_cast<double>(now.tv_sec - file.st_mtim.tv_sec) * 1e9 +
                       static_cast<double>(now.tv_nsec - file.st_mtim.tv_nsec);
    return age >= 0 && age < static_cast<double>(WritingPause);
}

int64_t GetDuration(const AVFrame& picture) {
#if LIBAVUTIL_VERSION_INT >= AV_VERSION_INT(57, 30, 100)
    return picture.duration;
#else
    return picture.pkt_duration;
#endif
}

const uint8_t* GetDisplayMatrix(const AVStream& stream) {
#if LIBAVCODEC_VERSION_INT >= AV_VERSION_INT(60, 31, 102)
    const AVCodecParameters& codec = *stream.codecpar;
    const AVPacketSideData* const matrix =
        av_packet_side_data_get(codec.coded_side_data, codec.nb_coded_side_data, AV_PKT_DATA_DISPLAYMATRIX);
    return matrix ? matrix->data : nullptr;
#else
    return av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
#endif
}

/// By the matrix that leads from stored places to shown ones. What is no right angle becomes the nearest.
Drawing::Orientation GetOrientation(const uint8_t* bytes) {
    if (!bytes)
        return {};
    const auto* const matrix = reinterpret_cast<const int32_t*>(bytes);
    const int64_t xToX = matrix[0], xToY = matrix[1], yToX = matrix[3], yToY = matrix[4];
    if (std::abs(xToX) + std::abs(yToY) >= std::abs(xToY) + std::abs(yToX))
        return {.fromRight = xToX < 0, .fromBottom = yToY < 0};
    return {.fromRight = xToY < 0, .fromBottom = yToX < 0, .isTransposed = true};
}

} // namespace

bool FileReader::Open() {
    stream_ = nullptr;
    start_ = AV_NOPTS_VALUE;
    hasFrames_ = false;
    wanted_.reset();
    packet_.reset(av_packet_alloc());
    picture_.reset(av_frame_alloc());
    next_.reset(av_frame_alloc());
    if (!packet_ || !picture_ || !next_ || !OpenFormat() || !OpenCodec())
        return false;
    ForgetPictures(0);
    return true;
}

/// A name with a colon is no protocol, and a playlist can't reach a network.
bool FileReader::OpenFormat() {
    const std::optional<struct stat> file = Look(path_);
    if (!file)
        return false;
    file_ = *file;
    AVFormatContext* context = avformat_alloc_context();
    if (!context)
        return false;
    context->interrupt_callback = {
        [](void* reader) -> int { return static_cast<FileReader*>(reader)->IsInterrupted(); }, this};
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    const int result =
        avformat_open_input(&context, ("file:" + GetSystemPath(path_)).c_str(), nullptr, &options);
    av_dict_free(&options);
    format_.reset(context); // null after a failure
    return result >= 0 && avformat_find_stream_info(context, nullptr) >= 0;
}

bool FileReader::OpenCodec() {
    const AVCodec* decoder = nullptr;
    const int index = av_find_best_stream(format_.get(), AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
    if (index < 0 || !decoder)
        return false;
    for (unsigned i = 0; i < format_->nb_streams; i++)
        format_->streams[i]->discard = i == static_cast<unsigned>(index) ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
    stream_ = format_->streams[index];
    codec_.reset(avcodec_alloc_context3(decoder));
    if (!codec_ || avcodec_parameters_to_context(codec_.get(), stream_->codecpar) < 0)
        return false;
    codec_->pkt_timebase = stream_->time_base;
    codec_->thread_count = DecoderThreads;
    return avcodec_open2(codec_.get(), decoder, nullptr) >= 0;
}

/// Some files have no list of key frames. A jump into the middle of a group of frames finds at most the
/// next group, so it is tried again from further ahead.
FrameReader::Progress FileReader::Read(Sample& sample) {
    Progress progress = ReadNext(sample);
    if (!wanted_)
        return progress;
    const int64_t wanted = *wanted_;
    const int64_t farthest = 2 * (wanted + Second);
    for (int64_t lead = Second; (sample.ended || sample.time > wanted) && lead <= farthest; lead *= 2) {
        sample = {};
        if (!JumpTo(wanted - lead))
            return Progress::Failed;
        progress = ReadNext(sample);
    }
    wanted_.reset();
    return progress;
}

FrameReader::Progress FileReader::ReadNext(Sample& sample) {
    if (!hasNext_ && !Decode()) {
        sample.ended = true;
        sample.time = nextTime_;
        return hasFrames_ && !IsInterrupted() ? Progress::Sample : Progress::Failed;
    }
    std::swap(picture_, next_);
    sample.time = nextTime_;
    const int64_t duration = GetDuration(*picture_);
    nextTime_ += duration > 0 ? av_rescale_q(duration, stream_->time_base, Units) : FrameTime;
    Decode();
    sample.duration = nextTime_ - sample.time;
    sample.isReplaced = std::exchange(isReplaced_, false);
    sample.succeeded = packer_.Pack(*picture_, frame_);
    hasFrames_ |= sample.succeeded;
    // Many streams tell it at key frames only.
    if (const auto* const told = av_frame_get_side_data(picture_.get(), AV_FRAME_DATA_DISPLAYMATRIX))
        orientation_ = GetOrientation(told->data);
    frame_.orientation = orientation_;
    sample.frame = &frame_;
    return Progress::Sample;
}

/// The next picture. Damaged ones are left out. False at the end.
bool FileReader::Decode() {
    hasNext_ = false;
    while (!IsInterrupted()) {
        const int result = avcodec_receive_frame(codec_.get(), next_.get());
        if (result == AVERROR_EOF)
            return false;
        if (result >= 0)
            break;
        Feed();
    }
    const int64_t stamp = next_->best_effort_timestamp;
    if (start_ == AV_NOPTS_VALUE)
        start_ = stamp;
    if (stamp != AV_NOPTS_VALUE)
        nextTime_ = av_rescale_q(stamp - start_, stream_->time_base, Units);
    hasNext_ = !IsInterrupted();
    return hasNext_;
}

/// Gives the decoder its next packet. Damaged ones are left out, and where the file can't be read any further
/// it ends.
void FileReader::Feed() {
    const int result = av_read_frame(format_.get(), packet_.get());
    if (result < 0) {
        avcodec_send_packet(codec_.get(), nullptr);
        return;
    }
    if (packet_->stream_index == stream_->index)
        avcodec_send_packet(codec_.get(), packet_.get());
    av_packet_unref(packet_.get());
}

/// The start is found in every file; where other times can't be, reading goes on.
bool FileReader::Seek(int64_t time) {
    if (time == 0 && HasChanged())
        return OpenAnew();
    wanted_ = time;
    // In streams for broadcast, times are found near a place only, and may begin anew.
    const bool isBroadcast = format_->iformat->flags & AVFMT_TS_DISCONT;
    if (time > 0 || !isBroadcast || av_seek_frame(format_.get(), -1, 0, AVSEEK_FLAG_BYTE) < 0)
        return JumpTo(time);
    ForgetPictures(time);
    return true;
}

/// One that was deleted plays on.
bool FileReader::HasChanged() const {
    const std::optional<struct stat> file = Look(path_);
    return file && !IsSame(*file, file_);
}

/// Waits until the file is complete. All who wait for it look at the same moments, so that they stay in step.
bool FileReader::OpenAnew() {
    while (!IsInterrupted()) {
        const std::optional<struct stat> file = Look(path_);
        if (file && !IsBeingWritten(*file) && Open() && Decode()) {
            isReplaced_ = true;
            return true;
        }
        SleepUntil((Nanoseconds() / WritingPause + 1) * WritingPause);
    }
    return false;
}

bool FileReader::JumpTo(int64_t time) {
    const int64_t known = start_ == AV_NOPTS_VALUE ? stream_->start_time : start_;
    const int64_t start = known == AV_NOPTS_VALUE ? 0 : known;
    const int64_t stamp = start + av_rescale_q(time, Units, stream_->time_base);
    if (av_seek_frame(format_.get(), stream_->index, stamp, AVSEEK_FLAG_BACKWARD) < 0)
        return time > 0 || Open();
    ForgetPictures(time);
    return true;
}

void FileReader::ForgetPictures(int64_t time) {
    avcodec_flush_buffers(codec_.get());
    hasNext_ = false;
    nextTime_ = std::max<int64_t>(time, 0);
    if (nextTime_ == 0)
        orientation_ = GetOrientation(GetDisplayMatrix(*stream_));
}

std::unique_ptr<VideoSource> OpenVideoFile(const std::string& path, Receiver& receiver) {
    return std::make_unique<SourceThread>(std::make_unique<FileReader>(path), receiver);
}

} // namespace Platform::Video
