#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"

#include <memory>

class Builder;

/// The lamps of the sample projects. They are new, and hang nowhere yet.
namespace SampleFixtures {

/// Base, yoke and head, with three gobos, on 11 channels.
std::unique_ptr<Model::Base::LightingFixture> CreateMovingHead(Builder& builder);
/// Red, green and blue with a soft edge, on 4 channels.
std::unique_ptr<Model::Base::LightingFixture> CreateWashLight(Builder& builder);

/// One of another type, with a wheel, a gobo in its slot, and the mode of the wash light.
std::unique_ptr<Model::Base::LightingFixture> CreateSimple(Builder& builder,
                                                           Model::Base::LightingFixture::FixtureTypes type);
/// A conventional one with a mirror before its lens, in a motorised yoke.
std::unique_ptr<Model::Base::LightingFixture> CreateHost(Builder& builder);

/// A moving head with everything that can be set on a lamp. Its first light source is a panel or a projector,
/// for these have other controls; three more take their colour as red, green and blue, emitter by emitter,
/// and as a temperature.
std::unique_ptr<Model::Base::LightingFixture>
CreateAllRounder(Builder& builder, Model::Base::LightingFixtureLightSource::Kind kind);

/// A hoist that drives along all axes, or a revolve.
std::unique_ptr<Model::Base::MotionFixture> CreateMotion(Builder& builder,
                                                         Model::Base::MotionFixture::MotionType type);

/// It glows as its one channel says.
std::unique_ptr<Model::Base::LightingShape> CreateSphere(Builder& builder, float diameter);

/// To the universe "Stage", from this address on, counted from 1.
void Patch(Model::Base::Fixture& fixture, uint16_t address);

} // namespace SampleFixtures
