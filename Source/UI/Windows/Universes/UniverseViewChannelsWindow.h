#pragma once

#include "UI/Windows/Universes/UniverseViewPage.h"

namespace UI::Windows {

/// All channels with their levels, and a strip below those of each device.
class UniverseView::ChannelsWindow : public Page {
public:
    using Page::Page;

    /// Where something is dragged to.
    struct DropPlace {
        uint32_t channel = 0;
        uint32_t count = 0; ///< 0: nowhere.
    };

    /// In the space. Nothing beside the cells, and on the strips.
    std::optional<uint32_t> FindChannel(Support::Vector2i point) const;

    int32_t Arrange(int32_t width) override;
    void Draw(const Support::GxUiRenderContext& context, const Support::DrawingState& state) override;

    DropPlace dropPlace;

private:
    std::vector<Support::Rectangle> cells_;
};

} // namespace UI::Windows
