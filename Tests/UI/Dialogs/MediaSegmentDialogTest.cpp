/*
 * Opens the dialog on a segment of a picture, compares the numbers it shows, types others and
 * presses Enter. The dialog shows pixels, while the segment holds an offset and a scale, so the
 * cases check the conversion both ways. Numbers that don't describe a rectangle inside the picture
 * have to be refused and leave the segment as it was.
 */
#include "UI/Dialogs/MediaSegmentDialog.h"

#include "Core/Windows/WindowFixture.h"

namespace {

using namespace UI::Dialogs;

/// The size of the media, the offset, and the size of the segment.
using Numbers = std::vector<int>;

class MediaSegmentDialogTest : public Core::Windows::WindowFixture {
protected:
    static std::vector<EditBox*> GetFields() {
        std::vector<EditBox*> fields;
        // The cast gives null for children that aren't edit boxes. The fields come in the order of
        // the children, which has to be that of Numbers.
        for (const auto child : Platform::Windows::GetChildren(GetLast()))
            if (auto* const field = dynamic_cast<EditBox*>(Core::Windows::GetControlObject(child)))
                fields.push_back(field);
        return fields;
    }

    /// Nothing is typed without numbers.
    void Run(MediaSegment& segment, const Numbers& shown, const Numbers& typed, bool isValid) {
        using Platform::Windows::Key;
        Play({[&] {
                  const std::vector<EditBox*> fields = GetFields();
                  Numbers numbers;
                  for (const EditBox* const field : fields)
                      numbers.push_back(field->GetIntValue());
                  EXPECT_EQ(numbers, shown);
                  // No more numbers may be typed than there are fields.
                  for (size_t i = 0; i < typed.size(); ++i)
                      fields[i]->SetText(Core::Types::String::FromUtf8(std::to_string(typed[i])));
                  display->Press(Key::Enter);
                  display->Release(Key::Enter);
              },
              [&] {
                  // A refused Enter leaves the dialog open, and it has to be cancelled. After an
                  // accepted one, this is just its last frame.
                  if (!isValid)
                      display->Press(Key::Escape);
              }});
        EXPECT_EQ(MediaSegmentDialog::Run({}, segment), isValid);
        EXPECT_EQ(frames, 2u);
    }
};

TEST_F(MediaSegmentDialogTest, TakesRectanglesInsideThePicture) {
    // The largest int. Offset and size added up would overflow, and must not pass as a small
    // number.
    constexpr int Most = 2147483647;
    const MediaSegment quarter{{1920, 1080}, {-1, -1}, {2, 2}};
    const MediaSegment unknown{{1920, 1080}, {}, {}};
    // A scale of 2 shows 1920 / 2 = 960 pixels, and an offset of -1 starts one such width in, at
    // 960. Back again, 540 of a height of 1080 is -0.5. In the last case the scale of 1e-9 gives
    // sizes beyond an int, which are shown as Most, and the offset below zero as 0.
    const struct {
        MediaSegment before;
        Numbers shown;
        Numbers typed;
        // Empty when the input is refused: 961 + 960 is one pixel too wide, 540 + 541 one too
        // high, and a width of 0 is no rectangle.
        std::optional<MediaSegment> after;
    } cases[] = {
        {unknown, {1920, 1080, 0, 0, 1920, 1080}, {}, MediaSegment{{1920, 1080}, {0, 0}, {1, 1}}},
        {quarter, {1920, 1080, 960, 540, 960, 540}, {}, quarter},
        {quarter,
         {1920, 1080, 960, 540, 960, 540},
         {3840, 2160, 0, 540, 1920, 1080},
         MediaSegment{{3840, 2160}, {0, -0.5f}, {2, 2}}},
        {quarter, {1920, 1080, 960, 540, 960, 540}, {1920, 1080, 961, 540, 960, 540}, {}},
        {quarter, {1920, 1080, 960, 540, 960, 540}, {1920, 1080, 960, 540, 960, 541}, {}},
        {quarter, {1920, 1080, 960, 540, 960, 540}, {1920, 1080, 0, 0, 0, 540}, {}},
        {quarter, {1920, 1080, 960, 540, 960, 540}, {Most, Most, Most, Most, Most, Most}, {}},
        {{{1920, 1080}, {-1, 1}, {1e-9f, 1e-9f}}, {1920, 1080, Most, 0, Most, Most}, {}, {}},
    };
    for (const auto& [before, shown, typed, after] : cases) {
        MediaSegment segment = before;
        Run(segment, shown, typed, after.has_value());
        EXPECT_EQ(segment, after.value_or(before));
    }
}

} // namespace
