#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

using Core::Types::Composite::Vector2f;

/// The part of a picture that a lamp shows. Its place is given as lamps take it: what lies at u in the
/// picture, from 0 to 1, lies at `u * scale + offset` in the segment.
struct MediaSegment {
    Vector2i mediaSize; ///< In pixels.
    Vector2f offset;
    Vector2f scale; ///< 0: not known.

    friend bool operator==(const MediaSegment&, const MediaSegment&) = default;
};

/// Asks for the size of the picture, and for a rectangle in it.
class MediaSegmentDialog : public Form {
public:
    /// True when the user has confirmed. What isn't known begins as the whole picture.
    static bool Run(const WindowHandle& owner, MediaSegment& segment);

    explicit MediaSegmentDialog(MediaSegment& segment) : segment_(segment) {}

private:
    struct Fields {
        EditBox* x = nullptr;
        EditBox* y = nullptr;
    };

    void Build(FormGroup& column) override;
    bool AcceptValues() override;
    void Confirm() override;

    MediaSegment& segment_;
    Fields mediaSize_;
    Fields offset_;
    Fields size_;
};

} // namespace UI::Dialogs
