/*
 * Draws into texture arrays how the light of a beam falls off and what stands in its gate. The
 * falloff goes to the layer of the beam's slot, the gate to the layer of its picture. A gate
 * begins with a source of light, which is an opening, a video or a laser figure, and is then
 * multiplied by the filters and gobos in it. Without diffusion or prism this goes straight into
 * the target. Else it passes through two processing textures, where profile, blur and facets
 * follow. That path reads the falloff, so it has to be rendered before.
 */
#include "UI/Gx/Lighting/LightBeamTextureRenderer.h"

#include "Core/Types/Composite/Angles.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Device/TextureCache.h"
#include "UI/Gx/Lighting/ApertureLaser.h"
#include "UI/Gx/Lighting/ApertureVideo.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace UI::Gx {

using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;
using Model::Base::LuminosityImage;
using BeamProfile = Model::Base::LightingFixtureOptics::BeamProfile;
using SlotKind = Model::Base::LightBeamRealTimeParameters::Slot::Kind;

namespace {

// Two floats of position, then four more from byte 8 on: 24 bytes for a vertex. Vertices are
// handed over as raw bytes, so ApertureVideoCorner and ApertureLaserVertex must keep to this
// layout.
Ref<VertexLayoutHandle> CreateLayout(Renderer& renderer, VertexLayoutDescriptor::Semantic colors) {
    VertexLayoutDescriptor layout;
    layout.streams[0] = {
        .elements = {{{.components = 2}, {.components = 4, .semantic = colors, .offset = 8}}},
        .elementCount = 2,
        .stride = 24};
    // Comes after the last field is set, or the hash would stand for another layout.
    layout.ComputeHash();
    return renderer.CreateVertexLayout(layout);
}

Matrix4f CreateScale(float x, float y) {
    Matrix4f matrix;
    matrix.m[0] = x;
    matrix.m[5] = y;
    return matrix;
}

/// Of texture coordinates, about their middle.
Matrix4f CreateTurn(float angle) {
    // The left factor acts first, here and in the other products of this code: the middle moves to
    // the origin, the turn follows, and the middle moves back. Thus (0.5, 0.5) stays where it is
    // at each angle.
    return Matrix4f::CreateTranslation(-0.5f, -0.5f, 0) *
           Matrix4f::CreateRotation({0, 0, 1}, angle * StoredDegree) *
           Matrix4f::CreateTranslation(0.5f, 0.5f, 0);
}

template <typename Block>
void SetFragmentBlock(RenderCommandEncoder& encoder, const Block& block) {
    // The block goes to the shader byte for byte, so its fields have to lie as the fragment
    // program expects them.
    encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
}

/// What is drawn next is a filter for what is there.
void MultiplyWithPicture(RenderCommandEncoder& encoder) {
    // The result is source times destination, with nothing added. A factor of 1 leaves the picture
    // as it is, and what is dark stays dark. So the filters may come in any order, but the light
    // has to be drawn before the first of them.
    encoder.SetBlendFunction(BlendFactor::DestinationColor, BlendFactor::DestinationAlpha, BlendFactor::Zero,
                             BlendFactor::Zero);
}

void DrawStrip(RenderCommandEncoder& encoder) {
    encoder.Draw(Primitive::TriangleStrip, 4, 0);
}

} // namespace

// The load action keeps its default. Whoever wants to draw over what the target holds has to ask
// for it, as DrawProfile does.
RenderPassDescriptor LightBeamTextureRenderer::MakePass(const Target& target) {
    RenderPassDescriptor pass;
    pass.colors[0].texture = target.texture;
    pass.colors[0].slice = target.layer;
    pass.colors[0].level = target.level;
    return pass;
}

LightBeamTextureRenderer::Programs::Programs(RenderResources& resources) {
    const auto get = [&resources](ProgramKind kind, const char* name) {
        return resources.programCache.GetProgram({.kind = kind, .name = name});
    };
    quadVS = get(ProgramKind::Vertex, "ApertureQuadVS");
    openingVS = get(ProgramKind::Vertex, "ApertureOpeningVS");
    textureQuadVS = get(ProgramKind::Vertex, "ApertureTextureQuadVS");
    videoVS = get(ProgramKind::Vertex, "ApertureVideoTextureVS");
    colorVS = get(ProgramKind::Vertex, "ApertureColorVS");
    intensityVS = get(ProgramKind::Vertex, "ApertureIntensityVS");
    shapeFS = get(ProgramKind::Fragment, "ApertureShapeFS");
    shapeTextureFS = get(ProgramKind::Fragment, "ApertureShapeTextureFS");
    colorFS = get(ProgramKind::Fragment, "ApertureColorFS");
    textureFS = get(ProgramKind::Fragment, "ApertureTextureFS");
    videoFS = get(ProgramKind::Fragment, "ApertureVideoTextureFS");
    vertexColorFS = get(ProgramKind::Fragment, "ApertureVertexColorFS");
    profileFS = get(ProgramKind::Fragment, "ApertureProfileFS");
    effectFS = get(ProgramKind::Fragment, "ApertureEffectFS");
    intensityFS = get(ProgramKind::Fragment, "ApertureIntensityFS");
}

LightBeamTextureRenderer::LightBeamTextureRenderer(RenderResources& resources, TextureCache& textures)
    : resources_(resources), textures_(textures), programs_(resources),
      videoLayout_(CreateLayout(resources.GetRenderer(), VertexLayoutDescriptor::Semantic::TexCoord)),
      laserLayout_(CreateLayout(resources.GetRenderer(), VertexLayoutDescriptor::Semantic::Color)) {}

// How it falls off

void LightBeamTextureRenderer::RenderIntensityProfile(CommandBuffer& buffer, const LightBeamInstance& beam,
                                                      const Ref<TextureHandle>& profiles) {
    // The profile is a blend of two images, one for each end of the zoom. Both come from the same
    // member, chosen by whether the light around the field counts, so that the two fit each other.
    const LightBeamInstance::State& state = beam.GetState();
    const auto& [narrow, wide] = state.parameters.profiles;
    const auto image = state.spillLighting ? &BeamProfile::cutOffImage : &BeamProfile::image;
    // One image alone can't be blended. The layer becomes 1 everywhere, which changes nothing when
    // the profile is multiplied with a picture. Each level is cleared by a pass of its own that
    // draws nothing, because this way out generates no mipmaps.
    if (!(narrow.*image) || !(wide.*image)) {
        for (uint32_t level = 0; level < profiles->GetDescriptor().levels; ++level) {
            RenderPassDescriptor pass = MakePass({profiles, beam.slot, level});
            pass.colors[0].clearColor = {1, 1, 1, 1};
            const RenderCommandEncoder encoder(buffer, pass);
        }
        return;
    }

    RenderCommandEncoder encoder(buffer, MakePass({profiles, beam.slot}));
    const auto getTexture = [&](const LuminosityImage& source, const char* name) {
        return textures_.GetImageTexture(encoder,
                                         {.id = source.GetKey(),
                                          .width = LuminosityImage::Size,
                                          .height = LuminosityImage::Size,
                                          .texels = source.GetPixels(),
                                          .format = TextureFormat::R8,
                                          .mipmaps = false},
                                         name);
    };
    const float zoom = state.parameters.zoom;
    // The weights add up to 1: a zoom of 0.25 gives 0.25 and 0.75. The other two entries are zero
    // and fill the block up to four floats.
    const float parts[4] = {zoom, 1 - zoom};
    const Matrix4f turn = CreateTurn(-state.parameters.filamentAngle);
    encoder.state.vertexProgram = programs_.intensityVS;
    encoder.state.fragmentProgram = programs_.intensityFS;
    encoder.state.textures[0] = getTexture(*(narrow.*image), "Narrow Beam");
    encoder.state.textures[1] = getTexture(*(wide.*image), "Wide Beam");
    encoder.state.vertexParametersA = encoder.AddParameters(&turn, sizeof(turn));
    SetFragmentBlock(encoder, parts);
    DrawStrip(encoder);
    // The strip has filled level 0 alone, so the smaller levels follow from it once it is drawn.
    encoder.GenerateMipmaps(profiles, beam.slot);
}

// What stands in the gate

void LightBeamTextureRenderer::RenderAperture(CommandBuffer& buffer, const LightBeamInstance& beam,
                                              const Ref<TextureHandle>& pictures,
                                              const Ref<TextureHandle>& profiles) {
    // The beam needs its picture layer before this is called, and its slot as well if profiles are
    // given. Profiles may be null; then the profile is left out.
    const Parameters& parameters = beam.GetState().parameters;
    const Target target{pictures, beam.picture};
    const float diffusion = LightBeamInstance::ComputeDiffusion(parameters);
    const Prism prism = FindPrism(parameters);
    // The short way draws at full size and doesn't multiply the profile, even if there is one. The
    // long way does so before the blur, so that the falloff is blurred together with the gate.
    if (diffusion == 0 && !prism.slot) {
        DrawGate(buffer, beam, target, 1);
    } else {
        // Diffusion widens the beam. What is in it stays as large as it was, and brings its profile along.
        const ProcessingTextures& steps = GetProcessingTextures(beam.pictureSize);
        // Full diffusion gives 1 / 1.16, about 0.86: the gate shrinks within its picture and
        // leaves a dark margin for the blur to reach into. With a prism but no diffusion the scale
        // is 1.
        const float scale = 1 / LightBeamInstance::GetBlurSpread(diffusion);
        DrawGate(buffer, beam, {steps[0]}, scale);
        if (profiles)
            DrawProfile(buffer, beam, profiles, {steps[0]}, scale);
        // Blur returns the level on which its result lies. Multiply has to read just that one, as
        // the others still hold the sharp gate or what is left of earlier work.
        const uint32_t level = diffusion > 0 ? Blur(buffer, steps, 0.08f * diffusion) : 0;
        Multiply(buffer, beam, prism, {steps[0], 0, level}, target);
    }
    // Both ways have written level 0 of the layer and nothing else.
    RenderCommandEncoder(buffer, {}).GenerateMipmaps(pictures, beam.picture);
}

const LightBeamTextureRenderer::ProcessingTextures&
LightBeamTextureRenderer::GetProcessingTextures(uint32_t size) {
    // One pair of textures serves all beams with pictures of this size. It is created at the first
    // request and overwritten by the next beam, so a beam has to be finished, up to Multiply,
    // before another one begins. The size must be a power of two: 512 has nine trailing zero bits
    // and gets eight levels, from 512 down to 4 texels.
    ProcessingTextures& textures = processing_[size];
    for (Ref<TextureHandle>& texture : textures) {
        if (!texture)
            texture = resources_.GetRenderer().CreateTexture(
                {.kind = TextureKind::FlatArray,
                 .flags =
                     TextureFlags::ShaderReadable | TextureFlags::Target | TextureFlags::GeneratedMipmaps,
                 .format = TextureFormat::Rgba16F,
                 .width = size,
                 .height = size,
                 .levels = static_cast<uint32_t>(std::countr_zero(size)) - 1,
                 .name = "Beam Processing"},
                {});
    }
    return textures;
}

void LightBeamTextureRenderer::DrawGate(CommandBuffer& buffer, const LightBeamInstance& beam,
                                        const Target& target, float scale) {
    RenderCommandEncoder encoder(buffer, MakePass(target));
    // Later `drawn` points into this vector, so it mustn't change until the last loop is done.
    const std::vector<Frame> frames = GetFrames(beam);
    const Frame* drawn = nullptr;
    switch (beam.beam.GetDefinition().kind) {
    case LightBeam::Kind::Video:
        DrawVideo(encoder, beam, scale);
        break;
    case LightBeam::Kind::Laser:
        DrawLaser(encoder, beam, scale);
        break;
    case LightBeam::Kind::Panel:
        DrawVideo(encoder, beam, scale);
        // Set after DrawVideo, which resets the draw state at its end. The opening that comes next
        // then cuts the video to its shape instead of covering it.
        MultiplyWithPicture(encoder);
        [[fallthrough]];
    default:
        // A gobo that fills the whole gate is drawn in one go with the opening. The loop below
        // skips it by its address, or it would darken the picture twice. Videos and lasers don't
        // come here, so their gobos all go through the loop.
        if (const auto found = std::ranges::find_if(frames, &Frame::IsWholeGobo); found != frames.end())
            drawn = &*found;
        DrawOpening(encoder, beam, drawn, scale);
    }
    MultiplyWithPicture(encoder);
    for (const Frame& frame : frames)
        if (&frame != drawn)
            DrawFrame(encoder, frame, scale);
}

namespace {

/// From light to darkness: how much there is at 0, and how much less for each step further.
struct Ramp {
    // The defaults are a ramp that stays at 1, so an edge that isn't set takes no light away.
    float start = 1;
    float fall = 0;
};

/// The edge lies in the middle of its width.
Ramp MakeRamp(float edge, float width) {
    // An edge at 1 with a width of 0.1 starts at 10.5 and falls by 10 for each unit: it is 1 at
    // 0.95, a half at 1 and 0 at 1.05. The width mustn't be zero.
    return {edge / width + 0.5f, 1 / width};
}

// The last field fills the block up to 32 bytes, a multiple of 16.
struct OpeningBlock {
    Ramp edge;
    Ramp iris;
    Ramp stripe;
    float stripes = 0;
    float unused = 0;
};

/// What is straight.
struct GateBlock {
    // Right and up are the slope of a ramp along the normal of the edge, and start is its value in
    // the middle of the gate. The defaults have no slope and a value of 1: a blade that isn't
    // there.
    struct Blade {
        float right = 0;
        float up = 0;
        float start = 1;
        float unused = 0;
    };

    Matrix4f toTexture; ///< Of a gobo.
    std::array<Blade, 4> blades;
};
static_assert(sizeof(GateBlock) == 128);

/// Where an edge stands on its way through the gate: from 1, over 0 in the middle, to -1. It stays within the
/// field, where it is seen. The light around the field goes during the first fifth of the way.
float MeasureInField(float place, float fieldSize) {
    // With a field of 0.6, a place of 1 stays 1, 0.9 becomes 0.72 and 0.8 becomes 0.48. From there
    // to the middle the place is simply multiplied by 0.6. The other side mirrors this, so -1
    // stays -1.
    return place * std::lerp(1.0f, fieldSize, std::clamp(5 * (1 - std::abs(place)), 0.0f, 1.0f));
}

/// By how much a turned edge is further out when it sets off, and further in when it arrives. Else a corner
/// of the blade would stand in the beam at once, and another part would never be covered.
float GetExtraWay(float insertion, float angle) {
    // Insertion runs from 0 to 2, with the middle at 1. The first term fades out until 0.2, the
    // second sets in at 1.8. For an edge turned by 30 degrees the whole distance is cos + sin,
    // about 1.37, at the start and -1.37 at the end: just where it touches a corner of the square
    // picture.
    return std::abs(std::sin(angle)) *
           (std::clamp(1 - 5 * insertion, 0.0f, 1.0f) - std::clamp(5 * insertion - 9, 0.0f, 1.0f));
}

/// From the top, the left, the bottom and the right. Each turns about the middle of its edge.
void PlaceBlades(GateBlock& gate, const LightBeamInstance::Parameters& parameters, float fieldSize,
                 float scale, float texel) {
    for (size_t i = 0; i < gate.blades.size(); ++i) {
        const float insertion = parameters.bladeInsertions[i];
        if (insertion <= 0)
            continue;
        const float angle = parameters.bladeAngles[i] * StoredDegree;
        // An edge turned about its own middle passes the centre at the cosine of its former
        // distance. The rotation of the whole frame is left out here, since it doesn't change how
        // far the edge is from the centre.
        const float distance =
            MeasureInField(1 - insertion, fieldSize) * std::cos(angle) + GetExtraWay(insertion, angle);
        const auto [start, fall] = MakeRamp(distance * scale, texel);
        // The direction that the edge faces, clockwise from the top. The steps of -90 degrees give
        // top, left, bottom and right. Sine and cosine then split the fall of the ramp into its
        // parts to the right and up.
        const float clockwise =
            (parameters.framingRotation + parameters.bladeAngles[i] - 90 * static_cast<float>(i)) *
            StoredDegree;
        gate.blades[i] = {std::sin(clockwise) * fall, std::cos(clockwise) * fall, start};
    }
}

} // namespace

void LightBeamTextureRenderer::DrawOpening(RenderCommandEncoder& encoder, const LightBeamInstance& beam,
                                           const Frame* gobo, float scale) {
    const LightBeamInstance::State& state = beam.GetState();
    const Parameters& parameters = state.parameters;
    const LightBeam::Definition& definition = beam.beam.GetDefinition();
    const LightBeam::Aperture& opening = definition.apertures[0];
    const auto& type = Model::Base::ApertureType::Get(definition.apertureType);
    const bool isRound = type.shape == LightBeam::OpeningShape::Round;
    // A lens is as high as it is wide.
    const float height = isRound ? opening.dimensionA : opening.dimensionB;
    // Brings the extent of the beam to a width of 2, which is the picture from -1 to 1, then
    // shrinks it by the scale. The lower limit keeps an extent of zero from dividing by zero.
    const float toPicture = 2 / std::max(beam.beam.GetExtent(), 0.01f) * scale;

    OpeningBlock block;
    const float texel = 2 / static_cast<float>(beam.pictureSize);
    // The same texel in the coordinates of the opening, which run from -1 to 1 across dimensionA.
    // An opening that fills half of the picture has texels twice as large.
    const float texelInOpening = texel / (opening.dimensionA / 2 * toPicture);
    // A round opening alone, without iris, diffusion or prism, gets an edge one texel wide. A
    // softer one is at least a texel wide, too, however small the scale of its type is.
    const bool isSoft = isRound && (parameters.iris > 0 || scale < 1 || FindPrism(parameters).slot);
    const float typeScale = LightBeam::GetTypeScale(definition.apertureType, beam.GetCurrentAngle());
    const float softness = isSoft ? std::max(typeScale * scale, texel) : texel;
    if (isRound)
        block.edge = MakeRamp(1, softness / texel * texelInOpening);
    const float fieldSize = parameters.GetFieldAngleRatio(state.spillLighting);
    if (parameters.iris > 0) {
        const float open = MeasureInField(1 - parameters.iris, fieldSize) * scale;
        // The softness is limited to the opening that is left. The ramp then starts at 1.5 or
        // more, so the middle stays fully lit while the iris closes. At an opening of zero the
        // width would be zero as well, so a ramp of plain darkness takes its place.
        block.iris = open > 0 ? MakeRamp(open, std::min(softness, open)) : Ramp{0, 0};
    }
    if (type.isStriped && opening.dimensionC > 0) {
        // Rounded to whole stripes and limited to 1000: a dimensionA of 1 and a dimensionC of 0.08
        // make 12.5, thus 13 stripes. With a single one the ramp stays at 1 and nothing is
        // striped.
        block.stripes = std::floor(std::min(opening.dimensionA / opening.dimensionC, 1000.0f) + 0.5f);
        if (block.stripes > 1)
            block.stripe =
                MakeRamp(opening.dimensionD / opening.dimensionC / 2, texelInOpening / 2 * block.stripes);
    }
    GateBlock gate;
    // If the light is clipped at the barn doors, the blades keep their defaults and don't show in
    // the picture.
    if (!state.clipsAtBarnDoors)
        PlaceBlades(gate, parameters, fieldSize, scale, texel);
    if (gobo) {
        // The way to the texture begins in the gate at full size, so the scale has to be undone
        // first. At a scale of 0.8, the place 0.8 in the picture is 1 in the gate.
        gate.toTexture = CreateScale(1 / scale, 1 / scale) * gobo->ToTexture();
        encoder.state.textures[0] = GetGoboTexture(encoder, *gobo);
    }

    encoder.state.vertexProgram = programs_.openingVS;
    encoder.state.fragmentProgram = gobo ? programs_.shapeTextureFS : programs_.shapeFS;
    // The square from -1 to 1 takes the size of the opening, moves to its centre and goes on to
    // the picture. The centre counts downwards, the picture upwards, hence the minus.
    encoder.state.modelMatrix = CreateScale(opening.dimensionA / 2, height / 2) *
                                Matrix4f::CreateTranslation(opening.centre.x, -opening.centre.y, 0) *
                                CreateScale(toPicture, toPicture);
    encoder.state.vertexParametersA = encoder.AddParameters(&gate, sizeof(gate));
    SetFragmentBlock(encoder, block);
    DrawStrip(encoder);
}

void LightBeamTextureRenderer::DrawVideo(RenderCommandEncoder& encoder, const LightBeamInstance& beam,
                                         float scale) {
    const LightBeamInstance::State& state = beam.GetState();
    const LightBeam::Definition& definition = beam.beam.GetDefinition();
    // Without a frame nothing is drawn, and the filters that follow work on what the pass has left
    // in the target.
    if (!state.videoFrame)
        return;
    ApertureVideoCorners corners = definition.kind == LightBeam::Kind::Panel
                                       ? PlaceVideoOnPanel(state.parameters)
                                       : PlaceVideoInBeam(state.parameters, definition.aspect);
    Vector2f size{scale, scale};
    // Panels are filled, also flat ones.
    if (definition.kind == LightBeam::Kind::Panel &&
        Model::Base::ApertureType::Get(definition.apertureType).shape == LightBeam::OpeningShape::Rectangle) {
        const float extent = std::max(beam.beam.GetExtent(), 0.01f);
        // A rectangle takes up its share of the extent: 2 by 1 with an extent of 2 gives 1 by 0.5,
        // so the video ends where the opening does.
        size = {scale * definition.apertures[0].dimensionA / extent,
                scale * definition.apertures[0].dimensionB / extent};
    }
    for (ApertureVideoCorner& corner : corners)
        corner.place = {corner.place.x * size.x, corner.place.y * size.y};
    encoder.state.vertexProgram = programs_.videoVS;
    encoder.state.fragmentProgram = programs_.videoFS;
    encoder.state.vertexLayout = videoLayout_;
    encoder.state.vertexData = Core::Types::MakeRef<VertexData>();
    encoder.state.vertexData->bytes.resize(sizeof(corners));
    std::memcpy(encoder.state.vertexData->bytes.data(), corners.data(), sizeof(corners));
    encoder.state.textures[0] = textures_.GetStreamingImageTexture(
        encoder, state.videoFrame->GetId(), state.videoFrameNumber, *state.videoFrame, "Video Image");
    DrawStrip(encoder);
    // The quads drawn next set neither vertex layout nor vertex data, and would otherwise inherit
    // those of the video.
    encoder.ResetDrawState();
}

void LightBeamTextureRenderer::DrawLaser(RenderCommandEncoder& encoder, const LightBeamInstance& beam,
                                         float scale) {
    const LightBeamInstance::State& state = beam.GetState();
    if (!state.laserFrame)
        return;
    constexpr float Milliradian = 0.05729578f; // in degrees: as wide as a line is
    const auto size = static_cast<float>(beam.pictureSize);
    const float inner = (size - 2) / size; // One texel at each edge stays dark.
    // The width of a line is its share of the angle of the beam. At 10 degrees and 512 texels it
    // is 0.0573 / 10 * 510 / 512, about 0.0057. An angle of zero gives a width of zero instead of
    // a division by zero.
    const float angle = state.parameters.Interpolate(&BeamProfile::extentAngle);
    const Ref<VertexData> figure =
        DrawLaserFigure(*state.laserFrame, state.parameters.pictureScale,
                        angle > 0 ? Milliradian / angle * inner : 0, beam.pictureSize);
    if (!figure)
        return;
    // Lines add up where they cross, each weighted by its alpha. The state is reset below, so
    // DrawGate has to choose its multiplying blend after this call.
    encoder.SetBlendFunction(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha, BlendFactor::One,
                             BlendFactor::One);
    encoder.state.vertexProgram = programs_.colorVS;
    encoder.state.fragmentProgram = programs_.vertexColorFS;
    encoder.state.vertexLayout = laserLayout_;
    encoder.state.vertexData = figure;
    encoder.state.modelMatrix = CreateScale(inner * scale, inner * scale);
    encoder.Draw(Primitive::TriangleStrip,
                 static_cast<uint32_t>(figure->bytes.size() / sizeof(ApertureLaserVertex)), 0);
    encoder.ResetDrawState();
}

// Wheels and slots

std::vector<LightBeamTextureRenderer::Frame>
LightBeamTextureRenderer::GetFrames(const LightBeamInstance& beam) {
    // The frames point to slots inside the state of the beam, so they are of use just as long as
    // that state stays as it is.
    const LightBeamInstance::State& state = beam.GetState();
    const Parameters& parameters = state.parameters;
    // What isn't a gobo is as large as the beam.
    const float goboSize = parameters.GetFieldAngleRatio(state.spillLighting);
    std::vector<Frame> frames;
    for (const Slot& slot : parameters.slotFrames)
        frames.push_back({&slot, {.size = goboSize, .angle = -parameters.slotFramesAngle}});
    for (const Parameters::Wheel& wheel : parameters.wheels) {
        // Such a disc is placed by its insertion, not by the turning of the wheel. The two cases
        // below therefore leave it out.
        if (IsAnimation(wheel.GetMainSlot()) && wheel.insertion > 0)
            frames.push_back({&wheel.GetMainSlot(), PlaceAnimation(wheel)});
        // While it turns, one frame pushes the other one out.
        const float border = 1 - 2 * wheel.blend;
        // A blend of 0.25 puts the border at 0.5: this frame ends there with its middle at -0.5,
        // and the next one begins there with its middle at 1.5. At a blend of 1 the next one has
        // its middle at 0. Without blend the frame reaches Outside, which is how IsWholeGobo knows
        // it.
        if (!IsAnimation(wheel.current))
            frames.push_back({&wheel.current,
                              {.right = wheel.blend > 0 ? border : Outside,
                               .middle = border - 1,
                               .size = goboSize,
                               .angle = wheel.rotation}});
        if (!IsAnimation(wheel.next) && wheel.blend > 0)
            frames.push_back(
                {&wheel.next,
                 {.left = border, .middle = border + 1, .size = goboSize, .angle = wheel.rotation}});
    }
    return frames;
}

// Not the same as Slot::IsAnimated, which FindPrism looks for and IsGobo rules out.
bool LightBeamTextureRenderer::IsAnimation(const Slot& slot) {
    return slot.kind == SlotKind::Gobo && slot.goboType == 1;
}

/// A disc that is larger than the beam, and is pushed in from the left.
LightBeamTextureRenderer::Place LightBeamTextureRenderer::PlaceAnimation(const Parameters::Wheel& wheel) {
    // A factor of zero or less counts as 1. Then the radius is 2, and an insertion of 0.5 puts the
    // right edge at 0, the middle at -2 and the left edge at -4. Insertion moves the right edge
    // from -1, where the disc just touches the gate, to 1.
    const float factor = wheel.GetMainSlot().factor;
    const float radius = 2 / (factor > 0 ? factor : 1);
    const float edge = 2 * wheel.insertion - 1;
    return {.left = edge - 2 * radius,
            .right = edge,
            .top = radius,
            .middle = edge - radius,
            .size = radius,
            .angle = wheel.rotation,
            .orientation = wheel.orientation};
}

bool LightBeamTextureRenderer::Frame::IsGobo() const {
    return slot->kind == SlotKind::Gobo && !slot->IsAnimated() && slot->image;
}

bool LightBeamTextureRenderer::Frame::IsWholeGobo() const {
    // Comparing floats for equality works here, as GetFrames assigns Outside itself. A frame cut
    // off at a border mustn't count, since DrawOpening knows no borders and would show the gobo in
    // the whole gate.
    return IsGobo() && !IsAnimation(*slot) && place.left == -Outside && place.right == Outside;
}

Matrix4f LightBeamTextureRenderer::Frame::ToTexture() const {
    // Moves the middle of the frame to 0, brings its size to half a texture, flips up and down,
    // and turns about the middle of the texture. With a size of 0.6, a point 0.6 right of the
    // middle lands at 1 before the turn. The size mustn't be zero.
    return Matrix4f::CreateTranslation(-place.middle, 0, 0) *
           CreateScale(0.5f / place.size, -0.5f / place.size) * Matrix4f::CreateTranslation(0.5f, 0.5f, 0) *
           CreateTurn(place.angle);
}

Ref<TextureHandle> LightBeamTextureRenderer::GetGoboTexture(RenderCommandEncoder& encoder,
                                                            const Frame& frame) {
    // Reads the image without asking, so the frame has to pass IsGobo first.
    return textures_.CreateTextureFromImageData(encoder, *frame.slot->image->GetImage(), true, "Gobo");
}

void LightBeamTextureRenderer::DrawFrame(RenderCommandEncoder& encoder, const Frame& frame, float scale) {
    const Place& place = frame.place;
    // Stretches the square to the rectangle between left and right, and from -top to top. The
    // orientation then turns it about the middle of the gate, not of the frame.
    const Matrix4f toGate = CreateScale((place.right - place.left) / 2, place.top) *
                            Matrix4f::CreateTranslation((place.left + place.right) / 2, 0, 0);
    encoder.state.modelMatrix = toGate *
                                Matrix4f::CreateRotation({0, 0, 1}, place.orientation * StoredDegree) *
                                CreateScale(scale, scale);
    if (frame.slot->kind == SlotKind::Filter) {
        const Vector3f& light = frame.slot->color;
        const std::array<float, 4> color{light.x, light.y, light.z};
        encoder.state.vertexProgram = programs_.quadVS;
        encoder.state.fragmentProgram = programs_.colorFS;
        SetFragmentBlock(encoder, color);
        DrawStrip(encoder);
    } else if (frame.IsGobo()) {
        // Orientation and scale are missing here on purpose: they move the corners of the quad but
        // not the texture on it, so the image turns and shrinks with its frame.
        const Matrix4f toTexture = toGate * frame.ToTexture();
        encoder.state.vertexProgram = programs_.textureQuadVS;
        encoder.state.fragmentProgram = programs_.textureFS;
        encoder.state.vertexParametersA = encoder.AddParameters(&toTexture, sizeof(toTexture));
        encoder.state.textures[0] = GetGoboTexture(encoder, frame);
        DrawStrip(encoder);
    }
}

// What happens to the whole picture

void LightBeamTextureRenderer::DrawProfile(CommandBuffer& buffer, const LightBeamInstance& beam,
                                           const Ref<TextureHandle>& profiles, const Target& target,
                                           float scale) {
    RenderPassDescriptor pass = MakePass(target);
    // Keeps the gate that DrawGate has just put there, which is what the profile multiplies.
    pass.colors[0].loadAction = LoadAction::Load;
    RenderCommandEncoder encoder(buffer, pass);
    // The whole array is bound as a texture, so the layer of this beam has to be passed along.
    const uint32_t layer[4] = {beam.slot};
    MultiplyWithPicture(encoder);
    encoder.state.vertexProgram = programs_.quadVS;
    encoder.state.fragmentProgram = programs_.profileFS;
    encoder.state.modelMatrix = CreateScale(Outside * scale, Outside * scale);
    encoder.state.textures[0] = profiles;
    SetFragmentBlock(encoder, layer);
    DrawStrip(encoder);
}

LightBeamTextureRenderer::Prism LightBeamTextureRenderer::FindPrism(const Parameters& parameters) {
    // One prism at most takes effect: slots come before wheels, and the first that is found wins.
    // One in a slot has no rotation of a wheel. The result points into the parameters and mustn't
    // outlive them.
    const auto found = std::ranges::find_if(parameters.slotFrames, &Slot::IsAnimated);
    if (found != parameters.slotFrames.end())
        return {&*found};
    for (const Parameters::Wheel& wheel : parameters.wheels) {
        if (wheel.GetMainSlot().IsAnimated())
            return {&wheel.GetMainSlot(), wheel.rotation};
    }
    return {};
}

namespace {

// One block for both uses of the effect program, a step of the blur and the facets of a prism. As
// it is by default, with no taps and a single facet in the middle at its full scale, it asks for
// neither. The eight fields before the facets make 32 bytes, and 72 facets of 16 bytes bring it to
// 1184.
struct EffectBlock {
    struct Facet {
        float offset = 0;
        float angle = 0;
        float scale = 1;
        float unused = 0;
    };

    float level = 0;
    int32_t taps = 0;
    float reach = 0;
    int32_t isVertical = 0;
    float spread = 1;
    float rotation = 0;
    int32_t facetCount = 1;
    float lensRatio = 1;
    std::array<Facet, 72> facets{};
};
static_assert(sizeof(EffectBlock) == 1184);

} // namespace

void LightBeamTextureRenderer::DrawEffect(CommandBuffer& buffer, const Target& source, const Target& target,
                                          const void* block) {
    // Layer and level of the source are not looked at here. The caller has to put the level into
    // the block, and the block must be a whole EffectBlock, as its full size is copied.
    RenderCommandEncoder encoder(buffer, MakePass(target));
    encoder.state.vertexProgram = programs_.quadVS;
    encoder.state.fragmentProgram = programs_.effectFS;
    encoder.state.textures[0] = source.texture;
    encoder.state.fragmentParametersA = encoder.AddParameters(block, sizeof(EffectBlock));
    DrawStrip(encoder);
}

/// What is smooth needs few texels: it takes place on a level where the blur reaches over some of them.
uint32_t LightBeamTextureRenderer::Blur(CommandBuffer& buffer, const ProcessingTextures& steps, float reach) {
    constexpr float EnoughTexels = 5;
    const TextureDescriptor& descriptor = steps[0]->GetDescriptor();
    float texels = reach * static_cast<float>(descriptor.width);
    uint32_t level = 0;
    // Each level halves the reach in texels. A reach of 0.08 at 512 texels is 40.96, then 20.48,
    // 10.24 and 5.12: level 3 with six taps. It ends between 5 and 10 texels unless the levels run
    // out or the reach was smaller from the start.
    for (; texels >= 2 * EnoughTexels && level + 1 < descriptor.levels; ++level)
        texels /= 2;
    // The gate was drawn into level 0, so the level to be read must be filled from it first. At
    // level 0 there is nothing to fill.
    if (level > 0)
        RenderCommandEncoder(buffer, {}).GenerateMipmaps(steps[0], 0);
    EffectBlock block{
        .level = static_cast<float>(level), .taps = static_cast<int32_t>(std::ceil(texels)), .reach = texels};
    // One direction after the other, by way of the second texture, since a texture can't be read
    // and drawn to on the same level. After two steps the result is back in the first one, where
    // RenderAperture expects it.
    DrawEffect(buffer, {steps[0]}, {steps[1], 0, level}, &block);
    block.isVertical = 1;
    DrawEffect(buffer, {steps[1]}, {steps[0], 0, level}, &block);
    return level;
}

/// Without a prism it is a plain copy.
void LightBeamTextureRenderer::Multiply(CommandBuffer& buffer, const LightBeamInstance& beam,
                                        const Prism& prism, const Target& source, const Target& target) {
    const LightBeamInstance::State& state = beam.GetState();
    EffectBlock block{.level = static_cast<float>(source.level), .rotation = -prism.rotation * StoredDegree};
    // FindPrism also returns animated slots that are no prism. They keep the single facet of the
    // block and are copied as they are.
    if (prism.slot && prism.slot->IsPrism()) {
        const auto& facets = prism.slot->facets->profile;
        block.lensRatio = LightBeamInstance::ComputeLensRatio(state.parameters, state.spillLighting);
        block.spread = prism.slot->EvaluateProfile(block.lensRatio);
        // Facets beyond the 72 that the block can hold are dropped.
        block.facetCount = static_cast<int32_t>(std::min<size_t>(facets.GetCount(), block.facets.size()));
        for (int32_t i = 0; i < block.facetCount; ++i) {
            const auto& [offset, facetAngle, scale] = facets[static_cast<uint32_t>(i)];
            block.facets[static_cast<size_t>(i)] = {offset, facetAngle, scale};
        }
    }
    DrawEffect(buffer, source, target, &block);
}

} // namespace UI::Gx
