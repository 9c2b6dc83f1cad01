// Lasers in haze: a circle of 30 degrees with 5,000 lumen beside a lamp of 10 degrees with 12,000, and a
// square that meets its figure on the wall. From the front, from the side, and as a still.
#include "Gallery/Room.h"
#include "Model/Base/Resources/MediaStreamBroker.h"

#include <cmath>
#include <numbers>

namespace Gallery {
namespace {

using Communication::Base::LaserImage;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Figure = std::vector<LaserImage::SourcePoint>;

// Size of one view. The page is twice as wide and twice as high, for the two columns and two rows
// that DrawLasers fills.
constexpr int Width = 1200;
constexpr int Height = 675;

/// From above the viewer towards the wall.
Matrix4f HangAt(float x, float y) {
    // The depth is fixed at 6, halfway between the front camera at 12 and the point it looks at,
    // at 0.
    return Matrix4f::CreateRotation({1, 0, 0}, -std::numbers::pi_v<float> / 2) *
           Matrix4f::CreateTranslation(x, y, 6);
}

Figure MakeCircle() {
    Figure circle;
    for (int i = 0; i < 300; ++i) {
        // Divided by 300 and not by 299, so the last point stands one step of 1.2 degrees before
        // the first and none is doubled.
        const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / 300;
        circle.push_back({0.5f + 0.5f * std::cos(angle), 0.5f + 0.5f * std::sin(angle), 0, 255, 40});
    }
    return circle;
}

Figure MakeSquare() {
    Figure square;
    for (int i = 0; i < 200; ++i) {
        // Each side has 50 points: i / 50 picks the side, and way runs along it from 0 to 0.98, as
        // the corner belongs to the next side. For i = 75, side 1 and way 0.5 give the point (1,
        // 0.5).
        const float way = static_cast<float>(i % 50) / 50;
        const float places[][2] = {{way, 0}, {1, way}, {1 - way, 1}, {0, 1 - way}};
        square.push_back({places[i / 50][0], places[i / 50][1], 255, 30, 30});
    }
    return square;
}

void DrawLasers(const DrawnPage& page) {
    // Declared before the room, whose lamps get their addresses, so they are destroyed after it.
    Model::Base::MediaStreamBroker brokers[2];
    const Figure figures[] = {MakeCircle(), MakeSquare()};
    Room room(page.resources);
    room.AddHaze(0.15f);
    Model::Base::LightBeam::Definition laser = HandLamps::MakeLens(1, 0.02f, 0.02f);
    laser.kind = Model::Base::LightBeam::Kind::Laser;
    for (int i = 0; i < 2; ++i) {
        const auto frame = LaserImage::Create(1000);
        frame->SetPoints(figures[i]);
        brokers[i].SetPlayback(nullptr, frame);
        room.AddLamp(laser, HangAt(i == 0 ? -3.0f : 3.0f, 3), i == 0 ? 30.0f : 20.0f, 5'000,
                     {HandLamps::White}, &brokers[i]);
    }
    room.AddLamp(HandLamps::MakeLens(0, 0.15f, 0.15f), HangAt(0, 3), 10, 12'000, {{0, 1, 0.2f}});

    const UI::Gx::CameraViewParameters front{.eye = {0, 1.7f, 12}, .target = {0, 2.5f, 0}};
    const UI::Gx::CameraViewParameters side{.eye = {10, 3, 8}, .target = {0, 2.5f, 0}};
    // Draws one view and copies it to its cell of the page: column 1, row 1 begins at pixel (1200,
    // 675).
    const auto draw = [&](const UI::Gx::CameraViewParameters& camera, int quality, uint32_t column,
                          uint32_t row) {
        page.commands.Add(UI::Gx::CopyTextureRegionCommand{room.Draw(camera, {Width, Height}, quality),
                                                           page.target,
                                                           {0, 0, Width, Height},
                                                           column * Width,
                                                           row * Height});
    };
    // The upper row has quality 2, the lower one quality 5, with the same two cameras, so the
    // views can be compared from top to bottom.
    draw(front, 2, 0, 0);
    draw(side, 2, 1, 0);
    draw(front, 5, 0, 1);
    draw(side, 5, 1, 1);
}

const AddPage lasers{{.name = "lasers", .size = {2 * Width, 2 * Height}, .draw = DrawLasers}};

} // namespace
} // namespace Gallery
