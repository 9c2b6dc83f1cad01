/*
 * Adds up weight and rating of the selected objects and collects their layers, channels, patches
 * and filters. One visitor passes each object to a lambda, which handles the common values first
 * and goes on to the helpers for fixtures alone. The read lock is taken before the visit and held
 * until the result is complete.
 */
#include "Model/Operations/Selection/GetSelectionInformationOperation.h"

#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

using Base::Fixture;
using Base::Object;
using Base::Information::SelectionInformation;

namespace {

void AddFixture(const Fixture& fixture, SelectionInformation& information) {
    ++information.fixtureCount;
    // Channel 0 counts as none.
    if (fixture.channel.Get() != 0)
        information.channels.insert(fixture.channel.Get());
    // Controllers that follow no universe have no patch to report; a fixture with several
    // controllers can add several.
    for (const Base::FixtureController* const controller : fixture.controllers) {
        if (const Base::DmxUniverse* const universe = controller->patch.universe.Get())
            information.patches.emplace(universe->patchBase.Get(), controller->patch.channel.Get());
    }
}

void AddFilters(const Base::FrameList& frames, SelectionInformation& information) {
    for (const Base::FrameList::Frame* const frame : frames.frames) {
        // Frames without a filter add nothing.
        if (const Base::Filter* const filter = frame->filter.Get())
            information.AddFilter(*filter);
    }
}

} // namespace

SelectionInformation GetSelectionInformationOperation::Run(Base::Project& project) {
    const Base::DocumentReadLock lock(&project);
    SelectionInformation information;
    const auto add = [&information](const Object& object) {
        if (object.layer.Get())
            information.layers.insert(object.layer.Get());
        information.weight += object.GetWeight();
        information.rating += object.GetRating();
        if (object.GetKind() != Object::Kind::Fixture)
            return;
        AddFixture(static_cast<const Fixture&>(object), information);
        // The type value is what makes the cast below valid; the frames may still be null.
        if (object.GetTypeValue() == Base::TypeValue::LightingFixture) {
            if (const auto* const frames = static_cast<const Base::LightingFixture&>(object).slotFrames.Get())
                AddFilters(*frames, information);
        }
    };
    Base::Selection::ObjectVisitor(add, Base::FilterMode::Selected).VisitProject(project);
    return information;
}

} // namespace Model::Operations
