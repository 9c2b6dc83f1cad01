/*
 * Adds the light of burning jets onto a picture that is already drawn. AddInstance makes a Flame,
 * which the renderer's list owns and the fixture knows as an extension; when the fixture is
 * released, the Flame takes itself out of that list. Draw goes over the list, skips jets without
 * particles and those the view doesn't show, refills the vertices of the others and draws them.
 * The flame material is fetched with the first jet, so Draw may count on it whenever the list has
 * an entry.
 */
#include "UI/Gx/Scene/FlameRenderer.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Project/Layer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/ViewState.h"
#include "UI/Gx/Scene/ParticleBody.h"

#include <algorithm>

namespace UI::Gx {

using Model::Base::DocumentNode;
using Model::Base::EffectFixture;

/// Hangs on a jet.
class FlameRenderer::Flame : public Model::Base::DocumentNodeExtension {
public:
    Flame(FlameRenderer& renderer, EffectFixture& jet)
        : DocumentNodeExtension(Kind::Body), fixture(jet), renderer_(renderer) {}

    // Erasing the entry destroys this very object, so nothing may touch its members afterwards.
    void OnNodeReleased(DocumentNode&) override {
        std::erase_if(renderer_.flames_, [this](const auto& flame) { return flame.get() == this; });
    }
    void OnNodeChanged(DocumentNode&, uint32_t, bool) override {}
    void OnChildChanged(DocumentNode&, uint32_t, bool) override {}
    void OnReferencedNodeChanged(DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    EffectFixture& fixture;
    ParticleBody body;

private:
    FlameRenderer& renderer_;
};

namespace {

// Offsets are in bytes and must match ParticleBody::Vertex: three floats at 0, two at 24 and four
// at 32, which end at 48. Bytes 12 to 23 are not described to the program.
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

bool IsVisible(const EffectFixture& fixture, const ViewState& view) {
    return view.IsVisible(
        {.object = &fixture, .layer = fixture.layer.Get(), .hidden = fixture.IsHidden(view.scene)});
}

} // namespace

FlameRenderer::FlameRenderer(RenderResources& resources, MaterialCache& materials)
    : resources_(resources), materials_(materials),
      layout_(resources.GetRenderer().CreateVertexLayout(DescribeParticles())) {}

FlameRenderer::~FlameRenderer() {
    // Each release has to reach OnNodeReleased, which shortens the list; that alone ends the loop.
    while (!flames_.empty())
        flames_.back()->fixture.ReleaseExtensions();
}

void FlameRenderer::AddInstance(EffectFixture& fixture) {
    if (!material_)
        material_ = materials_.GetFlameMaterial();
    flames_.push_back(std::make_unique<Flame>(*this, fixture));
    // The fixture gets a plain pointer. It stays good when the vector grows, because only the
    // unique_ptr moves, not the Flame.
    fixture.AddExtension(flames_.back().get());
}

void FlameRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    // Put back at the end, so that what is drawn next doesn't inherit the program, buffer and
    // depth settings of the flames.
    const DrawRecord state = encoder.state;
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
    const std::vector<const char*> defines{view.mainLit ? "DONT_USE_REFLECTION_PLANE_FILTER"
                                                        : "USE_REFLECTION_PLANE_FILTER"};
    for (const std::unique_ptr<Flame>& flame : flames_) {
        const Model::RealTime::ParticleSystem* const fire = flame->fixture.GetParticles();
        if (!fire || fire->GetParticles().empty() || !material_->material || !IsVisible(flame->fixture, view))
            continue;
        flame->body.Update(resources_.GetRenderer(), encoder, fire->GetParticles(), view);
        encoder.state.vertexProgram = resources_.programCache.GetProgram({.name = "FlameVS"});
        encoder.state.fragmentProgram = resources_.programCache.GetProgram(
            {.kind = ProgramKind::Fragment, .name = "FlameFS", .defines = &defines});
        encoder.state.material = material_->material;
        encoder.state.vertexLayout = layout_;
        encoder.state.vertexBuffers[0] = flame->body.GetBuffer();
        encoder.state.depthTest = DepthTest::Less;
        // Nearer things in the depth buffer hide a flame, but flames don't hide each other: their
        // light adds up in any order.
        encoder.state.depthWrite = false;
        encoder.Draw(Primitive::TriangleList, static_cast<uint32_t>(flame->body.GetVertices().size()), 0);
    }
    encoder.state = state;
}

} // namespace UI::Gx
