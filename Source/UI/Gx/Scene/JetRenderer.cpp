/*
 * Draws the particles of fire, water and gas jets in two steps for each view. Prepare refills the
 * vertices of the visible jets, notes their depth, and renders the light on those that don't burn
 * into a small texture of their own. Draw then blends them into the picture, reading that texture
 * in the vertex stage, and can be called several times with falling depths so that other things
 * are drawn between. What Prepare stores in a Jet holds for one view only, so its Draw calls must
 * come before the next Prepare.
 */
#include "UI/Gx/Scene/JetRenderer.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Project/Layer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Lighting/EnvironmentLighting.h"
#include "UI/Gx/Lighting/LightSources.h"
#include "UI/Gx/Lighting/LightingPrograms.h"
#include "UI/Gx/Scene/ParticleBody.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <bit>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::DocumentNode;
using Model::Base::EffectFixture;

namespace {

// Any kind besides fire and gas is treated as water.
MaterialCache::Entry GetMaterial(MaterialCache& materials, EffectFixture::EffectKind kind) {
    switch (kind) {
    case EffectFixture::EffectKind::Fire:
        return materials.GetFlameMaterial();
    case EffectFixture::EffectKind::Gas:
        return materials.GetGasMaterial();
    default:
        return materials.GetWaterMaterial();
    }
}

} // namespace

/// Hangs on a fixture.
class JetRenderer::Jet final : public Model::Base::DocumentNodeExtension {
public:
    Jet(JetRenderer& renderer, EffectFixture& node)
        : DocumentNodeExtension(Kind::Body), fixture(node),
          material(GetMaterial(renderer.materials_, node.effectKind)), renderer_(renderer) {}

    void OnNodeReleased(DocumentNode&) override {
        // The list owns this object, so the erase destroys it; nothing may use its members after
        // that.
        std::erase_if(renderer_.jets_, [this](const auto& jet) { return jet.get() == this; });
    }
    void OnNodeChanged(DocumentNode&, uint32_t, bool) override {}
    void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    bool IsBurning() const { return fixture.effectKind == EffectFixture::EffectKind::Fire; }

    EffectFixture& fixture;
    const MaterialCache::Entry material;

    // As the present view sees it

    bool isSeen = false; ///< and not drawn yet
    float depth = 0;
    ParticleBody body;
    Ref<TextureHandle> light; ///< A texel for each particle. Flames have none.

private:
    JetRenderer& renderer_;
};

namespace {

// Offsets are in bytes and must match ParticleBody::Vertex. The last element starts at 32 and
// takes 16, so it ends at 48; bytes 12 to 23 are left out.
VertexLayoutDescriptor DescribeParticles() {
    using Type = VertexLayoutDescriptor::Type;
    using Semantic = VertexLayoutDescriptor::Semantic;
    VertexLayoutDescriptor layout;
    layout.streams[0] = {.elements = {{{Type::Float, 3, Semantic::Position, 0, 0},
                                       {Type::Float, 2, Semantic::TexCoord, 0, 24},
                                       {Type::Float, 4, Semantic::Color, 0, 32}}},
                         .elementCount = 3,
                         .stride = sizeof(ParticleBody::Vertex)};
    layout.ComputeHash();
    return layout;
}

/// Of their middle.
float GetDepth(std::span<const ParticleBody::Particle> particles, const ViewState& view) {
    // The mean of the centres is projected, not each particle. There must be at least one, as the
    // sum is divided by their number; Prepare asks only for jets that are seen, and those have
    // particles.
    Vector3f sum;
    for (const ParticleBody::Particle& particle : particles)
        sum += particle.centre;
    return (view.view * view.projection).ProjectPoint(sum / static_cast<float>(particles.size())).z;
}

bool IsVisible(const EffectFixture& fixture, const ViewState& view) {
    return view.IsVisible(
        {.object = &fixture, .layer = fixture.layer.Get(), .hidden = fixture.IsHidden(view.scene)});
}

} // namespace

JetRenderer::JetRenderer(RenderResources& resources, MaterialCache& materials)
    : resources_(resources), materials_(materials),
      layout_(resources.GetRenderer().CreateVertexLayout(DescribeParticles())) {}

JetRenderer::~JetRenderer() {
    // Ends because each release leads to OnNodeReleased, which takes the jet out of the list.
    while (!jets_.empty())
        jets_.back()->fixture.ReleaseExtensions();
}

void JetRenderer::AddInstance(EffectFixture& fixture) {
    // The list must own the jet before the fixture gets its plain pointer. That pointer outlasts
    // growth of the vector, since the Jet itself doesn't move.
    jets_.push_back(std::make_unique<Jet>(*this, fixture));
    fixture.AddExtension(jets_.back().get());
}

void JetRenderer::Prepare(CommandBuffer& buffer, const ViewState& view, const Light& light) {
    for (const std::unique_ptr<Jet>& jet : jets_) {
        const Model::RealTime::ParticleSystem* const particles = jet->fixture.GetParticles();
        // Set anew for every jet, so one that Draw left over from an earlier view doesn't linger.
        jet->isSeen = particles && !particles->GetParticles().empty() && jet->material->material &&
                      IsVisible(jet->fixture, view);
        if (jet->isSeen) {
            // This encoder has no targets and serves the update alone. It ends with the block,
            // before DrawLight opens another one on the same buffer.
            RenderCommandEncoder encoder(buffer, {});
            jet->body.Update(resources_.GetRenderer(), encoder, particles->GetParticles(), view);
            jet->depth = GetDepth(particles->GetParticles(), view);
        }
        // The first draw of a program takes long, and must not be in the show: so it comes before the jet
        // opens.
        if (!jet->IsBurning() && (jet->isSeen || !jet->light))
            DrawLight(buffer, view, light, *jet);
    }
}

void JetRenderer::DrawLight(CommandBuffer& buffer, const ViewState& view, const Light& light, Jet& jet) {
    constexpr uint32_t Width = 64;
    // A jet that hasn't opened yet may have no vertices. Three make one triangle, so that its
    // programs are still used once.
    const uint32_t vertices = std::max(static_cast<uint32_t>(jet.body.GetVertices().size()), 3u);
    // Six vertices make a particle, and a row holds 64 of them. 7680 vertices are 1280 particles:
    // 20 rows and one to spare, rounded up to 32. Powers of two keep a growing jet from getting a
    // new texture at every few particles.
    const uint32_t height = std::bit_ceil(vertices / 6 / Width + 1);
    // The texture only grows. A jet with fewer particles than before keeps its taller one.
    if (!jet.light || jet.light->GetDescriptor().height < height)
        jet.light = resources_.GetRenderer().CreateTexture(
            {.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
             .format = TextureFormat::Rg11B10F,
             .width = Width,
             .height = height,
             .name = "Light on Particles"},
            {});
    // The light stays empty then, so the next Prepare tries again even if the jet isn't seen.
    if (!jet.light)
        return; // The device has no room for it.

    RenderPassDescriptor pass;
    pass.colors[0].texture = jet.light;
    // Each texel starts with the ambient light, and the lamps are added to it by the blending
    // below.
    pass.colors[0].clearColor = {light.ambient.x, light.ambient.y, light.ambient.z, 1};
    RenderCommandEncoder encoder(buffer, pass);
    const RenderCommandEncoder::View eye{view.view, view.projection};
    encoder.SetViews({&eye, 1});
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    // The real height, not the one worked out above: a texture kept from a fuller moment may be
    // taller, and the program has to place its texels in that one.
    const uint32_t size[4] = {Width, jet.light->GetDescriptor().height};
    encoder.state.vertexParametersA = encoder.AddParameters(size, sizeof(size));
    encoder.state.vertexProgram = resources_.programCache.GetProgram({.name = "JetLightVS"});
    encoder.state.vertexLayout = layout_;
    encoder.state.vertexBuffers[0] = jet.body.GetBuffer();
    for (const std::unique_ptr<LightSourceGroup>& group : light.lamps.GetGroups()) {
        // Dark ones are drawn, too, for the same reason.
        if (group->category.kind == LightListKind::Glows)
            continue;
        encoder.SetLights(group->lightList);
        // One draw of all particles for each group, with the program that fits the group's kind of
        // lamps and the shadow technique.
        encoder.state.fragmentProgram = GetJetLightProgram(resources_.programCache, group->category,
                                                           light.lamps.GetShadowMaps().GetTechnique());
        encoder.Draw(Primitive::TriangleList, vertices, 0);
    }
    encoder.SetLights(nullptr);
    light.panorama.DrawMeanLight(encoder, view);
}

bool JetRenderer::IsAnySeen() const {
    return std::ranges::any_of(jets_, &Jet::isSeen);
}

// With jets at 0.9 and 0.4, a call with 0.5 draws the first and a later one with 0 the second. A
// jet is drawn once for each Prepare, because drawing it clears isSeen.
void JetRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view, float depth) {
    if (!IsAnySeen())
        return;
    const DrawRecord state = encoder.state;
    // The colour is added as it is, and the picture behind is dimmed by the alpha: with an alpha
    // of 0.25, three quarters of it remain.
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::InverseSourceAlpha,
                             BlendFactor::InverseSourceAlpha);
    const std::vector<const char*> defines{view.mainLit ? "DONT_USE_REFLECTION_PLANE_FILTER"
                                                        : "USE_REFLECTION_PLANE_FILTER"};
    for (const std::unique_ptr<Jet>& jet : jets_) {
        if (!jet->isSeen || jet->depth < depth)
            continue;
        jet->isSeen = false;
        // Four floats, as the program's parameters are laid out in 16 bytes. Fire gets a luminance
        // and no density, the others a density and no luminance of their own.
        const struct {
            float luminance; ///< In cd/m².
            float density;
            float unused[2];
        } block = jet->IsBurning() ? decltype(block){1000, 0, {}} : decltype(block){0, 1, {}};
        encoder.state.vertexProgram = resources_.programCache.GetProgram({.name = "JetVS"});
        encoder.state.fragmentProgram = resources_.programCache.GetProgram(
            {.kind = ProgramKind::Fragment, .name = "JetFS", .defines = &defines});
        encoder.state.fragmentParametersA = encoder.AddParameters(&block, sizeof(block));
        encoder.state.material = jet->material->material;
        encoder.state.vertexLayout = layout_;
        encoder.state.vertexBuffers[0] = jet->body.GetBuffer();
        encoder.state.vertexTexture = jet->light;
        encoder.state.depthTest = DepthTest::Less;
        // Jets are hidden by what is in the depth buffer but leave no trace there, so they can't
        // cut holes into one another.
        encoder.state.depthWrite = false;
        encoder.Draw(Primitive::TriangleList, static_cast<uint32_t>(jet->body.GetVertices().size()), 0);
    }
    encoder.state = state;
}

} // namespace UI::Gx
