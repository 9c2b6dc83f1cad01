/*
 * Builds the caption upwards from the bottom margin and from left to right: the logo first, then
 * the title above a thin rule and the line with date and place. Lengths are for a scale of 1 and
 * are multiplied by the view's overlay scale. `x` moves on past the logo, so the text starts at
 * the margin when there is none. What is returned reaches from the left edge to the bottom of the
 * view and covers what was drawn; it is empty when nothing was.
 */
#include "UI/Support/View/ProjectInformation.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/View/ViewState.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

using Core::Types::String;
using Core::Types::Composite::Rectangle;

namespace {

// In pixels, on a screen of usual density

constexpr float LeftMargin = 15;
constexpr float RightMargin = 100;
constexpr float BottomMargin = 5;
constexpr float LogoSize = 96;
constexpr float LogoGap = 25;
constexpr float TitleHeight = 32;
constexpr float LineHeight = 16;
constexpr float LineGap = 6;
constexpr float GapBeside = 12;

/// The text that a font draws is 128 pixels high.
constexpr float FontHeight = 128;

Rectangle GetCorner(float right, float top, const Gx::ViewState& view) {
    // Rounded up, while the row below is cut off, so that partly covered pixels belong to the
    // corner.
    const auto width = static_cast<int32_t>(std::ceil(right + GapBeside * view.overlayScale));
    const auto row = static_cast<int32_t>(top);
    return Rectangle::FromSize({0, row}, {width, view.unscaled.height - row});
}

String JoinWithBlank(const String& first, const String& second) {
    // The blank appears only between two texts; one alone gets none at its end.
    const bool hasBoth = !first.IsNullOrEmpty() && !second.IsNullOrEmpty();
    return Core::Types::Format(U"{0}{1}{2}", first, hasBoth ? String(U" ") : U"", second);
}

} // namespace

Rectangle ProjectInformation::Draw(const Model::Base::Project& project, const Gx::RenderResources& resources,
                                   PrimitiveBuffer& buffer, const Gx::ViewState& view) {
    if (view.style != Gx::RenderStyle::Live || !view.live)
        return {};
    const auto width = static_cast<float>(view.unscaled.width);
    const auto height = static_cast<float>(view.unscaled.height);
    const float scale = view.overlayScale;
    DrawingState state;
    state.projection = Gx::CreatePixelProjection(width, height);
    state.depthWrite = false;
    state.blending = PrimitiveBlending::Alpha;
    // Above what the buffer already holds.
    state.layer = buffer.GetHighestLayer() + 1;

    float x = LeftMargin * scale;
    const float bottom = height - BottomMargin * scale;
    // 32 + 6 + 16, which is 54 pixels at a scale of 1.
    const float textHeight = (TitleHeight + LineGap + LineHeight) * scale;
    Rectangle corner;
    float top = bottom - textHeight;
    if (const Model::Base::ImageStoredImage* const logo = project.drawingLogo.Get().Get()) {
        const Core::Imaging::Image& image = *logo->GetImage();
        const auto imageWidth = static_cast<float>(image.GetWidth());
        const auto imageHeight = static_cast<float>(image.GetHeight());
        // Logos are made smaller but never larger. At a scale of 1, one of 192 x 96 is halved to
        // 96 x 48.
        const float shrink = std::min(1.0f, std::trunc(LogoSize * scale) / std::max(imageWidth, imageHeight));
        const float logoWidth = std::trunc(imageWidth * shrink);
        const float logoHeight = std::trunc(imageHeight * shrink);
        DrawingState picture = state;
        picture.texture = &image;
        // A logo lower than the text is centred beside it: with a height of 48 against 54, it is
        // lifted by 3. A higher one stands on the bottom line.
        const float logoTop = bottom - logoHeight - std::max(0.0f, (textHeight - logoHeight) / 2);
        buffer.AddRectangle(picture, x, logoTop, logoWidth, logoHeight);
        top = std::min(top, logoTop);
        corner = GetCorner(x + logoWidth, top, view);
        x += logoWidth + LogoGap * scale;
    }

    const String& title = project.projectName.Get();
    const String line = JoinWithBlank(project.projectDate.Get(), project.projectLocation.Get());
    // Without text or a font, the corner is that of the logo, or empty.
    if ((title.IsNullOrEmpty() && line.IsNullOrEmpty()) || !resources.regularFont)
        return corner;
    PrimitiveFont& font = *resources.regularFont;
    // A view 1000 pixels wide, at a scale of 1 and without a logo, leaves 885 for the text.
    const float limit = width - x - RightMargin * scale;
    const float titleScale = TitleHeight * scale / FontHeight;
    const float lineScale = LineHeight * scale / FontHeight;
    font.DrawText(buffer, state, title, {x, bottom - textHeight}, titleScale, limit);
    font.DrawText(buffer, state, line, {x, bottom - LineHeight * scale}, lineScale, limit);
    const float longest =
        std::max(font.MeasureText(title, titleScale, limit), font.MeasureText(line, lineScale, limit));
    // The rule reaches a third or so beyond the longer text, 270 pixels for 200, but not into the
    // right margin.
    const float lineWidth = std::min(1.35f * longest, limit);
    // It starts 20 pixels above the bottom and is 2 high. The title's box ends at 22 and the
    // line's begins at 16, so 2 pixels stay free on either side.
    buffer.AddRectangle(state, x, bottom - (LineHeight + 4) * scale, lineWidth, 2 * scale);
    return GetCorner(x + lineWidth, top, view);
}

} // namespace UI::Support
