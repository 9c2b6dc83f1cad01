/*
 * Points lamps at a place and checks that the choice between moving and all lamps, and the
 * selection, decide which of them turn.
 */
#include "Model/Operations/Fixtures/FocusOperation.h"

#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "OperationTest.h"

namespace Model::Operations {
namespace {

using namespace Base;

using FocusOperationTest = OperationTest;

TEST_F(FocusOperationTest, TurnsFixedLampsOnlyWhereThatIsAllowed) {
    LightingFixture& lamp = AddLamp(At(0, 5));
    LightingFixture& other = AddLamp(At(2, 5));
    Select({&lamp});
    const Matrix4f before = lamp.GetTransformation();
    DmxUniverseFeedbackBuffer levels;
    // A conventional lamp without a yoke does not count as moving, so this run must leave it
    // alone.
    FocusOperation::Run(*project, FocusOperation::Lamps::Moving, {3, 0, 1}, levels);
    EXPECT_EQ(lamp.GetTransformation(), before);
    FocusOperation::Run(*project, FocusOperation::Lamps::All, {3, 0, 1}, levels);
    EXPECT_NE(lamp.GetTransformation(), before);
    // The other lamp is not selected and keeps its place even when all lamps are allowed.
    EXPECT_EQ(other.GetTransformation(), At(2, 5));

    lamp.yoke.Set(LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::MovingYoke), false);
    // A yoke alone is not enough: it needs a range to pan in.
    EXPECT_FALSE(FocusOperation::IsMoving(lamp));
    lamp.yoke->definition.panRange = 360;
    EXPECT_TRUE(FocusOperation::IsMoving(lamp));
}

} // namespace
} // namespace Model::Operations
