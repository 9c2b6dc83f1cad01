/*
 * Draws a table of lamps in which each row varies one property of the beam over six values. For
 * each lamp it shows the aperture picture and, to the right, the light that falls on a wall.
 * MakeRows describes the rows, and DrawApertures creates a lamp for each value, lets the light
 * sources update once, and then draws the captions and the pictures. A lamp is found again by its
 * index alone, so every row needs exactly six values.
 */
#include "CompileFragment.h"
#include "Gallery/DrawnPage.h"
#include "HandLamp.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "UI/Gx/Scene/BodyRenderer.h"
#include "UI/Gx/Scene/MaterialCache.h"

#include <cmath>
#include <cstdio>
#include <functional>
#include <numbers>

namespace Gallery {
namespace {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;
using Kind = HandLamp::LightBeam::Kind;
using Parameters = HandLamp::Parameters;
using Slot = Parameters::Slot;

constexpr int Side = 104; ///< of a picture, and of what it makes on a wall
constexpr int Columns = 6;
// The 22 below the picture are for the caption.
constexpr int RowHeight = Side + 22;

// One line of the table; set applies one of the values to the parameters of a lamp.
struct Row {
    const char* name;
    std::vector<float> values;
    std::function<void(Parameters&, float)> set;
    Kind kind = Kind::Light;
};

/// A ring and a letter, or squares, which let light through.
Slot MakeGobo(bool hasLetter) {
    constexpr uint32_t Size = 512;
    const Ref<Image> image = Image::Create(Core::Types::Uuid::Create(), Size, Size,
                                           Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    const std::span<uint32_t> pixels = image->GetPixels();
    for (uint32_t i = 0; i < pixels.size(); ++i) {
        // Both coordinates go from -1 to 1, with y pointing up.
        const float x = static_cast<float>(i % Size) / Size * 2 - 1;
        const float y = 1 - static_cast<float>(i / Size) / Size * 2;
        // The upright and two arms of different length form an F, which looks different when it is
        // mirrored or turned, so a wrong orientation shows.
        const bool isUpright = std::abs(x + 0.25f) < 0.09f && std::abs(y) < 0.5f;
        const bool isArm = x > -0.34f && ((x < 0.4f && std::abs(y - 0.41f) < 0.09f) ||
                                          (x < 0.2f && std::abs(y - 0.05f) < 0.09f));
        const bool isRing = std::abs(std::hypot(x, y) - 0.85f) < 0.08f;
        // The remainder is the distance to the nearest multiple of 0.5, which makes squares 0.3
        // wide around those points.
        const bool isSquare =
            std::abs(std::remainder(x, 0.5f)) < 0.15f && std::abs(std::remainder(y, 0.5f)) < 0.15f;
        const bool isOpen = hasLetter ? isUpright || isArm || isRing : isSquare && std::hypot(x, y) < 0.9f;
        // Light passes where the alpha is 0.
        pixels[i] = isOpen ? 0 : 0xFF000000;
    }
    Slot slot;
    slot.kind = Slot::Kind::Gobo;
    slot.image = Model::Base::ImageStoredImage::Create(image, nullptr);
    return slot;
}

// The slot has no image; the facets come from the profile of the given type.
Slot MakePrism(uint32_t type) {
    Slot slot;
    slot.kind = Slot::Kind::Gobo;
    slot.goboType = type;
    slot.facets = Core::Types::MakeRef<Parameters::Facets>(Model::Base::Gobo::CreateProfile(type));
    return slot;
}

Slot MakeFilter(const Core::Types::Composite::Vector3f& color) {
    Slot slot;
    slot.kind = Slot::Kind::Filter;
    slot.color = color;
    return slot;
}

// The slots are captured by value, because the functions are called after this one has returned
// and its variables are gone.
std::vector<Row> MakeRows() {
    const Slot gobo = MakeGobo(true);
    const Slot squares = MakeGobo(false);
    const Slot red = MakeFilter({0.6f, 0.05f, 0.02f});
    const Slot blue = MakeFilter({0.05f, 0.1f, 0.7f});
    const std::vector<float> steps{0, 0.2f, 0.4f, 0.6f, 0.8f, 1};
    return {
        {"Iris", steps, [](Parameters& beam, float value) { beam.iris = value; }},
        {"Blade",
         {0, 0.5f, 1, 1.5f, 1.9f, 2},
         [](Parameters& beam, float value) { beam.bladeInsertions[0] = value; }},
        {"Blades", steps,
         [](Parameters& beam, float value) {
             // Two opposite blades stay at 0.3, while the other two move in to 0.6 and turn up to
             // 20 degrees.
             beam.bladeInsertions = {0.3f, 0.6f * value, 0.3f, 0.6f * value};
             beam.bladeAngles = {0, 20 * value, 0, 20 * value};
         }},
        {"Gobos", steps,
         [=](Parameters& beam, float value) {
             // A blend of 0 shows the current slot alone and 1 the next one, so the row is a
             // change from squares to the letter.
             beam.wheels = {{.current = squares, .next = gobo, .blend = value}};
         }},
        {"Colours", steps,
         [=](Parameters& beam, float value) {
             beam.wheels = {{.current = red, .next = blue, .blend = value}};
         }},
        {"Focus",
         {1, 0.8f, 0.6f, 0.4f, 0.2f, 0},
         [gobo](Parameters& beam, float value) {
             beam.slotFrames[0] = gobo;
             beam.focus = value;
         }},
        {"Frost", steps, [](Parameters& beam, float value) { beam.frost = value; }},
        {"Prisms",
         {12, 13, 14, 15, 16, 17},
         [gobo](Parameters& beam, float value) {
             beam.slotFrames = {gobo, MakePrism(static_cast<uint32_t>(value))};
         }},
        {"Prisms",
         {18, 19, 20, 21, 22, 23},
         [](Parameters& beam, float value) { beam.slotFrames[0] = MakePrism(static_cast<uint32_t>(value)); }},
        {"Keystone",
         {-0.6f, -0.3f, 0, 0.3f, 0.6f, 0.9f},
         [](Parameters& beam, float value) {
             beam.keystone = {value, 0};
         },
         Kind::Video},
        {"Laser", steps,
         [](Parameters& beam, float value) {
             // The picture gets flatter from left to right, until at 1 it has no height left and
             // is a line.
             beam.pictureScale = {1, 1 - value};
         },
         Kind::Laser},
    };
}

// gl_FragCoord counts from the corner of the target and not of the viewport, so both shaders
// subtract the corner and divide by the size to get from 0 to 1.
constexpr const char* ShowPicture = R"(
uniform sampler2DArray t6_s0_pictures;
uniform fcb3 { vec2 corner; float size; int layer; } picture;
layout(location = 0) out vec4 color;
void main() {
    color = texture(t6_s0_pictures, vec3((gl_FragCoord.xy - picture.corner) / picture.size, picture.layer));
}
)";

/// A wall that the lamp faces. White is what an open lamp gives in its middle.
constexpr const char* ShowWall = R"(
#define USE_SINGLE_MASKED_APERTURE
#include "Gx/Source/Lighting/Beam.glsl"
uniform fcb3 { vec2 corner; float size; int slot; float width, white; } wall;
layout(location = 0) out vec4 color;
void main() {
    BeamLight beam = beams.lights[texelFetch(t25_lightOfSlot, wall.slot).r];
    vec2 place = ((gl_FragCoord.xy - wall.corner) / wall.size - 0.5) * wall.width;
    vec3 point = beam.apex + beam.direction * 10 + beam.side * place.x + beam.up * place.y;
    float pixel = wall.width / wall.size;
    Footprint footprint = GetFootprint(beam, point, beam.side * pixel, beam.up * pixel);
    color = vec4(GetBeamIntensity(beam, point, footprint, 4) / wall.white, 1);
}
)";

void DrawApertures(const DrawnPage& page) {
    using namespace UI::Gx;
    const auto project = Model::Base::Project::Create();
    const auto models = Model::Base::ModelResources::Create();
    // The services hold a plain pointer, so it is cleared again at the end, before the models go
    // away.
    Model::Base::GetServices().modelResources = models.get();
    Renderer& renderer = page.resources.GetRenderer();
    TextureCache textures(renderer);
    MaterialCache materials(renderer, textures);
    BodyRenderer bodies(page.resources, materials);
    LightSources lights(page.resources, textures, bodies);

    const std::vector<Row> rows = MakeRows();
    std::vector<std::unique_ptr<HandLamp>> lamps;
    for (const Row& row : rows)
        for (const float value : row.values) {
            // The kind has to be in the definition before the lamp is made from it, as the lamp
            // takes the lens in its constructor.
            HandLamp::LightBeam::Definition lens = HandLamp::MakeLens(0.15f, row.kind == Kind::Light ? 0 : 1);
            lens.kind = row.kind;
            lamps.push_back(
                std::make_unique<HandLamp>(*project, lights, lens, Core::Types::Composite::Matrix4f()));
            lamps.back()->Set([&](Parameters& beam) { row.set(beam, value); });
        }
    // This has to wait until all lamps have their parameters, and comes before the drawing below,
    // which reads the group, picture and slot of each beam.
    lights.Update(128, false);
    for (const auto& group : lights.GetGroups())
        group->lightList->CullLights({}, {});

    UI::Support::PrimitiveBuffer texts(false);
    UI::Support::DrawingState state = page.GetState();
    state.color = 0xFFD0D0D0;
    for (size_t i = 0; i < lamps.size(); ++i) {
        // Lamp 8 is in column 2 of row 1, so its picture starts at {416, 126}, its wall at 520,
        // and its caption reads "Blade 1".
        const auto left = static_cast<float>(i % Columns * 2 * Side);
        const auto top = static_cast<float>(i / Columns * RowHeight + Side);
        char text[64];
        std::snprintf(text, sizeof(text), "%s %g", rows[i / Columns].name,
                      rows[i / Columns].values[i % Columns]);
        page.resources.regularFont->DrawText(texts, state, String::FromUtf8(text), {left + 4, top + 2},
                                             12.0f / 128);
    }
    page.Draw(texts);

    const Ref<ProgramHandle> showPicture = CompileFragment(renderer, ShowPicture);
    const Ref<ProgramHandle> showWall = CompileFragment(renderer, ShowWall);
    RenderPassDescriptor pass;
    pass.colors[0].texture = page.target;
    // Each lamp has a pass of its own, so the target must be loaded, or the captions and the lamps
    // before would be lost.
    pass.colors[0].loadAction = LoadAction::Load;
    for (size_t i = 0; i < lamps.size(); ++i) {
        const LightBeamInstance& beam = lamps[i]->GetBeam();
        // Unlike the captions, these numbers are in pixels of the target and need the scale. The 2
        // that are taken off leave a gap between the pictures.
        const float size = (Side - 2) * page.scale;
        const float left = static_cast<float>(i % Columns * 2 * Side) * page.scale;
        const float top = static_cast<float>(i / Columns * RowHeight) * page.scale;
        RenderCommandEncoder encoder(page.commands, pass);
        encoder.SetLights(beam.group->lightList);
        encoder.state.vertexProgram = page.resources.programs.screenspaceVS;
        const auto show = [&](const Ref<ProgramHandle>& program, uint32_t index, float x) {
            // The layout has to match the uniforms of both shaders: the index is the layer in one
            // and the slot in the other. ShowPicture uses the first 16 bytes alone, and the unused
            // floats fill the block up to 32.
            const struct {
                float x, y, size;
                uint32_t index;
                float width, white, unused[2];
            } block{x, top, size, index, 6, beam.intensity, {}};
            encoder.SetViewport(x, top, size, size);
            encoder.state.fragmentProgram = program;
            encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
            // One triangle is enough to cover the whole viewport.
            encoder.Draw(Primitive::TriangleList, 3, 0);
        };
        encoder.state.textures[0] = beam.group->pictures.GetTexture();
        show(showPicture, beam.picture, left);
        show(showWall, beam.slot, left + Side * page.scale);
    }
    Model::Base::GetServices().modelResources = nullptr;
}

// The 11 is the number of rows in MakeRows and has to change with it, or the last rows would fall
// outside the page.
const AddPage apertures{
    {.name = "apertures", .size = {2 * Side * Columns, RowHeight * 11}, .draw = DrawApertures}};

} // namespace
} // namespace Gallery
