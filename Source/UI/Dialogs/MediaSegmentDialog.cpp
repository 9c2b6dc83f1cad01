/*
 * Lets the user give a picture size and a rectangle in it as pixels, while the caller's segment
 * keeps the rectangle as scale and offset. Build turns these factors into pixels, AcceptValues
 * demands that the rectangle lies within the picture on both axes, and Confirm turns the pixels
 * back. The segment is written in Confirm only.
 */
#include "UI/Dialogs/MediaSegmentDialog.h"

#include "Core/Phrases.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace UI::Dialogs {

using Core::GetPhrase;

namespace {

constexpr int32_t Most = std::numeric_limits<int32_t>::max();

struct Range {
    int32_t offset = 0;
    int32_t size = 0;
};

/// Levels may ask for anything, also for more pixels than there are.
int32_t Round(double pixels) {
    // Clamps before the cast, since converting a double beyond the range of int32_t is undefined.
    return static_cast<int32_t>(std::clamp(std::round(pixels), 0.0, static_cast<double>(Most)));
}

// Solves `u * scale + offset` for the segment's start, where it is 0. With 1920 pixels, scale 2
// and offset -0.5 the size is 960 and the start 480. The scale must not be 0, which Build checks.
Range FindRange(int32_t mediaSize, float offset, float scale) {
    const double size = mediaSize / static_cast<double>(scale);
    return {Round(-size * static_cast<double>(offset)), Round(size)};
}

bool Contains(const EditBox& mediaSize, const EditBox& offset, const EditBox& size) {
    // Adds in 64 bits, as each field may hold up to Most and the sum could overflow 32.
    return int64_t{offset.GetIntValue()} + size.GetIntValue() <= mediaSize.GetIntValue();
}

} // namespace

bool MediaSegmentDialog::Run(const WindowHandle& owner, MediaSegment& segment) {
    return Form::Run(std::make_unique<MediaSegmentDialog>(segment), owner,
                     GetPhrase(U"MediaSegmentDialog", U"Title"));
}

void MediaSegmentDialog::Build(FormGroup& column) {
    const auto& [mediaSize, offset, scale] = segment_;
    const bool isKnown = scale.x > 0 && scale.y > 0;
    const Range x = isKnown ? FindRange(mediaSize.x, offset.x, scale.x) : Range{0, mediaSize.x};
    const Range y = isKnown ? FindRange(mediaSize.y, offset.y, scale.y) : Range{0, mediaSize.y};

    FormGroup table = column.AddTable(3, 3);
    const auto addRow = [&table](const String& label, Vector2i value, int32_t least) {
        constexpr int32_t Width = 60;
        table.AddLabel(label);
        EditBox* const first = table.AddInteger(value.x, least, Most, Width);
        return Fields{first, table.AddInteger(value.y, least, Most, Width)};
    };
    mediaSize_ = addRow(GetPhrase(U"MediaSegmentDialog", U"MediaSize"), mediaSize, 1);
    offset_ = addRow(GetPhrase(U"MediaSegmentDialog", U"SegmentOffset"), {x.offset, y.offset}, 0);
    size_ = addRow(GetPhrase(U"MediaSegmentDialog", U"SegmentSize"), {x.size, y.size}, 1);
    column.AddButtons(GetPhrase(U"Common", U"Ok"));
}

bool MediaSegmentDialog::AcceptValues() {
    return Contains(*mediaSize_.x, *offset_.x, *size_.x) && Contains(*mediaSize_.y, *offset_.y, *size_.y);
}

void MediaSegmentDialog::Confirm() {
    const auto read = [](const Fields& fields) {
        return Vector2i{fields.x->GetIntValue(), fields.y->GetIntValue()};
    };
    const auto divide = [](Vector2i value, Vector2i by) {
        return Vector2f{static_cast<float>(value.x) / static_cast<float>(by.x),
                        static_cast<float>(value.y) / static_cast<float>(by.y)};
    };
    // Reverses FindRange: 480 and 960 of 1920 give offset -0.5 and scale 2. The size fields start
    // at 1, so there is no division by zero.
    const Vector2i offset = read(offset_);
    const Vector2i size = read(size_);
    segment_.mediaSize = read(mediaSize_);
    segment_.offset = divide({-offset.x, -offset.y}, size);
    segment_.scale = divide(segment_.mediaSize, size);
}

} // namespace UI::Dialogs
