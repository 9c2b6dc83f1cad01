#pragma once

#include "UI/Gx/Frame/RenderTargets.h"

#include <cstdint>

namespace UI::Gx {

/// A picture whose pieces are dealt like cards, so that each thread of a software renderer gets as much of
/// the bright places as of the dark ones. As Dealt.glsl reads it, which says more.
struct alignas(16) DealtPicture {
    using Size = RenderTargets::Size;

    static constexpr uint32_t TextureWidth = 1024;

    /// From a row of the texture on.
    static DealtPicture Make(const Size& size, uint32_t top) {
        DealtPicture picture = MakeWhole(size);
        // An odd number: else the pieces of a column would lie below each other in the picture, too.
        picture.piecesInRow = static_cast<int32_t>(CountPieces(size.width) | 1);
        picture.top = static_cast<int32_t>(top);
        return picture;
    }

    /// One that isn't dealt.
    static DealtPicture MakeWhole(const Size& size) {
        return {.width = static_cast<int32_t>(size.width), .height = static_cast<int32_t>(size.height)};
    }

    /// For a picture of this size, and one of half of it.
    static Size GetTextureSize(const Size& size) {
        return {TextureWidth, Make({size.width / 2, size.height / 2}, Make(size, 0).GetBottom()).GetBottom()};
    }

    Size GetSize() const { return {static_cast<uint32_t>(width), static_cast<uint32_t>(height)}; }

    /// Where it ends in the texture.
    uint32_t GetBottom() const {
        constexpr uint32_t PiecesInRow = TextureWidth / Side;
        const uint32_t pieces = static_cast<uint32_t>(piecesInRow) * CountPieces(GetSize().height);
        return static_cast<uint32_t>(top) + (pieces + PiecesInRow - 1) / PiecesInRow * Side;
    }

    int32_t width = 0;
    int32_t height = 0;
    int32_t piecesInRow = 0; ///< 0: it isn't dealt
    int32_t top = 0;

private:
    static constexpr uint32_t Side = 8; ///< of a piece, in pixels

    static uint32_t CountPieces(uint32_t length) { return (length + Side - 1) / Side; }
};

} // namespace UI::Gx
