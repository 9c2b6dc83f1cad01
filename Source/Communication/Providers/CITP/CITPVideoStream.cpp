/*
 * Builds the request for one video source of a media server and turns the frames that come back
 * into images. `CreateRequest` chooses format, size and rate from the consumers and from what the
 * server supports. `HandleFrame` puts fragments together where the format calls for it, decodes
 * the picture and hands it to the conduit; a frame that yields no picture leaves the conduit as it
 * was. The description of the source is shared between threads, so it is copied as a whole under
 * the mutex.
 */
#include "Communication/Providers/CITP/CITPVideoStream.h"

#include "Communication/Providers/CITP/CITPSession.h"
#include "Core/Imaging/Jpeg.h"
#include "Core/Imaging/Png.h"

#include <cmath>

namespace Communication::Providers {

using namespace CITPProtocol;

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;

namespace {

constexpr uint32_t LongestSide = 4096;

/// Of what is asked for, by the number of the video format.
constexpr uint16_t Sides[] = {120, 240, 360, 480, 720, 1080};
constexpr int32_t PreviewFormat = 1;
constexpr uint8_t FrameRate = 25;
constexpr uint8_t PreviewFrameRate = 10;

/// Of a side whose share is less than a pixel, one remains.
uint16_t Scale(uint16_t side, uint16_t shorter, uint16_t longer) {
    // Rounds to the nearest pixel: a side of 720 for a source of 1920 by 1080 gives 405. The
    // callers pass a longer side that is greater than the shorter one, so the divisor is never 0.
    const float scaled = static_cast<float>(shorter) / static_cast<float>(longer) * side;
    return static_cast<uint16_t>(std::max(std::floor(scaled + 0.5f), 1.0f));
}

/// Three bytes for each pixel.
Ref<Image> ReadPixels(const Uuid& id, const MSEX_StreamFrame& frame, std::span<const uint8_t> data) {
    // The product is formed in 64 bits so that it can't wrap. The loop below relies on this check,
    // as it doesn't look at the length again.
    if (data.size() != uint64_t{frame.width} * frame.height * 3)
        return nullptr;
    const Ref<Image> image = Image::Create(id, frame.width, frame.height, Core::Imaging::Alpha::Opaque,
                                           Core::Imaging::PixelFormat::Bgra8);
    if (!image)
        return nullptr;
    const bool isBlueFirst = frame.version == 0x0100;
    const uint8_t* bytes = data.data();
    for (uint32_t& pixel : image->GetPixels()) {
        const uint32_t red = bytes[isBlueFirst ? 2 : 0];
        const uint32_t blue = bytes[isBlueFirst ? 0 : 2];
        // With red first, the bytes 10 20 30 (hexadecimal) become 0xFF102030, which lies in memory
        // as blue, green, red, alpha on a little-endian machine.
        pixel = 0xFF000000 | red << 16 | uint32_t{bytes[1]} << 8 | blue;
        bytes += 3;
    }
    return image;
}

/// A picture of a few bytes can claim any size. So it is read only when it is as large as announced.
Ref<Image> ReadPicture(const Uuid& id, const MSEX_StreamFrame& frame, uint32_t format,
                       std::span<const uint8_t> data) {
    const Core::Imaging::ImageSize size{frame.width, frame.height};
    // Applies to raw pixels too, and comes before anything is decoded or allocated.
    if (std::min(size.width, size.height) == 0 || std::max(size.width, size.height) > LongestSide)
        return nullptr;
    // The formats for fragments don't occur here, since `HandleFrame` has replaced them by those
    // of whole pictures.
    switch (format) {
    case Tag("JPEG"):
        return Core::Imaging::ReadJpegSize(data) == size ? Core::Imaging::DecodeJpeg(id, data) : nullptr;
    case Tag("PNG "):
        return Core::Imaging::ReadPngSize(data) == size
                   ? Core::Imaging::DecodePng(id, data, Core::Imaging::Alpha::Present)
                   : nullptr;
    case Tag("RGB8"):
        return ReadPixels(id, frame, data);
    default:
        return nullptr;
    }
}

} // namespace

CITPVideoStream::CITPVideoStream(Base::MediaServer& server, const CITPSession& session, const Source& source)
    : MediaStream(server, Kind::Video), session_(session), identifier_(source.identifier) {
    SetSource(source);
}

CITPVideoStream::Source CITPVideoStream::GetSource() const {
    const std::lock_guard lock(mutex_);
    return source_;
}

void CITPVideoStream::SetSource(const Source& source) {
    const std::lock_guard lock(mutex_);
    source_ = source;
    source_.name = CleanText(source.name);
}

Core::Types::String CITPVideoStream::GetDisplayName() const {
    return GetSource().name;
}

Core::Types::String CITPVideoStream::GetPathKey() const {
    return session_.GetStreamKey(identifier_);
}

Base::MediaStream::Entry CITPVideoStream::CreateEntry() const {
    // One copy for all fields, so that name and size belong to the same description even if
    // `SetSource` runs meanwhile.
    const Source source = GetSource();
    return {.server = GetServer().GetIdentity(),
            .kind = GetKind(),
            .identity = GetIdentity(),
            .serverName = GetServer().GetName(),
            .displayName = source.name,
            .pathKey = GetPathKey(),
            .number = 255,
            .width = source.width,
            .height = source.height};
}

// `videoFormat` is an index into `Sides`, so it has to be from 0 to 5.
MSEX_RequestStream CITPVideoStream::CreateRequest(int32_t videoFormat,
                                                  const std::vector<uint32_t>& serverFormats) const {
    const auto isSupported = [&](uint32_t format) { return std::ranges::count(serverFormats, format) > 0; };
    const bool isPreview = CountConsumers(false) == 0;
    // With preview consumers alone, a choice of 1080 comes down to 240, and a smaller one stays.
    if (isPreview)
        videoFormat = std::min(videoFormat, PreviewFormat);
    // Raw pixels are large, so they are asked for at the smallest size only.
    if (!isSupported(Tag("JPEG")))
        videoFormat = 0;
    MSEX_RequestStream request{.source = identifier_,
                               .format = Tag("RGB8"),
                               .width = Sides[videoFormat],
                               .height = Sides[videoFormat],
                               .framesPerSecond = isPreview ? PreviewFrameRate : FrameRate};
    if (videoFormat > 0)
        request.format = isSupported(Tag("fJPG")) ? Tag("fJPG") : Tag("JPEG");
    // The requested square shrinks on its shorter side. For a side of 480, a source of 1920 by
    // 1080 gives 480 by 270, and one of 1080 by 1920 gives 270 by 480. With equal sides it stays a
    // square.
    const Source source = GetSource();
    if (source.height < source.width)
        request.height = Scale(request.width, source.height, source.width);
    else if (source.width < source.height)
        request.width = Scale(request.height, source.width, source.height);
    return request;
}

void CITPVideoStream::HandleFrame(const MSEX_StreamFrame& frame) {
    std::span<const uint8_t> data = frame.data;
    uint32_t format = frame.format;
    if (format == Tag("fJPG") || format == Tag("fPNG")) {
        data = fragments_.Add(data);
        format = format == Tag("fJPG") ? Tag("JPEG") : Tag("PNG ");
    }
    // Empty data is no error here: it covers fragments that don't make up a picture yet.
    const Ref<Image> picture = data.empty() ? nullptr : ReadPicture(GetIdentity(), frame, format, data);
    if (!picture)
        return;
    // Only pictures that could be read count. As all share one identity, the counter is what tells
    // them apart.
    picture->SetChangeCounter(++pictureCount_);
    GetConduit().SetImage(picture);
}

} // namespace Communication::Providers
