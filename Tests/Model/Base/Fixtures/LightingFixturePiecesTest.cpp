/*
 * Checks the pieces of a lighting fixture one by one: parts, light sources with their optics, and
 * wheels. Most tests build a piece with a Make helper, write it to bytes and compare what is read
 * back, in the newest version or in an older one. The last test reads block trees, the form of old
 * projects. The pieces refer to the project but aren't appended to it, so the tests own them.
 */
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/RecordTest.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;
using Joint = LightingFixturePart::Joint;

class LightingFixturePiecesTest : public RecordTest {
protected:
    std::unique_ptr<LightingFixturePart> MakePart(const Joint& joint = {}) {
        return std::make_unique<LightingFixturePart>(project.get(), joint,
                                                     LightingFixtureBody::Create(project.get(), {}));
    }
    // Gives the same angle in both directions. The third number of a field is its flux, 500 at the
    // narrow end and 700 at the wide one.
    std::unique_ptr<LightingFixtureOptics> MakeOptics(const String& name, float narrowest, float widest) {
        auto optics = std::make_unique<LightingFixtureOptics>(project.get());
        optics->name = name;
        optics->minimumField = {narrowest, narrowest, 500};
        optics->maximumField = {widest, widest, 700};
        return optics;
    }
    // Makes one frame with a gobo for each type. An empty list still gives the wheel a frame list,
    // just one without frames.
    std::unique_ptr<LightingFixtureWheel> MakeWheel(std::vector<uint32_t> goboTypes) {
        auto wheel = std::make_unique<LightingFixtureWheel>(project.get());
        wheel->frameList.Store(std::make_unique<FrameList>(project.get()));
        // Old records take the name of the wheel from here, which the tests below rely on.
        wheel->frameList->name.Store(U"Animations");
        for (const uint32_t type : goboTypes) {
            auto gobo = std::make_unique<Gobo>(project.get());
            gobo->type.Store(type);
            wheel->frameList->frames.AppendWithoutUndo(std::make_unique<FrameList::Frame>(project.get()));
            wheel->frameList->frames.GetLast()->gobo.Store(std::move(gobo));
        }
        return wheel;
    }
};

// Fixed sizes notice a field that is added to or dropped from a record, even if writing and
// reading still agree with each other.
TEST_F(LightingFixturePiecesTest, RecordsHaveTheirSizes) {
    EXPECT_EQ(Write(*MakePart()).size(), 69);
    EXPECT_EQ(Write(LightingFixtureLightSource(project.get())).size(), 152);
    EXPECT_EQ(Write(LightingFixtureOptics(project.get())).size(), 86);
    EXPECT_EQ(Write(LightingFixtureWheel(project.get())).size(), 25);
}

TEST_F(LightingFixturePiecesTest, CutRecordsFail) {
    LightingFixtureLightSource source(project.get());
    // With an aperture and optics the record has nested pieces too, inside which it can be cut.
    source.apertures.Add({});
    source.optics.AppendWithoutUndo(MakeOptics(U"Zoom", 10, 40));
    ExpectOnlyWholeRecords(source);
    ExpectOnlyWholeRecords(*MakePart());
    ExpectOnlyWholeRecords(*MakeWheel({1}));
}

TEST_F(LightingFixturePiecesTest, PartsReadBackEqual) {
    const auto part = MakePart({2, LightingFixturePart::AxisKind::Pitch, 1, {1, 2, 3}, {0, 0, -1}, 90, 4});
    const auto read = Read<LightingFixturePart>(Write(*part));
    EXPECT_EQ(Write(*read), Write(*part));
    EXPECT_EQ(read->joint.axis, LightingFixturePart::AxisKind::Pitch);
    // The body was created without a position, so this one comes from the origin of the joint.
    EXPECT_EQ(read->body->GetShape().position, (Vector3f{1, 2, 3}));

    // With a mesh of its own.
    BodyModelBuilder builder;
    builder.AddBox({0.2f, 0.3f, 0.4f});
    // The mesh goes into the store of the project, where a body that is read can find it again.
    const auto mesh = StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get());
    const LightingFixturePart boxed(project.get(), {.origin = {5, 5, 5}},
                                    LightingFixtureBody::Create(project.get(), {}, mesh));
    const auto readBox = Read<LightingFixturePart>(Write(boxed));
    // Compares addresses: reading has to end up at the stored mesh and not at an equal second one.
    EXPECT_EQ(&readBox->body->model.Get()->GetModel(), &mesh->GetModel());
    // The box is 0.3 high, so its aperture is 0.15 below the middle and its rear 0.15 above. The
    // joint's origin of 5, 5, 5 doesn't enter into it.
    EXPECT_EQ(readBox->body->GetAperturePoint(), (Vector3f{0, -0.15f, 0}));
    EXPECT_EQ(readBox->Clone(project.get())->body->GetRearPoint(), (Vector3f{0, 0.15f, 0}));
}

TEST_F(LightingFixturePiecesTest, LightSourcesReadWhatTheirVersionHas) {
    LightingFixtureLightSource source(project.get());
    source.apertureType = 11;
    source.apertures.Add({3, {0.1f, 0.2f}, 1, 2, 3, 4});
    // A white that lies at a colour temperature, as the oldest version below can hold no other.
    source.white = Core::Types::XyColor::FromColorTemperature(3200);
    source.red = {0.7f, 0.3f, 0.25f};
    source.auxiliaryColors.Add({0.5f, 0.4f, 1});
    source.optics.AppendWithoutUndo(MakeOptics(U"Zoom", 10, 40));

    const auto newest = Read<LightingFixtureLightSource>(Write(source));
    // The source was written without a choice of optics. Reading chooses the first, so the source
    // has to be given the same choice before the bytes can be compared.
    EXPECT_EQ(newest->activeOptics.Get(), 0); // One of them is in use.
    source.activeOptics.Store(0);
    EXPECT_EQ(Write(*newest), Write(source));
    EXPECT_EQ(Write(*newest->Clone(project.get())), Write(source));
    // A record of this version doesn't bring the aperture type back: 11 becomes 0.
    EXPECT_EQ(Read<LightingFixtureLightSource>(Write(source, 230000023), 230000023)->apertureType, 0);

    // Once there was a colour temperature in place of the colours.
    const auto old = Read<LightingFixtureLightSource>(Write(source, 230000008), 230000008);
    // White went into the record as 3200 K and came back as a colour, hence the tolerance. The red
    // of 0.7 and the auxiliary colour are lost, and red gets its usual value.
    EXPECT_NEAR(old->white.x, 0.4232f, 5e-4f);
    EXPECT_NEAR(old->white.y, 0.3991f, 5e-4f);
    EXPECT_EQ(old->red.x, 0.64007455f);
    EXPECT_TRUE(old->auxiliaryColors.IsEmpty());
}

TEST_F(LightingFixturePiecesTest, OpticsWithNamesakesSayTheirAngles) {
    LightingFixtureLightSource source(project.get());
    const auto describe = [&](uint32_t index, const LightingFixtureOptics::DescriptionOptions& options = {}) {
        return source.optics.At(index)->GetDescription(options);
    };
    source.optics.AppendWithoutUndo(MakeOptics(U"Zoom", 10, 40));
    // The descriptions depend on flags that this call works out from the names, so it has to
    // follow each change to the list or to a name.
    source.UpdateOpticsNameFlags();
    EXPECT_EQ(describe(0), U"Zoom, 10° - 40°");
    source.optics.AppendWithoutUndo(MakeOptics(U"Zoom", 25, 25));
    source.UpdateOpticsNameFlags();
    // Equal ends of the range are written as one angle.
    EXPECT_EQ(describe(1), U"Zoom, 25°");
    source.optics.At(1)->name = U"Wide";
    source.UpdateOpticsNameFlags();
    EXPECT_EQ(describe(0), U"Zoom");
    // The options bring out the angle although no other optics has this name. As a ratio, 25
    // degrees is 1 / (2 * tan(12.5°)) = 2.26. The flux is that of the widest field.
    EXPECT_EQ(describe(1, {.angles = true, .asRatio = true, .flux = true}), U"Wide, 2.26:1, 700lm");
}

TEST_F(LightingFixturePiecesTest, TellsAnimationWheelsApart) {
    EXPECT_TRUE(MakeWheel({1, 1, 1})->HasOnlyTypeOneGobos());
    EXPECT_FALSE(MakeWheel({1, 0, 1})->HasOnlyTypeOneGobos());
    // No frames, no frame list and, further down, a frame without a gobo all count as a no.
    EXPECT_FALSE(MakeWheel({})->HasOnlyTypeOneGobos());
    EXPECT_FALSE(LightingFixtureWheel(project.get()).HasOnlyTypeOneGobos());
    const auto wheel = MakeWheel({1, 1});
    wheel->frameList->frames.AppendWithoutUndo(std::make_unique<FrameList::Frame>(project.get()));
    EXPECT_FALSE(wheel->HasOnlyTypeOneGobos());

    // The name has a field of its own since 2024000005.
    wheel->name = U"Wheel 1";
    EXPECT_EQ(Read<LightingFixtureWheel>(Write(*wheel))->name, U"Wheel 1");
    // The older record has no room for the wheel's own name, so the name of the frame list takes
    // its place.
    EXPECT_EQ(Read<LightingFixtureWheel>(Write(*wheel, 2024000004), 2024000004)->name, U"Animations");
}

// Old projects

TEST_F(LightingFixturePiecesTest, ReadsOldBlocks) {
    BlockTreeWriter partBlock("FixturePart");
    // The number 2 is read as the tilt axis.
    partBlock.Add<uint32_t>("HostAxis", 2);
    EXPECT_FALSE(ReadBlock<LightingFixturePart>(partBlock));
    EXPECT_TRUE(context->IsFailed()); // It has no body.
    const uint8_t red[] = {255, 0, 0, 255};
    BlockTreeWriter& body = partBlock.Add("Body");
    body.Add<uint32_t>("BodyModel", 1);
    // Red, green, blue and alpha, a byte each, where the colour below has its alpha in front.
    body.Add("BodyColor", red, sizeof(red));
    const auto part = ReadBlock<LightingFixturePart>(partBlock);
    ASSERT_TRUE(part);
    // -1 means that the part hangs on no other.
    EXPECT_EQ(part->joint.parentIndex, -1);
    EXPECT_EQ(part->joint.axis, LightingFixturePart::AxisKind::Tilt);
    EXPECT_EQ(part->body->GetShape().kind, LightingFixtureBody::Kind::Can);
    EXPECT_EQ(part->body->GetShape().color, Core::Types::Color(0xFFFF0000));
    // The block gives no width for the aperture, so this is the usual one.
    EXPECT_EQ(part->body->GetShape().apertureWidth, 0.25f);

    // Two colours of three numbers each: x, y and luminance.
    const float colors[] = {0.5f, 0.4f, 1, 0.2f, 0.1f, 1};
    BlockTreeWriter sourceBlock("LightSource");
    sourceBlock.Add<float>("ColorTemperature", 3200);
    sourceBlock.Add("AuxiliaryColors", colors, sizeof(colors));
    sourceBlock.Add("Aperture").Add<uint32_t>("Cell", 7);
    BlockTreeWriter& optics = sourceBlock.Add("Optics");
    optics.AddText("Name", U"Lens");
    optics.Add<float>("MinFieldAngle", 20);
    optics.Add<float>("MinFieldVerticalAngle", 30);
    const auto source = ReadBlock<LightingFixtureLightSource>(sourceBlock);
    ASSERT_TRUE(source);
    EXPECT_NEAR(source->white.x, 0.4232f, 5e-4f);
    EXPECT_EQ(source->auxiliaryColors.GetCount(), 2);
    EXPECT_EQ(source->apertures[0].cell, 7);
    // The block doesn't say which optics are in use, and the single one it has is taken.
    ASSERT_TRUE(source->GetActiveOptics());
    EXPECT_EQ(source->GetActiveOptics()->name, U"Lens");
    EXPECT_EQ(source->GetActiveOptics()->minimumField.horizontalAngle, 20);
    EXPECT_EQ(source->GetActiveOptics()->minimumField.verticalAngle, 30);

    BlockTreeWriter wheelBlock("FixtureWheel");
    wheelBlock.Add<uint32_t>("Type", 2);
    wheelBlock.Add("FrameList").AddText("Name", U"Scroll");
    const auto wheel = ReadBlock<LightingFixtureWheel>(wheelBlock);
    ASSERT_TRUE(wheel);
    EXPECT_EQ(wheel->type, LightingFixtureWheel::ScrollerType);
    // The block has no such entry, so the usual time applies.
    EXPECT_EQ(wheel->maximumFrameTime, 1800);
    EXPECT_EQ(wheel->name, U"Scroll");

    // A block with another name gives nothing but isn't an error, so the context stays without
    // failure, unlike with the part that had no body.
    EXPECT_FALSE(ReadBlock<LightingFixturePart>(wheelBlock));
    EXPECT_FALSE(ReadBlock<LightingFixtureLightSource>(wheelBlock));
    EXPECT_FALSE(ReadBlock<LightingFixtureWheel>(sourceBlock));
    EXPECT_FALSE(context->IsFailed());
}

} // namespace
} // namespace Model::Base
