/*
 * Drives a glowing shape from a DMX universe or by hand and reads the result from its light
 * sphere, then checks its meshes, its records in several versions, its copies and its type
 * identifier. Tests that need a running frame give the fixture to Hang, which patches it and moves
 * it into the project, and then call Run. After Hang the fixture member is null, so those tests go
 * on with the returned reference. The other tests work on the fixture while it is in no list of
 * the project.
 */
#include "Model/Base/Fixtures/LightingShape.h"

#include "Assets/Pack.h"
#include "Core/Resource.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/TestFixture.h"
#include "Model/RealTime/TestMechanics.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Matrix4f;
using RealTime::ControlRequest;

class LightingShapeTest : public RecordTest {
protected:
    LightingShapeTest() {
        // Hang patches to universe 0, so it has to exist before the first shape is hung.
        project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
        fixture->lumen.Store(500);
    }
    // The body runs before the members are destroyed, so the hung shapes go while the manager
    // still exists.
    ~LightingShapeTest() override { project->objects.Clear(); }

    /// On the stage, with these channels from the first one on.
    LightingShape& Hang(std::unique_ptr<LightingShape> shape,
                        std::initializer_list<FixtureControllerParameter> parameters) {
        // The controller is bound to the shape before ownership moves to the project. Moving the
        // pointer leaves the shape at its address, so the binding holds.
        auto controller = std::make_unique<FixtureController>(*shape);
        controller->modes.emplace_back().parameters = parameters;
        controller->activeMode.Store(0);
        controller->patch.universe.Set(project->universes.At(0), false);
        shape->controllers.AppendWithoutUndo(std::move(controller));
        return static_cast<LightingShape&>(*project->objects.Append(std::move(shape)));
    }
    // The manager runs first, so that levels and properties set before the call have reached the
    // sphere when its state is copied.
    LightSphereRealTimeParameters Run(const LightingShape& shape) {
        manager.Run(1000);
        return shape.GetLightSphere()->CopyRealTimeState().parameters;
    }

    RealTime::TestManager manager;
    std::unique_ptr<LightingShape> fixture = std::make_unique<LightingShape>(project.get());
};

TEST_F(LightingShapeTest, GlowsAsItsConsoleSays) {
    LightingShape& shape = Hang(std::move(fixture), {MakeParameter(ControlRequest::Dimmer, 80)});
    EXPECT_EQ(Run(shape).color, Core::Types::Composite::Vector3f());
    project->universes.At(0)->SetChannelLevel(0, 255);
    const LightSphereRealTimeParameters full = Run(shape);
    // The flux is the 500 lumens from the constructor, and the radius is half the default diameter
    // of 0.1. Brightness and colour are apart: the largest colour component stays near 1 whatever
    // the lumens are.
    EXPECT_EQ(full.flux, 500);
    EXPECT_EQ(full.radius, 0.05f);
    EXPECT_NEAR(std::max({full.color.x, full.color.y, full.color.z}), 1, 1e-3f);

    shape.diameter.Set(0.3f, false);
    shape.throwsLight.Set(false, false);
    shape.SetTransformation(Matrix4f::CreateTranslation(3, 0, 0), false);
    // The comma runs a frame for its effect alone and drops the parameters, because throwsLight
    // lies outside them and needs the whole state.
    const LightSphere::RealTimeState state = (Run(shape), shape.GetLightSphere()->CopyRealTimeState());
    EXPECT_EQ(state.parameters.radius, 0.15f);
    EXPECT_EQ(state.parameters.transformation, Matrix4f::CreateTranslation(3, 0, 0));
    EXPECT_FALSE(state.throwsLight);
}

TEST_F(LightingShapeTest, HandsAndConsolesMakeTheSameLight) {
    const auto makeEmitter = [](uint32_t index) {
        return MakeParameter(ControlRequest::Emitter1 + index, 80);
    };
    LightingShape& shape = Hang(std::move(fixture), {makeEmitter(0), makeEmitter(1), makeEmitter(2)});
    // Only the first of the three emitters is driven, which gives a mostly red light.
    project->universes.At(0)->SetChannelLevel(0, 255);
    const LightSphereRealTimeParameters driven = Run(shape);
    EXPECT_GT(driven.color.x, 3 * driven.color.y);
    // With the channel back at 0 the light must go out, so the colour after the request below can
    // come from the request alone.
    project->universes.At(0)->SetChannelLevel(0, 0);
    EXPECT_EQ(Run(shape).color.x, 0);
    EXPECT_TRUE(shape.RequestFeature(Fixture::Emitter1Feature, 0, 1, false, nullptr));
    EXPECT_EQ(Run(shape).color, driven.color);
    EXPECT_FALSE(shape.RequestFeature(Fixture::ColorTemperatureFeature, 0, 3200, false, nullptr));
}

TEST_F(LightingShapeTest, EqualOnesShareTheirMeshes) {
    ASSERT_TRUE(Core::Resource::Initialize(Assets::Pack()));
    const std::unique_ptr<const ModelResources> resources = ModelResources::Create();
    // The services get a plain pointer to the local resources, so it is set before the shape asks
    // for its bodies and cleared before the resources are destroyed.
    GetServices().modelResources = resources.get();
    LightingShape& shape = Hang(std::move(fixture), {});
    // Both hashes are fixed, so a change to the geometry of either sphere fails here.
    EXPECT_EQ(shape.sphereBody->model.Get()->GetHash(), 0x4906F9E9);
    EXPECT_EQ(shape.simpleSphereBody->model.Get()->GetHash(), 0x26C9E3D6);
    const auto bounds = shape.GetBounds({});
    EXPECT_NEAR(bounds.maximum.x, 0.05f, 0.01f);
    const BodyModel& mesh = shape.sphereBody->model.Get()->GetModel();
    EXPECT_GT(mesh.GetFaceCount(), 1000u);
    // Two indices make one edge, hence the half.
    EXPECT_LT(mesh.edgeIndices.GetCount() / 2 + mesh.lines.GetCount(), 200u); // or it is black on plans
    project->objects.Clear();
    GetServices().modelResources = nullptr;
    Core::Resource::Shutdown();
}

TEST_F(LightingShapeTest, RecordsHaveWhatTheirVersionKnows) {
    fixture->auxiliaryColors.Add({0.4f, 0.5f, 0.7f});
    fixture->isUserEditable = true;
    fixture->diameter.Store(0.3f);
    const size_t newest = Write(*fixture).size();
    // From version 230000009 on the record is 3 * 12 + 8 = 44 bytes longer, and the auxiliary
    // colour comes back exactly. Before that it returns only to within 0.01.
    EXPECT_EQ(Write(*fixture, 230000008).size() + 3 * 12 + 8, Write(*fixture, 230000009).size());
    for (const uint32_t version : {230000008u, 230000009u, 2020000002u, 2021000015u, 2022000019u, Newest}) {
        const auto copy = Read<LightingShape>(Write(*fixture, version), version);
        ASSERT_TRUE(copy) << version;
        EXPECT_TRUE(copy->isUserEditable);
        EXPECT_EQ(copy->diameter.Get(), 0.3f);
        ASSERT_EQ(copy->auxiliaryColors.GetCount(), 1);
        EXPECT_NEAR(copy->auxiliaryColors[0].x, 0.4f, version < 230000009 ? 0.01f : 0) << version;
        // Writing the copy again must give the same bytes, so a colour rounded by an old version
        // isn't rounded any further.
        EXPECT_EQ(Write(*copy, version), Write(*fixture, version)) << version;
    }
    EXPECT_EQ(Write(*fixture->Clone(*project)).size(), newest);
}

TEST_F(LightingShapeTest, CopiesTakeTheLightOfThoseThatUsersMade) {
    // Each call copies into a new target, so what an earlier copy left behind can't show.
    const auto copyDiameter = [this] {
        LightingShape target(project.get());
        target.CopyFrom(*fixture, Object::CopyState);
        return target.diameter.Get();
    };
    fixture->diameter.Store(0.5f);
    // The source isn't user editable yet, so the target keeps its own default of 0.1.
    EXPECT_EQ(copyDiameter(), 0.1f);
    fixture->isUserEditable = true;
    EXPECT_EQ(copyDiameter(), 0.5f);
}

TEST_F(LightingShapeTest, EditableTypesAreKnownByTheirNames) {
    EXPECT_EQ(fixture->GetTypeIdentifier(), fixture->libraryIdentifier);
    fixture->isUserEditable = true;
    fixture->make.Store(U"Acme");
    fixture->name.Store(U"Cube");
    // The expected identifier is a constant, so it has to follow from the make and the name and be
    // the same in each run.
    EXPECT_EQ(fixture->GetTypeIdentifier(), Core::Types::Uuid("9ec2669d-f5e7-53df-b08c-43584b44d6a6"));
}

} // namespace
} // namespace Model::Base
