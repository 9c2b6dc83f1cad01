#pragma once

#include "UI/Support/Widgets/GxUiButton.h"

namespace UI::Support {

/// A round button over the picture.
class NavigatorButton : public GxUiButton {
public:
    /// The tint is the colour of its icon, see `GetIconTint`.
    NavigatorButton(GxUiWindow& parent, Ref<Image> icon, Core::Types::Color tint, GxUiButtonHandler& handler)
        : GxUiButton(parent, {Size, Size}, std::move(icon), handler), tint_(tint) {}

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    /// The colour, with as much white as it takes to read an icon of it on black. Light ones stay.
    static Core::Types::Color GetIconTint(Core::Types::Color color);

    /// How a part of a button looks: its plate, the icon on it, and what the pointer does there.
    struct Look {
        Core::Types::Color tint;
        bool isLit = false;      ///< the pointer is over it, or it is the chosen one
        float iconIntensity = 1; ///< see `GxUiStyle`
    };
    /// Without a plate, on a rectangle.
    static void DrawPlate(const GxUiRenderContext& context, DrawingState state, const Rectangle& place,
                          const Image* plate, const Image* icon, const Look& look);

private:
    static constexpr int32_t Size = 28; ///< at 96 DPI

    const Core::Types::Color tint_;
};

} // namespace UI::Support
