/*
 * Declares the page on which Arrange computes the cells that Draw later uses, so a new width needs
 * Arrange first.
 */
#pragma once

#include "UI/Windows/UniverseViewLayout.h"
#include "UI/Windows/UniverseViewPage.h"

namespace UI::Windows {

/// All channels with their levels.
class UniverseView::ChannelsWindow : public Page {
public:
    using Page::Page;

    int32_t Arrange(int32_t width) override;
    void Draw(const Support::GxUiRenderContext& context, const Support::DrawingState& state) override;

private:
    // By channel from 0 on; empty without a universe or without room for a cell.
    std::vector<Support::Rectangle> cells_;
};

} // namespace UI::Windows
