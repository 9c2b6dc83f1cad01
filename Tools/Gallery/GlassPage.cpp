// Panes of glass with beams before and behind them, over a polished floor, and a panel from near by and from
// afar.
#include "Gallery/Room.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Wizards/Panel.h"

namespace Gallery {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Material;

constexpr uint32_t Width = 1200;
constexpr uint32_t Height = 675;

void AddFloor(Room& room) {
    Material& floor = *room.AddBox({0, -0.009f, 2.5f}, {9, 0.02f, 9}).material.material.Get();
    floor.baseColor.Set(Core::Types::Color(0xFF101010), false);
    floor.roughness.Set(0.05f, false);
    auto& mirror = room.GetBuilder().AddObject<Model::Base::ReflectionPlane>();
    mirror.width.Set(9, false);
    mirror.depth.Set(9, false);
    mirror.SetTransformation(Matrix4f::CreateTranslation(0, 0, 2.5f), false);
}

Material& AddPane(Room& room, float x, Core::Types::Color color) {
    Material& glass = *room.AddBox({x, 1.2f, 1}, {1.4f, 2.2f, 0.01f}).material.material.Get();
    glass.baseColor.Set(color, false);
    glass.roughness.Set(0.1f, false);
    glass.transparency.Set(0.85f, false);
    return glass;
}

void AddPanel(Room& room) {
    constexpr uint32_t Side = 64;
    const auto image =
        Core::Imaging::Image::Create(Core::Types::Uuid::Create(), Side, Side, Core::Imaging::Alpha::Opaque,
                                     Core::Imaging::PixelFormat::Bgra8);
    constexpr uint32_t colors[] = {0xFFFF5010, 0xFF20D0C0, 0xFF3060FF, 0xFFE0E0E0};
    for (uint32_t i = 0; i < Side * Side; ++i)
        image->GetPixels()[i] = colors[(i % Side / 16 + i / Side / 16) % 4];
    auto& panel = room.GetBuilder().AddObject<Model::Wizards::Panel>();
    panel.luminance.Set(200, false);
    auto material = std::make_unique<Material>(room.GetBuilder().project.get());
    material->image.Store(Model::Base::ImageStoredImageData::Create(image->GetImageData(), nullptr));
    material->width.Store(panel.width.Get());
    material->height.Store(panel.height.Get());
    panel.screenPart->material.material.Set(std::move(material), false);
    panel.SetTransformation(Matrix4f::CreateTranslation(3.6f, 1.2f, 1), false);
}

void DrawGlass(const DrawnPage& page) {
    Room room(page.resources);
    AddFloor(room);
    room.AddHaze(0.1f);
    AddPane(room, -2.4f, 0xFFFFFFFF);
    AddPane(room, 0, 0xFF4060FF).tint.Set(1, false);
    AddPane(room, 2.4f, 0xFFFFFFFF).frost.Set(1, false);
    AddPanel(room);
    for (const float x : {-2.4f, 0.0f, 2.4f}) {
        room.AddLamp(HandLamps::MakeLens(0, 0.15f, 0.15f), Matrix4f::CreateTranslation(x - 0.3f, 6, -0.3f),
                     10, 4000, {{1, 0.6f, 0.2f}});
        room.AddLamp(HandLamps::MakeLens(0, 0.15f, 0.15f), Matrix4f::CreateTranslation(x + 0.4f, 6, 2.2f), 8,
                     3000);
    }
    const UI::Gx::CameraViewParameters cameras[] = {
        {.eye = {0, 1.8f, 9},
         .target = {0, 1.2f, 0},
         .up = {0, 0.9978f, -0.0664f},
         .ambientStrength = 0.1f,
         .ambientColor = HandLamps::White},
        {.eye = {3.6f, 1.2f, 2.1f}, .target = {3.6f, 1.2f, 0}},
        {.eye = {3.6f, 1.2f, 21}, .target = {3.6f, 1.2f, 0}},
    };
    uint32_t column = 0;
    for (const UI::Gx::CameraViewParameters& camera : cameras)
        page.commands.Add(UI::Gx::CopyTextureRegionCommand{
            room.Draw(camera, {Width, Height}, 4), page.target, {0, 0, Width, Height}, column++ * Width, 0});
}

const AddPage glass{{.name = "glass", .size = {3 * Width, Height}, .draw = DrawGlass}};

} // namespace
} // namespace Gallery
