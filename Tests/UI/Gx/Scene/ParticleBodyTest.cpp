/*
 * Checks how particles become squares that face the eye, and when their vertex buffer is replaced.
 * The fixture keeps one ParticleBody across updates, so a test can see what is left of an earlier
 * one.
 */
#include "UI/Gx/Scene/ParticleBody.h"

#include "ExpectNear.h"
#include "UI/Gx/BodyFixture.h"

using namespace UI::Gx;
using Core::Types::Composite::Vector3f;

namespace {

class GxParticles : public BodyFixture {
protected:
    void Update(std::span<const ParticleBody::Particle> particles) {
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            // Nothing is drawn, so the pass has no targets; the encoder is only needed for the
            // update.
            RenderCommandEncoder encoder(buffer, {});
            jet.Update(*renderer, encoder, particles, view);
        }
        buffer.Commit();
    }

    ParticleBody jet;
};

} // namespace

TEST_F(GxParticles, TurnTowardsTheEye) {
    LookFrom({10, 0, 0});
    const ParticleBody::Particle drop{{1, 2, 3}, 0.5f, 0.25f};
    Update({&drop, 1});
    ASSERT_EQ(jet.GetVertices().size(), 6u);
    for (const ParticleBody::Vertex& vertex : jet.GetVertices()) {
        // From +x, the right of the picture is -z.
        const auto [u, v] = vertex.textureCoordinate;
        // The square has a side of 0.5 around the particle: u = 0, v = 1 gives (1, 2.25, 3.25).
        ExpectNear(vertex.position, {1, 2 + (v - 0.5f) * 0.5f, 3 - (u - 0.5f) * 0.5f});
        ExpectNear(vertex.normal, {1, 0, 0});
        EXPECT_EQ(vertex.color[3], 0.25f);
    }
}

TEST_F(GxParticles, KeepTheirBufferWhileTheyFit) {
    const std::vector<ParticleBody::Particle> drops(20);
    // At 6 vertices each, 10 particles need 60 and 9 need 54, which fit into 64. Twenty need 120,
    // so a larger buffer has to come. The empty update between them must not give the buffer up.
    Update({drops.data(), 10});
    const BufferHandle* const first = jet.GetBuffer().Get(); // room for 64 vertices
    Update({});
    EXPECT_TRUE(jet.GetVertices().empty());
    Update({drops.data(), 9});
    EXPECT_EQ(jet.GetBuffer(), first);
    Update({drops.data(), 20});
    EXPECT_NE(jet.GetBuffer(), first);
}
