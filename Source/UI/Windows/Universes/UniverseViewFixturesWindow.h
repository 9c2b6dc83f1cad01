#pragma once

#include "UI/Gx/Device/RenderImages.h"
#include "UI/Windows/Universes/UniverseViewPage.h"

#include <array>

namespace UI::Windows {

/// A card for each device, with a slider for each of its channels.
class UniverseView::FixturesWindow : public Page {
public:
    FixturesWindow(Support::GxUiSpace& space, UniverseViewState& state);

    int32_t Arrange(int32_t width) override;
    void FollowLevels() override;

private:
    class Card;

    /// Of a category of channels.
    struct Icon {
        Gx::RenderImages::Image image;
        bool isColoured = false;
    };
    using Icons = std::array<Icon, 15>;
    static Icons LoadIcons();

    const Icons icons_;
};

} // namespace UI::Windows
