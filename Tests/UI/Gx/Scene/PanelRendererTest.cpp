/*
 * Renders the face of an LED panel and measures the light that arrives at different distances.
 * Show gives the panel an image with one pixel for each LED, and Look draws only the emissive
 * phase and returns the texels. One test looks so closely that single LEDs and the gaps between
 * them can be told apart. The other goes far away, until an LED is smaller than a pixel, and
 * expects the same mean brightness throughout.
 */
#include "UI/Gx/Scene/PanelRenderer.h"

#include "Model/Wizards/Panel.h"
#include "UI/Gx/BodyFixture.h"

#include <cmath>
#include <numbers>

using namespace UI::Gx;
using Core::Types::Composite::Vector3f;
using Model::Wizards::Panel;

namespace {

/// A panel of 32 x 32 LEDs.
class GxPanels : public BodyFixture {
protected:
    static constexpr uint32_t Pixels = 256;

    GxPanels() {
        panel =
            static_cast<Panel*>(project->objects.AppendWithoutUndo(std::make_unique<Panel>(project.get())));
        panel->pixelPitchWidth.Set(0.0125f, false);
        panel->pixelPitchHeight.Set(0.0125f, false);
        // Both tests start from a white panel, and the first replaces the picture with its own.
        Show([](uint32_t) { return true; });
        Model::Wizards::WizardPart& face = *panel->screenPart.Get();
        bodies->AddInstance(
            {.object = panel, .body = &face.body, .panel = panel, .material = &face.material});
    }

    /// White where it says so, for each column of LEDs.
    void Show(bool (*isWhite)(uint32_t column)) {
        // A plain function pointer, so a lambda that is passed here can't capture anything.
        const auto image =
            Core::Imaging::Image::Create(Core::Types::Uuid::Create(), 32, 32, Core::Imaging::Alpha::Opaque,
                                         Core::Imaging::PixelFormat::Bgra8);
        for (uint32_t i = 0; i < 32 * 32; ++i)
            image->GetPixels()[i] = isWhite(i % 32) ? 0xFFFFFFFF : 0xFF000000;
        auto material = std::make_unique<Model::Base::Material>(project.get());
        material->image.Store(Model::Base::ImageStoredImageData::Create(image->GetImageData(), nullptr));
        // The image is as large as the panel, so it covers the face once and its pixels fall on
        // the LEDs.
        material->width.Store(panel->width.Get());
        material->height.Store(panel->height.Get());
        panel->screenPart->material.material.Set(std::move(material), false);
    }

    /// Its light, from so many metres before its face. The field of view is in degrees.
    Texels Look(float distance, float fieldOfView, float aside = 0) {
        ViewState eye(configuration, {0, 0, Pixels, Pixels});
        eye.style = RenderStyle::Live;
        eye.phase = DrawPhase::Emissive;
        // The body has its origin in the middle, so the face lies half the depth before it.
        // Distances count from there.
        const float face = panel->depth.Get() / 2;
        // Eye and target move aside together, which keeps the view at a right angle to the face.
        eye.SetUpView({.eye = {aside, 0, face + distance},
                       .target = {aside, 0, 0},
                       .up = {0, 1, 0},
                       .fieldOfView = fieldOfView});
        // Takes over what has changed since the last picture, such as a material from Show.
        bodies->Update();
        const auto target = MakeTarget(TextureFormat::Rgba32F, Pixels, Pixels);
        Run(target, [&](RenderCommandEncoder& encoder) {
            bodies->Upload(encoder);
            const RenderCommandEncoder::View view{eye.view, eye.projection};
            encoder.SetViews({&view, 1});
            bodies->Draw(encoder, eye);
        });
        return ReadTexels(*renderer, target);
    }

    Panel* panel = nullptr;
};

} // namespace

TEST_F(GxPanels, ShowAPictureLedByLed) {
    Show([](uint32_t column) { return column % 2 == 0; });
    // From 1 metre, 2.864 degrees show 0.05 metres, which is 4 times the pitch of 0.0125.
    const Texels near = Look(1, 2.864f); // four LEDs each way
    uint32_t dark = 0;
    for (const auto& texel : near)
        dark += texel[0] + texel[1] + texel[2] < 1;
    // Half of the LEDs are lit, and each fills only a part of its cell. With a fill factor of 0.5,
    // three quarters of the picture would be dark.
    EXPECT_NEAR(static_cast<float>(dark) / static_cast<float>(near.size()),
                1 - panel->GetPixelFillFactor() / 2, 0.05f);
}

TEST_F(GxPanels, AreEquallyBrightFromEverywhere) {
    const auto getMean = [this](float distance, float aside) {
        constexpr float Angle = 10;
        const Texels texels = Look(distance, Angle, aside);
        // The width of a pixel on the face, in metres: about 0.0007 from 1 metre, so 18 pixels to
        // an LED, and about 0.014 from 20, more than an LED.
        const float pixel = 2 * distance * std::tan(Angle / 360 * std::numbers::pi_v<float>) / Pixels;
        // Whole LEDs of the middle, as far as they are seen.
        const float pitch = panel->pixelPitchWidth.Get();
        const auto isInside = [&](uint32_t x) {
            const float place = (static_cast<float>(x) + 0.5f - Pixels / 2) * pixel;
            // The window is a whole number of LEDs wide, or cut ones would shift the mean. From 1
            // metre the view reaches 6.99 LEDs to each side and 6 are taken; from afar the limit
            // is 14 of the 16, which leaves out the edge of the panel even when the eye is aside.
            return std::abs(place) < std::min(14 * pitch, std::floor(pixel * Pixels / 2 / pitch) * pitch);
        };
        double sum = 0;
        uint32_t count = 0;
        for (uint32_t i = 0; i < texels.size(); ++i) {
            if (!isInside(i % Pixels) || !isInside(i / Pixels))
                continue;
            sum += texels[i][0] + texels[i][1] + texels[i][2];
            ++count;
        }
        return sum / count;
    };
    const double first = getMean(1, 0);
    // The three channels are added, and white has the full luminance in each.
    EXPECT_NEAR(first, 3 * panel->luminance.Get(), 500);
    for (const float distance : {1.0f, 1.3f, 2.2f, 3.0f, 4.0f, 6.0f, 12.0f, 20.0f}) {
        // The last step is a little more than half an LED, so the pixels meet the LEDs at
        // different places.
        for (const float aside : {0.0f, 0.003f, 0.007f})
            EXPECT_NEAR(getMean(distance, aside) / first, 1, 0.02) << distance << ' ' << aside;
    }
}
