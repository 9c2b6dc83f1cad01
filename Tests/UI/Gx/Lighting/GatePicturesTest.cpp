/*
 * Checks that lamps which share light pictures get the same pixels as lamps which share none. In
 * the first test each case exists twice, once among the fixture's lamps and once in a second set
 * of light sources, and a shader measures how far the two pictures of a pair differ. Each round
 * sets the states, then updates both sides, and only then compares, because the comparison reads
 * the texture layers that the updates assigned. The second test looks at no pixels, but at how
 * many pictures are drawn and how many layers the texture has.
 */
#include "UI/Gx/Lighting/GatePictures.h"

#include "ReadTexels.h"
#include "UI/Gx/LightFixture.h"

#include <functional>
#include <span>

using namespace UI::Gx;
using Core::Imaging::Image;
using Model::Base::LightBeam;

namespace {

using Slot = HandLamp::Parameters::Slot;
using State = LightBeam::RealTimeState;

class GxGatePictures : public LightFixture {
protected:
    // Touches only the color of cell 0, so whatever else shapes a picture stays as it was.
    void SetLevel(float level) {
        for (const auto& lamp : lamps)
            Set(*lamp, [level](Parameters& beam) { beam.cellColors[0] = {level, level, level}; });
    }
    // Asks the group of the first lamp alone, so the number stands for all lamps only while they
    // are in one group.
    uint32_t CountLayers() const {
        return GetBeam(*lamps[0]).group->pictures.GetTexture()->GetDescriptor().arraySize;
    }
    /// How much the pictures of two lamps differ at most, for each pair of lamps that shine; -1 for others.
    std::vector<float> Compare(std::span<const std::unique_ptr<HandLamp>> others) {
        // One texel for each lamp, in a single row. The float format can hold the -1 of the clear
        // color as well as tiny differences, which a check for exactly 0 must not lose.
        const Ref<TextureHandle> target =
            renderer->CreateTexture({.flags = TextureFlags::Target,
                                     .format = TextureFormat::Rgba32F,
                                     .width = static_cast<uint32_t>(lamps.size()),
                                     .height = 1},
                                    {});
        RenderPassDescriptor pass;
        pass.colors[0].texture = target;
        // Stays wherever nothing is drawn. A greatest absolute difference can't be negative, so -1
        // can't be mistaken for a result.
        pass.colors[0].clearColor = {-1, -1, -1, -1};
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            // The braces end the encoder before the buffer is committed.
            RenderCommandEncoder encoder(buffer, pass);
            encoder.state.vertexProgram = renderer->CreateProgram({.name = "ScreenspaceVS"});
            encoder.state.fragmentProgram = comparison_;
            for (size_t i = 0; i < lamps.size(); ++i) {
                // Pairs go by index, so the others must be at least as many and in the same order.
                // Only the first lamp is asked whether it shines; the caller has to give both the
                // same state.
                const LightBeamInstance& a = lamps[i]->GetBeam();
                const LightBeamInstance& b = others[i]->GetBeam();
                if (!a.HasVisibleOutput())
                    continue;
                // The last two numbers become 0 and fill the block up to 16 bytes; the shader
                // reads only a and b.
                const uint32_t layers[4] = {a.picture, b.picture};
                encoder.state.fragmentParametersA = encoder.AddParameters(layers, sizeof(layers));
                encoder.state.textures[0] = a.group->pictures.GetTexture();
                encoder.state.textures[1] = b.group->pictures.GetTexture();
                // Each draw would cover the whole row. The scissor keeps it to pixel i, so that no
                // pair overwrites the result of another.
                encoder.state.scissor = {true, static_cast<int32_t>(i), 0, 1, 1};
                encoder.Draw(Primitive::TriangleList, 3, 0);
            }
        }
        buffer.Commit();
        std::vector<float> differences;
        for (const std::array<float, 4>& texel : ReadTexels(*renderer, target))
            differences.push_back(texel[0]);
        return differences;
    }

private:
    // A single fragment visits all texels and returns the greatest difference in red, green or
    // blue; alpha is ignored. The size comes from the first texture and is used for both. In a
    // picture 4 texels wide, i = 6 is place (2, 1).
    const Ref<ProgramHandle> comparison_ = CompileFragment(*renderer, R"(
uniform sampler2DArray t6_s0_a;
uniform sampler2DArray t7_s0_b;
uniform fcb3 { int a, b; } layers;
layout(location = 0) out vec4 color;
void main() {
    ivec2 size = textureSize(t6_s0_a, 0).xy;
    vec3 most = vec3(0);
    for (int i = 0; i < size.x * size.y; ++i) {
        ivec2 place = ivec2(i % size.x, i / size.x);
        most = max(most, abs(texelFetch(t6_s0_a, ivec3(place, layers.a), 0).rgb -
                             texelFetch(t7_s0_b, ivec3(place, layers.b), 0).rgb));
    }
    color = vec4(max(most.r, max(most.g, most.b)));
}
)");
};

Slot MakeGobo() {
    const auto image = Image::Create(Core::Types::Uuid::Create(), 4, 4, Core::Imaging::Alpha::Present,
                                     Core::Imaging::PixelFormat::Bgra8);
    // Texels 0, 3, 6, 9, 12 and 15 become white and the other ten opaque black. These are slanting
    // stripes, which look different after a quarter turn.
    for (uint32_t i = 0; i < 16; ++i)
        image->GetPixels()[i] = i % 3 == 0 ? 0xFFFFFFFF : 0xFF000000;
    image->MarkChanged();
    Slot slot;
    slot.kind = Slot::Kind::Gobo;
    slot.image = Model::Base::ImageStoredImage::Create(image, nullptr);
    return slot;
}

Slot MakePrism() {
    Slot slot;
    slot.kind = Slot::Kind::Gobo;
    slot.goboType = 13;
    // Each call makes new facets, so two prisms are equal without being the same object. The gobo,
    // in contrast, is made once and handed to all lamps.
    slot.facets = Core::Types::MakeRef<HandLamp::Parameters::Facets>(Model::Base::Gobo::CreateProfile(13));
    return slot;
}

Slot MakeFilter(float red) {
    Slot slot;
    slot.kind = Slot::Kind::Filter;
    slot.color = {red, 0.5f, 0.25f};
    return slot;
}

} // namespace

/// While they change all the time, and a third is dark, each picture is that of a lamp that shares none.
TEST_F(GxGatePictures, ShowEachLampItsOwnGate) {
    using Setting = std::function<void(State&)>;
    const Slot gobo = MakeGobo();
    const Setting gates[] = {
        [](State&) {},
        [](State& state) { state.parameters.iris = 0.5f; },
        [](State& state) { state.parameters.frost = 0.4f; },
        [](State& state) {
            state.parameters.bladeInsertions = {0.6f, 0, 0.3f, 0};
        },
        [&](State& state) { state.parameters.slotFrames[0] = gobo; },
        [](State& state) { state.parameters.slotFrames[1] = MakePrism(); },
        [&](State& state) {
            state.parameters.wheels = {{.current = MakeFilter(1), .next = MakeFilter(0), .blend = 0.3f},
                                       {.current = gobo, .next = gobo}};
        },
    };
    // Each is combined with each gate, which makes 7 * 12 = 84 cases. Those that halve or double a
    // value count on a fresh state, or they would add up from frame to frame.
    const Setting settings[] = {
        [](State&) {},
        [](State& state) { state.spillLighting = false; },
        [](State& state) { state.parameters.zoom = 0.5f; },
        [](State& state) { state.parameters.rotationFactor = 2; },
        [](State& state) { state.parameters.profiles.wide.fieldAngle /= 2; },
        [](State& state) { state.parameters.profiles.wide.cutOffAngle *= 2; },
        [](State& state) {
            state.parameters.profiles.wide.cutOffImage = state.parameters.profiles.wide.image;
        },
        [](State& state) { state.parameters.filamentAngle = 40; },
        [](State& state) { state.parameters.focus = 0.7f; },
        [](State& state) { state.parameters.slotFramesAngle = 30; },
        [](State& state) { state.parameters.framingRotation = 20; },
        [](State& state) {
            state.parameters.bladeAngles = {15, 0, 0, 0};
        },
    };
    constexpr size_t Cases = std::size(gates) * std::size(settings);

    std::vector<std::unique_ptr<HandLamp>> loners;
    LightSources otherLights(*resources, *textures, *bodies);
    const LightBeam::Definition lens = MakeLens(0.15f, 4);
    for (size_t i = 0; i < Cases; ++i) {
        AddLamp(lens);
        loners.push_back(std::make_unique<HandLamp>(*project, otherLights, lens, Matrix4f()));
    }
    State first;
    // Kept before anything is changed, and still lit. Each case starts from a copy of it.
    lamps[0]->Set([&first](Parameters&, State& state) { first = state; });
    uint32_t drawn = 0;
    for (size_t frame = 0; frame < 4; ++frame) {
        for (size_t i = 0; i < Cases; ++i) {
            // Moves each lamp to another case in each frame. Lamp 0 has case 0 at first and then
            // 31, which is gate 31 / 12 = 2, the frost, with setting 31 % 12 = 7, the filament
            // angle.
            const size_t number = (i + frame * 31) % Cases;
            for (HandLamp* const lamp : {&*lamps[i], &*loners[i]})
                lamp->Set([&](Parameters&, State& state) {
                    state = first;
                    gates[number / std::size(settings)](state);
                    settings[number % std::size(settings)](state);
                    // Darkens 28 of the 84 lamps, and different ones in the next frame: lamp 0 in
                    // frames 0 and 3, lamp 2 in frame 1.
                    if ((i + frame) % 3 == 0)
                        state.parameters.cellColors[0] = {};
                });
        }
        drawn += Update()[2];
        otherLights.Update(1, false);
        const std::vector<float> differences = Compare(loners);
        for (size_t i = 0; i < Cases; ++i)
            EXPECT_EQ(differences[i], (i + frame) % 3 == 0 ? -1 : 0) << i << " in frame " << frame;
    }
    // Sharing must save more than a quarter: if the others draw 200 pictures, fewer than 150 are
    // allowed here.
    EXPECT_LT(drawn, otherLights.GetStatistics().pictures * 3 / 4);

    for (const float spread : {0.0f, 1.0f}) { // Gobos that turn alike, and then part ways.
        for (size_t i = 0; i < Cases; ++i)
            for (HandLamp* const lamp : {&*lamps[i], &*loners[i]})
                lamp->Set([&](Parameters&, State& state) {
                    state = first;
                    state.parameters.slotFrames[0] = gobo;
                    // A spread of 0 leaves all of them at 30, where one picture would do; a spread
                    // of 1 takes them from 30 to 113.
                    state.parameters.slotFramesAngle = 30 + spread * static_cast<float>(i);
                });
        Update();
        otherLights.Update(1, false);
        // No lamp is dark now, so a -1 would be an error, too.
        EXPECT_EQ(Compare(loners), std::vector<float>(Cases)) << spread;
    }
}

TEST_F(GxGatePictures, TakeNoMoreRoomThanTheyNeed) {
    constexpr uint32_t Lamps = 50;
    for (uint32_t i = 0; i < Lamps; ++i)
        AddLamp(MakeLens(0.15f, 4));
    EXPECT_EQ(Update()[2], 1);
    EXPECT_LE(CountLayers(), 4u);

    const auto close = [this](float step) {
        // A step of 0.01 leads from 0.1 to 0.59, so that no two lamps are alike; a step of 0 gives
        // all of them 0.1.
        for (uint32_t i = 0; i < Lamps; ++i)
            Set(*lamps[i], [&](Parameters& beam) { beam.iris = 0.1f + step * static_cast<float>(i); });
        return Update()[2];
    };
    EXPECT_EQ(close(0.01f), Lamps);
    EXPECT_EQ(CountLayers(), Lamps);
    SetLevel(0);
    // This update sees the lamps dark. If it gave their pictures away, the next one would have to
    // draw them again.
    Update();
    SetLevel(1);
    EXPECT_EQ(Update()[2], 0) << "a strobe draws nothing anew";
    // Lamp 0 has 0.1 + step * 0 with either step, so its picture is there already and fits the
    // other 49.
    EXPECT_EQ(close(0), 0) << "the first lamp shows it already";
}
