#pragma once

#include "UI/Support/ControlPane/Well.h"

namespace UI::Support::ControlPane {

/// Shows which part of their picture the lamps show. A click on it asks for another one.
class SegmentWell : public Well {
public:
    explicit SegmentWell(FixtureWindow& column);
    ~SegmentWell() override;

    void Refresh() override;

private:
    class Picture;

    void ChooseSegment();

    Vector2f offset_; ///< As in `Dialogs::MediaSegment`.
    Vector2f scale_;  ///< 0 where the lamps differ.
    const Ref<Picture> picture_;
};

} // namespace UI::Support::ControlPane
