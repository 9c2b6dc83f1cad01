/*
 * Turns the selected lamps towards a point within one write transaction. Run visits the selection,
 * drops whatever isn't a lighting fixture, asks IsMoving unless all lamps are wanted, and leaves
 * the aiming to the lamp, which also gets the buffer of levels.
 */
#include "Model/Operations/Fixtures/FocusOperation.h"

#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

using Base::LightingFixture;

void FocusOperation::Run(Base::Project& project, Lamps lamps, const Core::Types::Composite::Vector3f& point,
                         Base::DmxUniverseFeedbackBuffer& levels) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    const auto aim = [&](Base::Object& object) {
        if (object.GetTypeValue() != Base::TypeValue::LightingFixture)
            return;
        auto& lamp = static_cast<LightingFixture&>(object);
        if (lamps == Lamps::All || IsMoving(lamp))
            lamp.AimAtPoint(point, false, &levels);
    };
    Base::Selection::ObjectVisitor(aim, Base::FilterMode::Selected).VisitProject(project);
}

bool FocusOperation::IsMoving(const LightingFixture& lamp) {
    using Types = LightingFixture::FixtureTypes;
    // A range other than 0 on one axis is enough; an empty mount can't move.
    const auto canMove = [](const LightingFixture* accessory) {
        return accessory && (accessory->definition.panRange != 0 || accessory->definition.tiltRange != 0);
    };
    // A conventional lamp depends on its accessories, the other types are judged by type alone.
    if (lamp.GetType() == Types::Conventional)
        return canMove(lamp.yoke.Get()) || canMove(lamp.frontMount.Get());
    return lamp.GetType() == Types::MovingMirror || lamp.GetType() == Types::MovingHead ||
           lamp.GetType() == Types::MovingYoke;
}

} // namespace Model::Operations
