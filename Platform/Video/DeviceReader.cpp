/*
 * Captures video through V4L2 with buffers that are mapped into memory. Open adopts the signal,
 * chooses a format, queues the buffers and starts the stream. Capture then takes out what the
 * device has filled and keeps only the newest buffer, which goes back when the next one comes.
 * Read turns it into a frame, by pointing at the mapped bytes or by decoding them. Streams whose
 * frames build on each other are decoded already during Capture.
 */
#include "Platform/Video/DeviceReader.h"

#include "Platform/Video/SourceThread.h"

#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <unistd.h>

extern "C" {
#include <libavutil/imgutils.h>
}

namespace Platform::Video {

namespace {

constexpr uint32_t BufferType = V4L2_BUF_TYPE_VIDEO_CAPTURE;
/// One is read, one is being filled, and the others are for late readers.
constexpr uint32_t BufferCount = 4;

struct DeviceFormat {
    uint32_t code;
    AVPixelFormat pixels; ///< none: compressed
    AVCodecID codec = AV_CODEC_ID_NONE;
};

// The order here decides nothing, as ChooseFormat follows the order of the device. Without an
// entry, a format is passed over.
constexpr DeviceFormat Formats[] = {
    {V4L2_PIX_FMT_XBGR32, AV_PIX_FMT_BGR0},
    {V4L2_PIX_FMT_ABGR32, AV_PIX_FMT_BGR0},
    {V4L2_PIX_FMT_BGR32, AV_PIX_FMT_BGR0},
    {V4L2_PIX_FMT_BGR24, AV_PIX_FMT_BGR24},
    {V4L2_PIX_FMT_YUYV, AV_PIX_FMT_YUYV422},
    {V4L2_PIX_FMT_NV12, AV_PIX_FMT_NV12},
    {V4L2_PIX_FMT_RGB24, AV_PIX_FMT_RGB24},
    {V4L2_PIX_FMT_RGB565, AV_PIX_FMT_RGB565LE},
    {V4L2_PIX_FMT_UYVY, AV_PIX_FMT_UYVY422},
    {V4L2_PIX_FMT_YVYU, AV_PIX_FMT_YVYU422},
    {V4L2_PIX_FMT_NV21, AV_PIX_FMT_NV21},
    {V4L2_PIX_FMT_YUV420, AV_PIX_FMT_YUV420P},
    {V4L2_PIX_FMT_YUV422P, AV_PIX_FMT_YUV422P},
    {V4L2_PIX_FMT_GREY, AV_PIX_FMT_GRAY8},
    {V4L2_PIX_FMT_MJPEG, AV_PIX_FMT_NONE, AV_CODEC_ID_MJPEG},
    {V4L2_PIX_FMT_JPEG, AV_PIX_FMT_NONE, AV_CODEC_ID_MJPEG},
    {V4L2_PIX_FMT_H264, AV_PIX_FMT_NONE, AV_CODEC_ID_H264},
    {V4L2_PIX_FMT_HEVC, AV_PIX_FMT_NONE, AV_CODEC_ID_HEVC},
};

AVColorSpace GetMatrix(const v4l2_pix_format& pixels) {
    uint32_t encoding = pixels.ycbcr_enc;
    // By default the colour space implies the encoding: Rec. 709 gives BT.709. Whatever isn't
    // BT.709 in the end is treated as SMPTE 170M.
    if (encoding == V4L2_YCBCR_ENC_DEFAULT)
        encoding = V4L2_MAP_YCBCR_ENC_DEFAULT(pixels.colorspace);
    return encoding == V4L2_YCBCR_ENC_709 ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
}

const DeviceFormat* Find(uint32_t code) {
    for (const DeviceFormat& format : Formats)
        if (format.code == code)
            return &format;
    return nullptr;
}

template <typename Argument>
bool Control(int device, unsigned long request, Argument* argument) {
    // A signal may interrupt the call, which is then repeated. After a failure errno still tells
    // the reason, and Capture relies on that.
    return TEMP_FAILURE_RETRY(ioctl(device, request, argument)) >= 0;
}

v4l2_buffer MakeBuffer(uint32_t index = 0) {
    v4l2_buffer buffer{};
    buffer.index = index;
    buffer.type = BufferType;
    buffer.memory = V4L2_MEMORY_MMAP;
    return buffer;
}

/// Capture cards take the timing of what is connected only when they are told to.
void AdoptSignal(int device) {
    // Results are ignored on purpose: cameras have no such timings, and a device without the event
    // can still stream.
    v4l2_dv_timings timings{};
    if (Control(device, VIDIOC_QUERY_DV_TIMINGS, &timings))
        Control(device, VIDIOC_S_DV_TIMINGS, &timings);
    v4l2_event_subscription change{};
    change.type = V4L2_EVENT_SOURCE_CHANGE;
    Control(device, VIDIOC_SUBSCRIBE_EVENT, &change);
}

} // namespace

bool DeviceReader::Open() {
    // Capture also calls this on a running device, so everything old goes first. start_ survives,
    // and the times continue after the interruption. What a failure leaves open is released by the
    // next Close.
    Close();
    picture_.reset(av_frame_alloc());
    device_ = open(path_.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
    if (device_ < 0 || !picture_)
        return false;
    AdoptSignal(device_);
    int type = BufferType;
    return ChooseFormat() && MapBuffers() && Control(device_, VIDIOC_STREAMON, &type);
}

void DeviceReader::Close() {
    held_.reset();
    isNew_ = false;
    hasFrames_ = false;
    needsAllFrames_ = false;
    codec_ = nullptr;
    if (device_ < 0)
        return;
    int type = BufferType;
    // Stopping the stream takes all buffers out of the queues, so the held one needn't be given
    // back before.
    Control(device_, VIDIOC_STREAMOFF, &type);
    for (const Mapping& mapping : mappings_)
        munmap(mapping.bytes, mapping.size);
    mappings_.clear();
    close(device_);
    device_ = -1;
}

/// The first in the device's own order that can be shown, in the size that it is set to.
bool DeviceReader::ChooseFormat() {
    v4l2_format format{};
    format.type = BufferType;
    if (!Control(device_, VIDIOC_G_FMT, &format))
        return false;
    v4l2_fmtdesc offered{};
    offered.type = BufferType;
    for (; Control(device_, VIDIOC_ENUM_FMT, &offered); offered.index++) {
        if (!Find(offered.pixelformat))
            continue;
        // Each attempt starts from the current size. The zeros let the driver work out stride and
        // size for the new format. It may also put another format in place of the wanted one and
        // still report success, hence the comparison.
        v4l2_format wanted = format;
        wanted.fmt.pix.pixelformat = offered.pixelformat;
        wanted.fmt.pix.bytesperline = 0;
        wanted.fmt.pix.sizeimage = 0;
        if (Control(device_, VIDIOC_S_FMT, &wanted) && wanted.fmt.pix.pixelformat == offered.pixelformat)
            return Adopt(wanted);
    }
    return false;
}

bool DeviceReader::Adopt(const v4l2_format& format) {
    const v4l2_pix_format& pixels = format.fmt.pix;
    // Find can't return null here, as ChooseFormat has looked up the same code.
    const DeviceFormat& known = *Find(pixels.pixelformat);
    format_ = known.pixels;
    width_ = static_cast<int>(pixels.width);
    height_ = static_cast<int>(pixels.height);
    stride_ = static_cast<int>(pixels.bytesperline);
    isFullRange_ = pixels.quantization == V4L2_QUANTIZATION_FULL_RANGE;
    matrix_ = GetMatrix(pixels);
    return known.codec == AV_CODEC_ID_NONE ? av_image_check_size(pixels.width, pixels.height, 0, nullptr) >= 0
                                           : OpenCodec(known.codec);
}

bool DeviceReader::OpenCodec(AVCodecID id) {
    const AVCodec* const decoder = avcodec_find_decoder(id);
    const AVCodecDescriptor* const description = avcodec_descriptor_get(id);
    codec_.reset(decoder ? avcodec_alloc_context3(decoder) : nullptr);
    if (!codec_ || !description)
        return false;
    // Motion JPEG has only independent pictures, so those that nobody reads needn't be decoded.
    // H.264 and HEVC refer to earlier pictures, so leaving one out would spoil the following ones.
    needsAllFrames_ = !(description->props & AV_CODEC_PROP_INTRA_ONLY);
    codec_->flags |= AV_CODEC_FLAG_LOW_DELAY;
    return avcodec_open2(codec_.get(), decoder, nullptr) >= 0;
}

bool DeviceReader::MapBuffers() {
    v4l2_requestbuffers request{};
    request.count = BufferCount;
    request.type = BufferType;
    request.memory = V4L2_MEMORY_MMAP;
    if (!Control(device_, VIDIOC_REQBUFS, &request))
        return false;
    // The driver may have changed the count, so request.count is used from here on.
    for (uint32_t i = 0; i < request.count; i++) {
        v4l2_buffer buffer = MakeBuffer(i);
        if (!Control(device_, VIDIOC_QUERYBUF, &buffer))
            return false;
        void* const bytes =
            mmap(nullptr, buffer.length, PROT_READ | PROT_WRITE, MAP_SHARED, device_, buffer.m.offset);
        if (bytes == MAP_FAILED)
            return false;
        // Recorded before it is queued, so that Close unmaps it even if queueing fails.
        mappings_.push_back({static_cast<uint8_t*>(bytes), buffer.length});
        if (!Control(device_, VIDIOC_QBUF, &buffer))
            return false;
    }
    // One buffer is held between captures, so the device needs at least one more to fill.
    return mappings_.size() > 1;
}

bool DeviceReader::Capture() {
    if (HasSourceChanged())
        return Open();
    v4l2_buffer buffer = MakeBuffer();
    // The device was opened without blocking, so the loop ends with EAGAIN once no filled buffer
    // is left. After another error the device is opened again, but only if it has delivered a
    // frame since the last time; otherwise a broken one would be reopened over and over.
    while (Control(device_, VIDIOC_DQBUF, &buffer)) {
        Keep(buffer);
        buffer = MakeBuffer();
    }
    // Without a signal some devices stop; one that is gone can't be opened again.
    return errno == EAGAIN || (hasFrames_ && Open());
}

bool DeviceReader::HasSourceChanged() {
    bool hasChanged = false;
    v4l2_event event{};
    while (Control(device_, VIDIOC_DQEVENT, &event))
        hasChanged |= event.type == V4L2_EVENT_SOURCE_CHANGE;
    return hasChanged;
}

void DeviceReader::Keep(const v4l2_buffer& buffer) {
    if (buffer.index >= mappings_.size())
        return;
    // The older buffer returns first, so no more than one is missing from the queue. If nobody has
    // read it, its frame is skipped.
    GiveBack();
    isNew_ = false;
    held_ = buffer.index;
    heldSize_ = std::min<size_t>(buffer.bytesused, mappings_[buffer.index].size);
    // A damaged buffer stays held but isn't new, so Read passes over it and the next Keep returns
    // it.
    if (buffer.flags & V4L2_BUF_FLAG_ERROR)
        return;
    // In units of 100 ns: 2 s and 500'000 µs make 25'000'000. If that is the first stamp, its time
    // is 0 and start_ becomes 25'000'000; a stamp of 25'400'000 then gets the time 400'000.
    const int64_t stamp = buffer.timestamp.tv_sec * int64_t{10'000'000} + buffer.timestamp.tv_usec * 10;
    time_ = stamp - start_.value_or(stamp);
    start_ = stamp - time_;
    hasFrames_ = true;
    // Where each frame is needed, it is decoded now, and it is new only if the decoder has
    // returned a picture. Otherwise the work waits for Read.
    isNew_ = !needsAllFrames_ || Decode(mappings_[buffer.index].bytes, heldSize_);
}

void DeviceReader::GiveBack() {
    if (!held_)
        return;
    v4l2_buffer buffer = MakeBuffer(*held_);
    Control(device_, VIDIOC_QBUF, &buffer);
    held_.reset();
}

FrameReader::Progress DeviceReader::Read(Sample& sample) {
    if (!std::exchange(isNew_, false))
        return Progress::Nothing;
    // isNew_ is set only while a buffer is held, so held_ has a value. A frame that Pack doesn't
    // convert points into this mapping or into picture_, and is valid only until the next Keep or
    // Close.
    const Mapping& held = mappings_[*held_];
    const bool hasPicture =
        needsAllFrames_ || (codec_ ? Decode(held.bytes, heldSize_) : Wrap(held.bytes, heldSize_));
    sample.succeeded = hasPicture && packer_.Pack(*picture_, frame_);
    sample.time = time_;
    sample.frame = &frame_;
    return Progress::Sample;
}

bool DeviceReader::Decode(const uint8_t* bytes, size_t size) {
    // The packet gets a copy because av_new_packet adds the padding that decoders require, which a
    // mapped buffer needn't have.
    const FfmpegPointer<AVPacket> packet(av_packet_alloc());
    if (!packet || av_new_packet(packet.get(), static_cast<int>(size)) < 0)
        return false;
    std::memcpy(packet->data, bytes, size); // the decoder reads beyond the end
    avcodec_send_packet(codec_.get(), packet.get());
    return avcodec_receive_frame(codec_.get(), picture_.get()) >= 0;
}

/// The picture is where the device has put it. False when bytes are missing.
bool DeviceReader::Wrap(uint8_t* bytes, size_t size) {
    const auto format = static_cast<AVPixelFormat>(format_);
    av_frame_unref(picture_.get());
    picture_->format = format_;
    picture_->width = width_;
    picture_->height = height_;
    picture_->color_range = isFullRange_ ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
    picture_->colorspace = matrix_;
    int strides[4] = {};
    if (av_image_fill_linesizes(strides, format, width_) < 0 || stride_ < strides[0])
        return false;
    // The device states the stride of the first plane only; the others grow in proportion. For YUV
    // 4:2:0 with a width of 640, the strides 640, 320 and 320 become 704, 352 and 352 if the
    // device uses 704.
    for (int plane = 3; plane >= 0; plane--)
        picture_->linesize[plane] = static_cast<int>(int64_t{strides[plane]} * stride_ / strides[0]);
    const int needed = av_image_fill_pointers(picture_->data, format, height_, bytes, picture_->linesize);
    return needed > 0 && static_cast<size_t>(needed) <= size;
}

/// Names come from project files, and opening other devices may do more than read them.
std::unique_ptr<VideoSource> OpenVideoDevice(const std::string& link, Receiver& receiver) {
    // Only direct entries of this folder are accepted: a further slash, as in a path with "..",
    // gives null, and so does a link that doesn't exist.
    static constexpr std::string_view Folder = "/dev/v4l/by-id/";
    if (!link.starts_with(Folder) || link.find('/', Folder.size()) != std::string::npos ||
        access(link.c_str(), F_OK) != 0)
        return nullptr;
    return std::make_unique<SourceThread>(std::make_unique<DeviceReader>(link), receiver);
}

} // namespace Platform::Video
