/*
 * Draws a floor plan into an image and adds it as an underlay at true size, and adds a reflection
 * plane with its default settings as a second sample.
 */
#include "Core/Imaging/Image.h"
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"

#include <algorithm>

using namespace Model::Base;

namespace {

constexpr uint32_t PixelsPerMetre = 40;

// In pixels from the upper left corner; right and bottom are just outside the area.
struct Rectangle {
    uint32_t left, top, right, bottom;
};

/// A hall of 16 x 12 m as architects draw it: walls, a stage at the top, and rows of seats.
ImageStoredImageData::Handle DrawPlan(Project& project) {
    constexpr uint32_t Width = 16 * PixelsPerMetre;
    constexpr uint32_t Height = 12 * PixelsPerMetre;
    constexpr Core::Types::Uuid Id("7e0b3a52-4c1d-4f6e-9b27-51d0c8a6e934");
    const auto image = Core::Imaging::Image::Create(Id, Width, Height, Core::Imaging::Alpha::Opaque,
                                                    Core::Imaging::PixelFormat::Bgra8);
    // Nothing is clipped, so an area must lie within the image, and its right edge must not be
    // left of its left one, as the numbers are unsigned.
    const auto fill = [&image](const Rectangle& area, uint32_t color) {
        for (uint32_t y = area.top; y < area.bottom; ++y)
            std::fill_n(&image->GetPixels()[y * Width + area.left], area.right - area.left, color);
    };
    // The inside is painted white over whatever was there, so outer frames have to be drawn before
    // the things within them. The area must be at least twice as wide and high as the thickness.
    const auto frame = [&fill](const Rectangle& area, uint32_t thickness) {
        fill(area, 0xFF202020);
        fill({area.left + thickness, area.top + thickness, area.right - thickness, area.bottom - thickness},
             0xFFFFFFFF);
    };
    frame({0, 0, Width, Height}, 12);
    frame({200, 40, 440, 160}, 3);
    // Five rows of 20 seats: each seat is 20 pixels or 0.5 m wide, with 0.1 m between neighbours
    // and 1 m from row to row.
    for (uint32_t y = 220; y < 420; y += 40) {
        for (uint32_t x = 80; x < 560; x += 24)
            frame({x, y, x + 20, y + 20}, 2);
    }
    fill({280, Height - 12, 360, Height}, 0xFFFFFFFF); // The door.
    return ImageStoredImageData::Create(image->GetImageData(), project.imageStore.Get());
}

void AddUnderlay(Builder& builder) {
    auto& plan = builder.AddObject<RasterImage>();
    plan.image.Set(DrawPlan(*builder.project), false);
    // The size is in millimetres: 16,000 * 0.001 = 16 m, which matches the hall in DrawPlan.
    plan.drawingUnit.Set(0.001f, false);
    plan.width.Set(16'000, false);
    plan.height.Set(12'000, false);
    plan.drawingName.Set(U"Floor plan", false);
}

void AddMirror(Builder& builder) {
    builder.AddObject<ReflectionPlane>();
}

} // namespace

const Theme Underlays{
    .rows = {{"underlays", {2024000001}, AddUnderlay}, {"mirrors", {2020000013}, AddMirror}},
};
