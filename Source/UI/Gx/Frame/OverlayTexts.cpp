/*
 * Writes status lines over a picture that is already finished. Draw turns the wishes of the view
 * into texts, and Add collects their triangles in a shared buffer. Only if something was collected
 * does Draw open a render pass and send the buffer out in one go.
 */
#include "UI/Gx/Frame/OverlayTexts.h"

#include "Application/Options/Configuration.h"
#include "Core/Phrases.h"
#include "Core/Types/PackedColor.h"
#include "Core/Types/StringFormatter.h"
#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/View/ViewState.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Format;
using Core::Types::String;

namespace {

constexpr float TextScale = 13.0f / 128;
constexpr Color FrameRateColor = 0xFF9C0000;

String GetNavigatorPhrase(const String& key) {
    return Core::GetPhrase(U"Navigator", key);
}

String GetWarning(OverlayTexts::Warning warning) {
    using enum OverlayTexts::Warning;
    switch (warning) {
    case TooManySmokeObjects:
        return GetNavigatorPhrase(U"TooManySmokeObjects");
    case TooManyHDRIs:
        return GetNavigatorPhrase(U"TooManyHDRIs");
    case TooManyReflectionPlanes:
        return GetNavigatorPhrase(U"TooManyReflectionPlanes");
    case TooManyLiveFilters:
        return GetNavigatorPhrase(U"TooManyLiveFilters");
    case None:
        break;
    }
    return {};
}

// Adding a half and cutting off the fraction rounds 49.6 to 50. This holds only for values that
// aren't negative: -1.6 would become -1.
int Round(float value) {
    return static_cast<int>(value + 0.5f);
}

} // namespace

void OverlayTexts::Draw(CommandBuffer& buffer, const Ref<TextureHandle>& target, const ViewState& view,
                        const Facts& facts) {
    const Color color = MakeOpaque(view.configuration->drawingInformationColor.GetValue());
    const bool isAdaptive = view.options.adaptive;
    if (view.showPerformance) {
        // The share of the native scale that is in use: 0.6 of 0.8 gives 75%. The native scale
        // mustn't be 0 here.
        const int part = isAdaptive ? Round(facts.scale / facts.nativeScale * 100) : 100;
        Add(view, color,
            Format(U"{0} x {1}, {2} FPS, {3}% {4}", facts.size.width, facts.size.height,
                   facts.framesPerSecond, part, GetNavigatorPhrase(U"Quality")),
            5);
    }
    if (view.showWarnings && facts.warning != Warning::None)
        Add(view, color, GetWarning(facts.warning), 20);
    if (view.showFrameRate)
        Add(view, FrameRateColor,
            isAdaptive ? Format(U"{0} fps, {1} / {2} det", facts.framesPerSecond, Round(facts.scale * 50),
                                Round(facts.nativeScale * 50))
                       : Format(U"{0} fps", facts.framesPerSecond),
            5);
    // When no text was wanted, or Add had no font for it, the target isn't touched.
    if (buffer_.GetTriangles().batches.IsEmpty())
        return;
    RenderPassDescriptor pass;
    pass.colors[0].texture = target;
    // The picture under the texts has to be loaded, or the pass would lose it.
    pass.colors[0].loadAction = LoadAction::Load;
    RenderCommandEncoder encoder(buffer, pass);
    renderer_.Draw(encoder, buffer_, view.output);
}

void OverlayTexts::Add(const ViewState& view, Color color, const String& text, float top) {
    if (!resources_.regularFont)
        return;
    // Texts are placed in units of the unscaled size: with a width of 800, the lines end at 795.
    const auto width = static_cast<float>(view.unscaled.width);
    Support::DrawingState state;
    state.projection = CreatePixelProjection(width, static_cast<float>(view.unscaled.height));
    state.color = color;
    state.depthWrite = false;
    resources_.regularFont->DrawRightAlignedText(buffer_, state, text, {width - 5, top}, TextScale);
}

} // namespace UI::Gx
