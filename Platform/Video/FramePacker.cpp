/*
 * Turns decoded pictures into frames of the few layouts that PixelLayout names. Pack passes a
 * picture on without copying if its layout, range and matrix already fit; otherwise Convert scales
 * it into a buffer of the packer. BT.709 becomes BGRA, as does RGB, and other pictures become NV12
 * with limited range. Prepare keeps scaler and buffer for as long as the setup stays the same.
 */
#include "Platform/Video/FramePacker.h"

#include <cstdlib>
#include <optional>

extern "C" {
#include <libavutil/opt.h>
#include <libavutil/pixdesc.h>
}

namespace Platform::Video {

namespace {

/// The scaler writes whole vectors.
constexpr int Alignment = 64;

bool IsRgb(int format) {
    const AVPixFmtDescriptor* const description = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(format));
    // A palette holds RGB colours, so such pictures count as RGB, too.
    return description && description->flags & (AV_PIX_FMT_FLAG_RGB | AV_PIX_FMT_FLAG_PAL);
}

/// Films in high definition that don't name their matrix mean this one, too.
bool IsBt709(const AVFrame& picture) {
    constexpr int MostLines = 576; // of others
    return !IsRgb(picture.format) &&
           (picture.colorspace == AVCOL_SPC_BT709 ||
            (picture.colorspace == AVCOL_SPC_UNSPECIFIED && picture.height > MostLines));
}

std::optional<PixelLayout> GetLayout(const AVFrame& picture) {
    switch (picture.format) {
    case AV_PIX_FMT_BGRA:
    case AV_PIX_FMT_BGR0:
        return PixelLayout::Bgra;
    case AV_PIX_FMT_BGR24:
        return PixelLayout::Bgr24;
    case AV_PIX_FMT_YUYV422:
        return PixelLayout::Yuy2;
    case AV_PIX_FMT_NV12:
        // Decoders may keep the planes apart.
        if (picture.linesize[0] > 0 && picture.linesize[1] == picture.linesize[0] &&
            picture.data[1] == picture.data[0] + ptrdiff_t{picture.linesize[0]} * picture.height)
            return PixelLayout::Nv12;
        break;
    }
    return std::nullopt;
}

size_t GetSize(PixelLayout layout, int height, int stride) {
    // NV12 has half as many rows of chroma, rounded up: a height of 5 needs 5 + 3 = 8 rows.
    const int rows = layout == PixelLayout::Nv12 ? height + (height + 1) / 2 : height;
    return static_cast<size_t>(rows) * static_cast<size_t>(std::abs(stride));
}

Frame Describe(PixelLayout layout, const AVFrame& picture, int stride, const uint8_t* top) {
    // With a negative stride the top row has the highest address. For a stride of -400 and 3 rows,
    // the bytes begin 800 before the top and span 1200.
    const uint8_t* const first = stride < 0 ? top + ptrdiff_t{stride} * (picture.height - 1) : top;
    return {layout,
            static_cast<uint32_t>(picture.width),
            static_cast<uint32_t>(picture.height),
            stride,
            {first, GetSize(layout, picture.height, stride)}};
}

} // namespace

/// The library would report every damaged frame on the error stream.
FramePacker::FramePacker() {
    // The level applies to the whole process, not just to this object.
    av_log_set_level(AV_LOG_QUIET);
}

bool FramePacker::Pack(const AVFrame& picture, Frame& frame) {
    const bool isFullRange = picture.color_range == AVCOL_RANGE_JPEG && !IsRgb(picture.format);
    const std::optional<PixelLayout> layout = GetLayout(picture);
    if (!layout || isFullRange || IsBt709(picture))
        return Convert(picture, isFullRange, frame);
    // The frame borrows the memory of the picture and is valid only as long as that is.
    frame = Describe(*layout, picture, picture.linesize[0], picture.data[0]);
    return true;
}

bool FramePacker::Convert(const AVFrame& picture, bool isFullRange, Frame& frame) {
    const bool isRgb = IsRgb(picture.format) || IsBt709(picture);
    const PixelLayout layout = isRgb ? PixelLayout::Bgra : PixelLayout::Nv12;
    // Rounded up to a multiple of 64: a width of 854 gives 3456 bytes for BGRA and 896 for NV12.
    const int stride = (picture.width * (isRgb ? 4 : 1) + Alignment - 1) & -Alignment;
    // This must come before the look at bytes_, because a new setup drops the old buffer, whose
    // size may no longer fit.
    if (!Prepare(picture, isRgb ? AV_PIX_FMT_BGRA : AV_PIX_FMT_NV12, isFullRange))
        return false;
    if (!bytes_)
        bytes_.reset(static_cast<uint8_t*>(av_malloc(GetSize(layout, picture.height, stride) + Alignment)));
    if (!bytes_)
        return false;
    // The next conversion overwrites these bytes, so a frame lasts only until then.
    frame = Describe(layout, picture, stride, bytes_.get());
    uint8_t* const planes[4] = {bytes_.get(), bytes_.get() + ptrdiff_t{stride} * picture.height};
    const int strides[4] = {stride, isRgb ? 0 : stride};
    return sws_scale(scaler_.get(), picture.data, picture.linesize, 0, picture.height, planes, strides) ==
           picture.height;
}

/// Pictures of one stream nearly always have one setup.
bool FramePacker::Prepare(const AVFrame& picture, AVPixelFormat target, bool isFullRange) {
    // The matrix needs no place of its own: for pictures that aren't RGB, the target is BGRA
    // exactly when they are BT.709.
    const Setup setup{picture.width, picture.height, picture.format, target, isFullRange};
    if (scaler_ && setup == setup_)
        return true;
    setup_ = setup;
    bytes_ = nullptr;
    scaler_.reset(sws_alloc_context());
    if (!scaler_)
        return false;
    const bool isBt709 = IsBt709(picture);
    const std::pair<const char*, int64_t> options[] = {
        {"srcw", picture.width},
        {"srch", picture.height},
        {"src_format", picture.format},
        {"dstw", picture.width},
        {"dsth", picture.height},
        {"dst_format", target},
        {"sws_flags",
         SWS_BILINEAR | (isBt709 ? 0 : SWS_ACCURATE_RND)}, // It would take BT.709 five times as long.
        {"src_range", isFullRange},
        {"dst_range", 0},
    };
    for (const auto& [name, value] : options)
        av_opt_set_int(scaler_.get(), name, value, 0);
    // The scaler wouldn't assume BT.709 by itself, so the matrix is set after the initialization.
    // Brightness stays at 0, and 1 << 16 is a contrast and saturation of 1.
    const int* const matrix = sws_getCoefficients(SWS_CS_ITU709);
    if (sws_init_context(scaler_.get(), nullptr, nullptr) >= 0 &&
        (!isBt709 || sws_setColorspaceDetails(scaler_.get(), matrix, isFullRange, matrix, false, 0, 1 << 16,
                                              1 << 16) >= 0))
        return true;
    // Without a scaler the next call tries again, even though setup_ already matches.
    scaler_ = nullptr;
    return false;
}

} // namespace Platform::Video
