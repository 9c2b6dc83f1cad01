/*
 * Lets unique_ptr own FFmpeg's objects, with one deleter whose overloads pick the matching release
 * function by type.
 */
#pragma once

#include <memory>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

/// Owners for the objects of the decoding library.
namespace Platform::Video {

struct FfmpegDeleter {
    void operator()(AVFormatContext* context) const { avformat_close_input(&context); }
    void operator()(AVCodecContext* context) const { avcodec_free_context(&context); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(SwsContext* context) const { sws_freeContext(context); }
    // For bytes from av_malloc only; memory from new[] would be released by the wrong allocator.
    void operator()(uint8_t* bytes) const { av_free(bytes); }
};

template <typename T>
using FfmpegPointer = std::unique_ptr<T, FfmpegDeleter>;

} // namespace Platform::Video
