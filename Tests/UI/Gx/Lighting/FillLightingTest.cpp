/*
 * Checks the soft light that lamps and panels send back into the scene by way of a few clusters.
 * The first test takes the clustering alone: who gets how many of the sixteen, and whether each
 * place belongs to the nearest one. The others light a floor of a single pixel and compare its lux
 * with known values. For that, bodies and lights have to be updated before the fill light, and the
 * fill light before the floor is drawn.
 */
#include "Core/RandomGenerator.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Frame/FullScreenDraw.h"
#include "UI/Gx/LightFixture.h"
#include "UI/Gx/Lighting/FillLightingRenderer.h"

#include <numbers>
#include <set>

using namespace UI::Gx;
using Model::Base::At;

namespace {

using Place = FillLightClusters::Place;
using Texel = std::array<float, 4>;

class GxFillLight : public LightFixture {
protected:
    // It is drawn to and then read by a shader, so it needs both flags. Floats keep the light from
    // being clipped at 1.
    Ref<TextureHandle> MakePixel() const {
        return renderer->CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                        .format = TextureFormat::Rgba32F,
                                        .width = 1,
                                        .height = 1},
                                       {});
    }
    /// Depth and G-buffer of a white surface at the origin that faces upwards.
    std::array<Ref<TextureHandle>, 4> DrawFloor() {
        // One program serves all four textures: the number in the uniform picks depth, one of the
        // two vectors or the last part of the packed surface.
        const Ref<ProgramHandle> program = CompileFragment(*renderer, R"(
            #include "Gx/Source/Lighting/Surface.glsl"
            uniform fcb3 { int target; } part;
            layout(location = 0) out vec4 color;
            void main() {
                vec3 a, b;
                vec4 c;
                PackSurface(Surface(vec3(1), vec3(0, 1, 0), 0, 1, 0, 1), a, b, c);
                color = part.target == 0 ? vec4(0) : part.target == 1 ? vec4(a, 1) : part.target == 2 ? vec4(b, 1) : c;
            })");
        std::array<Ref<TextureHandle>, 4> textures;
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        for (int32_t i = 0; i < 4; ++i) {
            textures[i] = MakePixel();
            // The four integers fill the uniform block; the first is the target, the rest are
            // padding.
            DrawFullScreen(buffer, *resources, {.target = textures[i], .program = program},
                           std::array{i, 0, 0, 0});
        }
        buffer.Commit();
        return textures;
    }
    /// The luminance of the floor.
    Texel Light(const FillLightingRenderer& fill, const Vector3f& ambient = {}) {
        const std::array<Ref<TextureHandle>, 4> floor = DrawFloor();
        const Ref<TextureHandle> target = MakePixel();
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            RenderPassDescriptor pass;
            pass.colors[0].texture = target;
            RenderCommandEncoder encoder(buffer, pass);
            const RenderCommandEncoder::View view{};
            encoder.SetViews({&view, 1});
            encoder.state.vertexProgram = resources->programs.screenspaceVS;
            // Depth goes into slot 0 and the G-buffer into slots 1 to 3, in the order in which
            // DrawFloor returns them.
            std::ranges::copy(floor, encoder.state.textures.begin());
            const Texel white{1, 1, 1, 1};
            fill.DrawLighting(
                encoder,
                renderer->CreateTexture({.flags = TextureFlags::ShaderReadable,
                                         .format = TextureFormat::Rgba32F,
                                         .width = 1,
                                         .height = 1},
                                        {reinterpret_cast<const uint8_t*>(&white), sizeof(white)}),
                1, ambient);
        }
        // The encoder has been closed by its block, so the pass is complete when it is committed
        // and read.
        buffer.Commit();
        return Read<Texel>(target)[0];
    }
};

} // namespace

TEST(GxFillLightClusters, KeepMovingLampsAndPanelsApart) {
    using enum FillLightClusters::Kind;
    // A fixed seed, so that each run sees the same places.
    Core::RandomGenerator random(1);
    const auto getNumber = [&random] { return static_cast<float>(random.Next() % 1000) / 100; };
    // Places come in the order lamps, panels, movable ones, with coordinates from 0 to 9.99.
    const auto makePlaces = [&](int lamps, int panels, int movable) {
        std::vector<Place> places;
        for (int i = 0; i < lamps + panels + movable; ++i)
            places.push_back({{getNumber(), getNumber(), getNumber()},
                              i < lamps            ? Lamp
                              : i < lamps + panels ? Panel
                                                   : Movable});
        return places;
    };
    // The sixteen clusters are split into three ranges in a row. In the first stage, 18 lamps
    // share 0 to 11, no panels get none, and 6 movable lamps share 12 to 15. In the fourth, the 5
    // lamps keep one each beside 1000 panels, which share the other 11.
    const struct {
        int lamps, panels, movable;
        uint32_t firstPanel, firstMovable;
    } stages[] = {{18, 0, 6, 12, 12}, {0, 18, 6, 0, 12},  {100, 4, 0, 15, 16}, {5, 1000, 0, 5, 16},
                  {40, 72, 0, 8, 16}, {1, 1, 1000, 1, 2}, {0, 0, 20, 0, 0}};
    for (const auto& stage : stages) {
        std::vector<Place> places = makePlaces(stage.lamps, stage.panels, stage.movable);
        // The constructor also writes into each place the number of its cluster, which the loop
        // below reads.
        const FillLightClusters clusters(places);
        EXPECT_EQ(clusters.GetFirst(Panel), stage.firstPanel) << stage.lamps;
        EXPECT_EQ(clusters.GetFirst(Movable), stage.firstMovable) << stage.lamps;
        EXPECT_EQ(clusters.centres.size(), 16);
        for (const Place& place : places) {
            const uint32_t first = clusters.GetFirst(place.kind);
            // A range ends where that of the next kind begins, and the last one at 16. An empty
            // kind has both ends equal.
            const uint32_t end = place.kind == Lamp    ? stage.firstPanel
                                 : place.kind == Panel ? stage.firstMovable
                                                       : 16;
            EXPECT_TRUE(first <= place.cluster && place.cluster < end);
            // Nobody has a nearer one.
            const auto getDistance = [&](uint32_t i) {
                return (clusters.centres[i] - place.point).GetLength();
            };
            // Compares within the own range alone, as a nearer cluster of another kind must not be
            // taken. The small margin allows for rounding.
            for (uint32_t i = first; i < end; ++i)
                EXPECT_LE(getDistance(place.cluster), getDistance(i) + 1e-5f);
        }
        // These places already carry cluster numbers from the first run, and the centres must come
        // out the same regardless.
        std::vector<Place> again = places;
        EXPECT_EQ(FillLightClusters(again).centres, clusters.centres);
    }

    // A few have a place of their own each.
    std::vector<Place> few = makePlaces(5, 3, 2);
    // Ten places for sixteen clusters: lamps take 0 to 4, panels 5 to 7, and the movable ones
    // begin at 8. Nothing is averaged, so the centres match exactly.
    const FillLightClusters own(few);
    EXPECT_EQ(own.GetFirst(Movable), 8);
    for (const Place& place : few)
        EXPECT_EQ(own.centres[place.cluster], place.point);
}

TEST_F(GxFillLight, ComesFromWhereLampsShine) {
    FillLightingRenderer fill(*resources, *lights, *bodies);
    // The fill light draws on the state of bodies and lights, so these are brought up to date
    // first.
    const auto update = [&] {
        Update();
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        fill.Update(buffer);
        buffer.Commit();
    };
    update();
    EXPECT_FALSE(fill.IsLit());

    // Of 10,000 lumen, 5 m away: 20.5 lux.
    Lamp& lamp = AddLamp(MakeLens(0.15f), At(0, 10));
    const auto light = [&] {
        update();
        // A matt white surface shows its lux divided by pi as luminance, so this turns the
        // luminance back into lux.
        return Light(fill)[1] * std::numbers::pi_v<float>;
    };
    EXPECT_NEAR(light(), 20.5f, 0.4f);
    Set(lamp, [](Parameters& parameters) { parameters.frost = 1; });
    // Frost spreads the beam but takes no light away; the tolerance is wider than for the clear
    // beam.
    EXPECT_NEAR(light(), 20.5f, 0.8f);
    Set(lamp, [](Parameters& parameters) { parameters.frost = 0; });
    AddLamp(MakeLens(0.4f, 9), At(0, 10)); // A ring, which has no picture.
    // Both lamps hang at the same place, so their light adds up to twice 20.5.
    EXPECT_NEAR(light(), 41, 0.8f);
    Set(lamp, [](Parameters& parameters) { parameters.cellColors[0] = {0, 0, 0}; });
    // With the first lamp black, what remains is the light of the ring alone.
    EXPECT_NEAR(light(), 20.5f, 0.4f);

    lamp.fixture.transformation.Set(At(0, 10), true); // It has been hung anew.
    Set(lamp, [](Parameters& parameters) { parameters.cellColors[0] = {1, 1, 1}; });
    // Moving the lamp to where it was neither loses its light nor counts it twice.
    EXPECT_NEAR(light(), 41, 0.8f);

    // Ambient light comes along.
    EXPECT_NEAR(Light(fill, {7, 7, 7})[1] - Light(fill)[1], 7, 0.1f);
}

TEST_F(GxFillLight, ComesFromPanelsByWhatTheyShow) {
    using Model::Wizards::Panel;
    auto& panel =
        static_cast<Panel&>(*project->objects.AppendWithoutUndo(std::make_unique<Panel>(project.get())));
    panel.width.Set(1, false);
    panel.height.Set(2, false);
    // A matt panel gives pi * luminance * area: pi * (1250 / pi) * 2 m² = 2,500 lumen.
    panel.luminance.Set(1250 / std::numbers::pi_v<float>, false); // 2,500 lumen
    Model::Wizards::WizardPart& face = *panel.screenPart.Get();
    bodies->AddInstance({.object = &panel, .body = &face.body, .panel = &panel, .material = &face.material});
    FillLightingRenderer fill(*resources, *lights, *bodies);
    const auto turn = [&](float degrees) { // about the place that its light comes from, 5 m above the floor
        const float front = panel.GetFront() + 0.2f;
        // Brings the point 0.2 m before the front to the origin, turns the panel there and lifts
        // it by 5 m. So the distance to the floor is the same at each angle.
        panel.transformation.Set(
            Matrix4f::CreateTranslation(0, 0, -front) *
                Matrix4f::CreateRotation({1, 0, 0}, degrees / 180 * std::numbers::pi_v<float>) *
                Matrix4f::CreateTranslation(0, 5, 0),
            true);
    };
    // Shows a picture whose left columns are white and the others black, and returns the lux on
    // the floor. The picture width is in the same unit as that of the panel, which is 1.
    const auto show = [&](uint32_t whiteColumns, float pictureWidth = 1) {
        const auto image =
            Core::Imaging::Image::Create(Core::Types::Uuid::Create(), 32, 32, Core::Imaging::Alpha::Opaque,
                                         Core::Imaging::PixelFormat::Bgra8);
        for (uint32_t i = 0; i < 32 * 32; ++i)
            image->GetPixels()[i] = i % 32 < whiteColumns ? 0xFFFFFFFF : 0xFF000000;
        auto material = std::make_unique<Model::Base::Material>(project.get());
        material->image.Store(Model::Base::ImageStoredImageData::Create(image->GetImageData(), nullptr));
        material->width.Store(pictureWidth);
        material->height.Store(2);
        // Each call hangs in a new material, so the change has to find its way through update and
        // upload to the light.
        face.material.material.Set(std::move(material), false);
        Update();
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            RenderCommandEncoder encoder(buffer, {});
            // The upload needs an encoder but no targets. It is recorded and closed before the
            // fill light is updated in the same buffer.
            bodies->Upload(encoder);
        }
        fill.Update(buffer);
        buffer.Commit();
        return Light(fill)[1] * std::numbers::pi_v<float>;
    };
    constexpr float Down = -90;
    turn(Down);
    EXPECT_NEAR(show(32), 20.5f, 0.4f); // as much as a lamp's of 10,000
    // Half of the columns are white and the picture is as wide as the panel, so half of the light
    // is left.
    EXPECT_NEAR(show(16), 10.25f, 0.4f);
    // At twice the width, the panel shows just the left 16 of the 32 columns, which are all white.
    // Averaging the whole picture would give 10.25 instead.
    EXPECT_NEAR(show(16, 2), 20.5f, 0.4f); // The next panel would show the dark half.
    turn(-Down);
    // Facing upwards, the panel must give the floor nothing at all, as it shines to the front
    // alone.
    EXPECT_EQ(show(32), 0);

    // It keeps its place when a ball is hung beside it.
    turn(Down);
    using Model::Base::LightingShape;
    lights->AddLightingShape(static_cast<LightingShape&>(
        *project->objects.AppendWithoutUndo(std::make_unique<LightingShape>(project.get()))));
    EXPECT_NEAR(show(32), 20.5f, 0.4f);
}
