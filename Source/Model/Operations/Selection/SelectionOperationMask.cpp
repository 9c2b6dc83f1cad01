/*
 * Works out which commands suit the current choice of objects. Walk visits the project and asks a
 * table of rules about each object that passes the request's filter; groups and the handles of
 * measures are handled by code of their own. Every answer is a flag that permits or forbids a
 * command, and flags are only ever added, so the order of objects and rules doesn't change them.
 * Along the way Walk also counts units and notes whether the objects share one orientation. The
 * constructor runs the walk and then decides on grouping from the count.
 */
#include "Model/Operations/Selection/SelectionOperationMask.h"

#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/Fixtures/FocusOperation.h"
#include "Model/Operations/Selection/TrussIndex.h"
#include "Model/Wizards/Wizard.h"

#include <algorithm>
#include <initializer_list>

namespace Model::Operations {

using Base::Fixture;
using Base::Group;
using Base::LightingFixture;
using Base::Measure;
using Base::Object;
using Base::PlotSpace;
using Core::Types::Composite::Matrix4f;
using Wizards::WizardPart;
using Kind = Object::Kind;
using Mask = SelectionOperationMask;
using LampType = LightingFixture::FixtureTypes;
using SceneryType = Wizards::WizardClass::Type;

namespace {

/// The flag by which an object forbids a command.
constexpr uint32_t No(Mask::Command command) {
    // Each command takes two neighbouring flags, its own and the one after it, so the values of
    // the commands must leave that second place free. Setting it doesn't clear the first: both can
    // be set at once, when one object permits what another forbids.
    return command + 1;
}

Mask::Flags Combine(std::initializer_list<uint32_t> list) {
    Mask::Flags flags;
    for (const uint32_t flag : list)
        flags.set(flag);
    return flags;
}

template <typename T>
bool IsOneOf(T value, std::initializer_list<T> list) {
    return std::ranges::find(list, value) != list.end();
}

// The list holds pointers, which are followed without a test, so it must not contain null.
template <typename List, typename Function>
bool HasAny(const List& list, Function function) {
    for (const auto* const item : list) {
        if (function(*item))
            return true;
    }
    return false;
}

// An object without a layer counts as not locked.
bool IsLocked(const Object& object) {
    return object.layer.Get() && object.layer.Get()->locked.Get();
}

const LightingFixture* AsLamp(const Object& object) {
    const bool isLamp = object.GetTypeValue() == Base::TypeValue::LightingFixture;
    return isLamp ? static_cast<const LightingFixture*>(&object) : nullptr;
}

/// What the rules are asked about. What the object isn't is null.
struct Subject {
    // The members are initialised in the order of their declaration, and several read the kind, so
    // it has to stay declared before them. The subject keeps references to the object and the
    // request and must not outlive either.
    Subject(const Object& visited, const Mask::Request& visitRequest, bool isVisitedAtTop)
        : object(visited), request(visitRequest), kind(visited.GetKind()), isAtTop(isVisitedAtTop),
          fixture(kind == Kind::Fixture ? static_cast<const Fixture*>(&visited) : nullptr),
          lamp(AsLamp(visited)),
          item(kind == Kind::Static ? static_cast<const Base::Static*>(&visited) : nullptr),
          wizard(kind == Kind::Wizard ? static_cast<const Wizards::Wizard*>(&visited) : nullptr) {}

    bool IsFixtureKind(Fixture::FixtureKind wanted) const {
        return fixture && fixture->GetFixtureKind() == wanted;
    }
    bool IsLampType(LampType type) const { return lamp && lamp->GetType() == type; }
    bool IsSceneryType(SceneryType type) const { return wizard && wizard->GetType() == type; }
    bool IsDrawing() const { return item || kind == Kind::RasterImage; }
    /// Drawn beside another object.
    bool IsLabel() const { return object.IsLabelOrHandle(); }

    const Base::BodyModel* GetMesh() const {
        const Base::StoredBodyModel* const mesh = item ? item->body->model.Get().Get() : nullptr;
        return mesh ? &mesh->GetModel() : nullptr;
    }

    // The callback has no way to stop the walk over the referrers, so a hit is kept with |= while
    // the others pass.
    bool IsReferredTo(uint32_t wantedId) const {
        bool isFound = false;
        object.ForEachReferrer([&isFound, wantedId](const Base::DocumentNode&, uint32_t propertyId) {
            isFound |= propertyId == wantedId;
        });
        return isFound;
    }

    const Object& object;
    const Mask::Request& request;
    const Kind kind;
    const bool isAtTop;
    const Fixture* const fixture;
    const LightingFixture* const lamp;
    const Base::Static* const item;
    const Wizards::Wizard* const wizard;
};

// A surface without a material is ruled out first, as the second test follows the pointer.
bool HasPicture(const Base::MaterialProperty& surface) {
    return surface.material.Get() && surface.material->HasPicture();
}

/// Measures and lines to snap to are moved by their handles, and what is mounted on a lamp follows that one.
bool HasOwnPlace(const Subject& s) {
    switch (s.kind) {
    case Kind::Annotation:
        // Labels have a place of their own on plots only, so they can't be transformed in the
        // world.
        return s.request.plotSpace != PlotSpace::World;
    case Kind::Measure:
        return static_cast<const Measure&>(s.object).measureType == Measure::MeasureType::Angle;
    case Kind::Snapper:
        return static_cast<const Base::Snapper&>(s.object).snapperType != Base::Snapper::SnapperType::Line;
    default:
        // True for all that isn't a lamp, and for lamps without a host.
        return !(s.lamp && s.lamp->host.Get());
    }
}

// The views follow one another from Top on, so subtracting Top turns a plot space into a view: Top
// becomes 0, the next one 1. Both enumerations must list the views in the same order. The world
// has no view and is ruled out before the offset is asked for.
bool HasOffset(const Object& object, PlotSpace space) {
    constexpr auto FirstView = static_cast<uint32_t>(PlotSpace::Top);
    return space != PlotSpace::World &&
           object.GetPlotOffset(static_cast<Base::PlotView>(static_cast<uint32_t>(space) - FirstView)) !=
               Matrix4f();
}

/// A label also moves with its object.
bool HasOffsetInPlot(const Subject& s) {
    return HasOffset(s.object, s.request.plotSpace) ||
           (s.kind == Kind::Annotation &&
            HasOffset(static_cast<const Base::Annotation&>(s.object).GetAnnotated(), s.request.plotSpace));
}

// A part of a wizard without a model has no surface that could take a material.
bool IsShown(const WizardPart& part) {
    return part.body->model.Get() != nullptr;
}

bool IsPatched(const Base::FixtureController& controller) {
    return controller.patch.universe.Get();
}

// Takes a plain function pointer, so the lambdas passed in can't capture anything. A lamp that is
// null or has no list of frames gives false.
bool HasFrame(const LightingFixture* lamp, bool (*matches)(const Base::FrameList::Frame&)) {
    return lamp && lamp->slotFrames.Get() && HasAny(lamp->slotFrames->frames, matches);
}

// A conventional lamp that is mounted on another one goes by the layer of its host, not by its
// own. Lamps of other types are never locked in this sense.
bool IsFocusLocked(const LightingFixture* lamp) {
    return lamp && lamp->GetType() == LampType::Conventional &&
           IsLocked(lamp->host.Get() ? *lamp->host.Get() : *lamp);
}

bool IsAccessory(const LightingFixture* lamp) {
    return lamp && LightingFixture::IsAccessory(lamp->GetType());
}

/// Where the dropped accessory would be mounted; null when there is no place for it.
const Base::DocumentNodeProperty<LightingFixture>* FindMount(const Subject& s) {
    // Stays null if nothing or something other than a lamp is dropped. IsAccessory is false for
    // null, so the test below also protects the access to the type.
    const LightingFixture* const dropped =
        s.request.droppedFixture ? AsLamp(*s.request.droppedFixture) : nullptr;
    if (!s.lamp || IsAccessory(s.lamp) || !IsAccessory(dropped))
        return nullptr;
    // A mirror goes to the front mount, any other accessory to the yoke, each only if the
    // definition of the lamp accepts it. The property is returned even if it is occupied, and the
    // callers tell the cases apart: an empty one permits mounting, an occupied one permits
    // replacing.
    const bool isMirror = dropped->GetType() == LampType::FrontMountMirror;
    const bool isAccepted = isMirror ? s.lamp->definition.acceptsFrontMount : s.lamp->definition.acceptsYoke;
    return !isAccepted ? nullptr : isMirror ? &s.lamp->frontMount : &s.lamp->yoke;
}

/// The dropped fixture can stand there in place of the object.
bool IsReplacedByDropped(const Subject& s) {
    const Fixture* const dropped = s.request.droppedFixture;
    // Scenery, lamps that are no accessories, and lighting shapes can give way to a fixture; other
    // objects can't.
    const bool isReplaceable =
        s.item || (s.lamp && !IsAccessory(s.lamp)) || s.IsFixtureKind(Fixture::FixtureKind::LightingShape);
    if (!dropped || !isReplaceable)
        return false;
    const LightingFixture* const lamp = AsLamp(*dropped);
    // A dropped fixture that is no lamp has to be a lighting shape.
    if (!lamp)
        return dropped->GetFixtureKind() == Fixture::FixtureKind::LightingShape;
    // An accessory doesn't take the place of the object but of the accessory already mounted
    // there, so the mount must be occupied.
    if (IsAccessory(lamp))
        return FindMount(s) && FindMount(s)->Get();
    // The new lamp has to accept what the old one carries. If the front mount is occupied and the
    // yoke is empty, only acceptsFrontMount counts. Scenery and shapes carry nothing, so any lamp
    // fits.
    return !s.lamp || ((!s.lamp->frontMount.Get() || lamp->definition.acceptsFrontMount) &&
                       (!s.lamp->yoke.Get() || lamp->definition.acceptsYoke));
}

bool HasDroppedItem(const Subject& s) {
    return s.request.droppedItem && s.lamp &&
           HasAny(s.lamp->wheels, [&s](const Base::LightingFixtureWheel& wheel) {
               // The wheel's list is compared by the identity of its original, not by its own.
               const Base::FrameList* const list = wheel.frameList.Get();
               return list && list->originalIdentity == s.request.droppedItem->GetIdentity();
           });
}

// A condition and the flags it adds. Conditions are asked independently of one another, so each
// has to test for null itself, and a veto is a rule of its own beside the one that permits.
struct Rule {
    bool (*applies)(const Subject&);
    Mask::Flags flags;
};

/// For everything but groups.
const Rule Rules[] = {
    {[](const Subject&) { return true; },
     Combine({Mask::Change, Mask::Place, Mask::NumberUnits, Mask::Duplicate, Mask::Replace, Mask::Delete})},
    {[](const Subject& s) { return s.isAtTop; }, Combine({Mask::CountUnit})},
    {[](const Subject& s) { return s.object.layer.Get() != nullptr; }, Combine({Mask::SelectAllByLayer})},
    {[](const Subject& s) { return IsLocked(s.object); },
     Combine({No(Mask::Group), No(Mask::CountUnit), No(Mask::BreakOutOfGroup), No(Mask::BreakGroup),
              No(Mask::Change), No(Mask::Place), No(Mask::Transform), No(Mask::Rotate), No(Mask::Mirror),
              No(Mask::ClearPlotAdjustments), No(Mask::Replace), No(Mask::Delete)})},

    // Its place, in the world and on plots
    {HasOwnPlace, Combine({Mask::Transform, Mask::Rotate, Mask::Mirror})},
    {[](const Subject& s) { return s.object.IsMovableOnPlots() && s.request.isPlot; },
     Combine({Mask::EnablePlotAdjustments})},
    {[](const Subject& s) { return !s.object.IsMovableOnPlots() && s.request.plotSpace != PlotSpace::World; },
     Combine({No(Mask::Transform), No(Mask::Rotate), No(Mask::Mirror), No(Mask::ClearPlotAdjustments)})},
    {HasOffsetInPlot, Combine({Mask::ClearPlotAdjustments})},
    {[](const Subject& s) { return s.IsDrawing(); }, Combine({Mask::ScaleDrawingUnit})},
    {[](const Subject& s) { return !s.IsDrawing() || IsLocked(s.object); },
     Combine({No(Mask::ScaleDrawingUnit)})},
    {[](const Subject& s) { return !s.object.GetDrawingBlockName().IsNullOrEmpty(); },
     Combine({Mask::SelectAllByDrawingBlockName})},

    {[](const Subject& s) { return s.kind == Kind::Camera; },
     Combine({No(Mask::Group), No(Mask::BreakOutOfGroup), No(Mask::BreakGroup), Mask::Unpatch,
              No(Mask::Duplicate), No(Mask::Replace), No(Mask::Delete)})},
    {[](const Subject& s) {
         return s.kind == Kind::Smoke && static_cast<const Base::Smoke&>(s.object).autoSize.Get();
     },
     Combine(
         {No(Mask::Place), No(Mask::Transform), No(Mask::Rotate), No(Mask::Mirror), No(Mask::Duplicate)})},

    // What plans say
    {[](const Subject& s) {
         return IsOneOf(s.kind, {Kind::Measure, Kind::Symbol});
     },
     Combine({Mask::SelectOnlyCentreAnnotations})},
    {[](const Subject& s) {
         return s.kind == Kind::Measure &&
                !static_cast<const Measure&>(s.object).cableType.Get().IsNullOrEmpty();
     },
     Combine({Mask::SelectAllByCableType})},
    {[](const Subject& s) { return s.kind == Kind::ReportItem; },
     Combine({Mask::Patch, Mask::NumberCircuits})},
    {[](const Subject& s) {
         return s.kind == Kind::ReportItem &&
                static_cast<const Base::ReportItem&>(s.object).patch.universe.Get();
     },
     Combine({Mask::Unpatch})},

    // Fixtures
    {[](const Subject& s) { return s.fixture != nullptr; },
     Combine({Mask::SelectAllByFixtureType, Mask::ChangeFixture, Mask::ControlFixture, Mask::NumberChannels,
              Mask::NumberCircuits})},
    {[](const Subject& s) { return s.fixture && IsLocked(s.object); }, Combine({No(Mask::ChangeFixture)})},
    {[](const Subject& s) {
         return s.fixture && s.IsReferredTo(Base::FixtureGroup::FixtureEntry::FixtureId);
     },
     Combine({Mask::SelectAllByFixtureGroup})},
    {[](const Subject& s) { return s.fixture && s.fixture->controllers.GetCount() > 0; },
     Combine({Mask::Patch})},
    {[](const Subject& s) { return s.fixture && HasAny(s.fixture->controllers, IsPatched); },
     Combine({Mask::Unpatch})},
    {[](const Subject& s) {
         // A motion fixture that something refers to as its own can be neither replaced nor
         // deleted.
         return s.IsFixtureKind(Fixture::FixtureKind::Motion) && s.IsReferredTo(Object::MotionFixtureId);
     },
     Combine({Mask::SelectAllMotionControlled, No(Mask::Replace), No(Mask::Delete)})},
    {[](const Subject& s) { return s.IsFixtureKind(Fixture::FixtureKind::LightingShape); },
     Combine({Mask::SelectOnlyCentreAnnotations, Mask::SelectOnlyTailAnnotations})},
    {[](const Subject& s) {
         // The general rule for locked layers leaves out the commands for dropped objects, so
         // shapes, lamps and scenery each have their own veto for them.
         return s.IsFixtureKind(Fixture::FixtureKind::LightingShape) && IsLocked(s.object);
     },
     Combine({No(Mask::ReplaceByDropped)})},

    // Lamps
    {[](const Subject& s) { return s.lamp != nullptr; },
     Combine({Mask::SelectOnlyFrontAnnotations, Mask::SelectOnlyCentreAnnotations,
              Mask::SelectOnlyTailAnnotations})},
    {[](const Subject& s) { return s.lamp && IsLocked(s.object); },
     Combine({No(Mask::MountDropped), No(Mask::ReplaceByDropped)})},
    {[](const Subject& s) { return s.lamp && s.lamp->definition.hasFilterSlot; }, Combine({Mask::AddFilter})},
    {[](const Subject& s) { return s.lamp && s.lamp->definition.hasGoboSlot; }, Combine({Mask::AddGobo})},
    {[](const Subject& s) {
         return HasFrame(s.lamp, [](const auto& frame) { return frame.filter.Get() != nullptr; });
     },
     Combine({Mask::RemoveFilters})},
    {[](const Subject& s) {
         return HasFrame(s.lamp, [](const auto& frame) { return frame.gobo.Get() != nullptr; });
     },
     Combine({Mask::RemoveGobos})},
    {[](const Subject& s) { return s.lamp && FocusOperation::IsMoving(*s.lamp); },
     Combine({Mask::FocusMoving})},
    {[](const Subject& s) {
         // IsLampType is false without a lamp, so the pointer may be followed after it. A mounted
         // lamp isn't focused by itself.
         return s.IsLampType(LampType::Conventional) && !FocusOperation::IsMoving(*s.lamp) &&
                !s.lamp->host.Get();
     },
     Combine({Mask::FocusFixed})},
    {[](const Subject& s) { return IsFocusLocked(s.lamp); }, Combine({No(Mask::FocusFixed)})},

    // Scenery
    {[](const Subject& s) { return s.item || s.wizard || s.kind == Kind::Truss; },
     Combine({Mask::SelectOnlyCentreAnnotations})},
    {[](const Subject& s) {
         // A wizard takes a material only if at least one of its parts has a model.
         return s.item || s.kind == Kind::Truss || (s.wizard && HasAny(s.wizard->GetParts(), IsShown));
     },
     Combine({Mask::AssignMaterial})},
    {[](const Subject& s) { return s.item || s.kind == Kind::Truss; }, Combine({Mask::ReplaceScenery})},
    {[](const Subject& s) { return (s.item || s.kind == Kind::Truss) && IsLocked(s.object); },
     Combine({No(Mask::ReplaceScenery)})},
    {[](const Subject& s) { return s.kind == Kind::Truss; },
     Combine({Mask::SelectAllConnectedTruss, Mask::SelectAllFixturesOnTruss})},
    {[](const Subject& s) { return s.item != nullptr; }, Combine({Mask::ReplaceWhole})},
    {[](const Subject& s) { return s.item && IsLocked(s.object); },
     Combine({No(Mask::ReplaceByDropped), No(Mask::ReplaceWhole)})},
    {[](const Subject& s) { return s.GetMesh() != nullptr; }, Combine({Mask::SelectAllByModel})},
    {[](const Subject& s) { return s.GetMesh() && !s.GetMesh()->positions.IsEmpty(); },
     Combine({Mask::HideDistractingEdges})},
    {[](const Subject& s) { return s.GetMesh() && !s.GetMesh()->lines.IsEmpty(); },
     Combine({Mask::ConvertLinesToPipes})},
    {[](const Subject& s) {
         return (s.item && HasPicture(s.item->material)) ||
                (s.wizard && HasAny(s.wizard->GetParts(), [](const WizardPart& part) {
                     // The picture counts only on a part that has a model.
                     return IsShown(part) && HasPicture(part.material);
                 }));
     },
     Combine({Mask::MapMaterial})},
    {[](const Subject& s) { return s.IsSceneryType(SceneryType::Panel); },
     Combine({Mask::SelectAllByFixtureType, Mask::NumberCircuits})},
    {[](const Subject& s) { return s.IsSceneryType(SceneryType::Polygon); }, Combine({Mask::Edit})},

    // What is dropped on them
    {[](const Subject& s) { return FindMount(s) && !FindMount(s)->Get(); }, Combine({Mask::MountDropped})},
    {IsReplacedByDropped, Combine({Mask::ReplaceByDropped})},
    {HasDroppedItem, Combine({Mask::ReplaceDropped})},
};

// Handles and labels only count for their places.

const Mask::Flags HandleFlags = Combine(
    {Mask::Transform, No(Mask::Transform), Mask::Rotate, No(Mask::Rotate), Mask::Mirror, No(Mask::Mirror)});
// Takes up HandleFlags, so it must be defined after it: within a file these constants are
// initialised from top to bottom.
const Mask::Flags LabelFlags =
    HandleFlags | Combine({Mask::EnablePlotAdjustments, No(Mask::EnablePlotAdjustments),
                           Mask::ClearPlotAdjustments, No(Mask::ClearPlotAdjustments)});

class Walk : public Base::Visitor {
public:
    Walk(Mask& mask, Base::Project& project, const Mask::Request& request)
        : Visitor(request.filterMode), mask_(mask), project_(project), request_(request) {}

protected:
    /// Groups count by their members, too.
    bool Filter(const Object& object) const override {
        // Groups get through whatever the filter mode, so VisitGroup has to ask itself whether the
        // group is chosen.
        return object.GetKind() == Kind::Group || Visitor::Filter(object);
    }

    void Visit(Object& object) override {
        if (object.GetKind() == Kind::Group) {
            VisitGroup(static_cast<Group&>(object));
            return;
        }
        const Subject subject(object, request_, GetDepth() == 0);
        Mask::Flags flags;
        // There is no early exit, since several rules may apply to one object and their flags add
        // up.
        for (const Rule& rule : Rules) {
            if (rule.applies(subject))
                flags |= rule.flags;
        }
        // The general rules also give labels and handles flags such as Duplicate or Replace, and
        // the mask cuts these off. Returning here keeps them out of the count of units, the
        // locations and the orientation.
        if (subject.IsLabel()) {
            mask_.flags |= flags & (subject.kind == Kind::Annotation ? LabelFlags : HandleFlags);
            if (subject.kind == Kind::MeasureHandle)
                AddMeasureHandle(static_cast<const Measure&>(*object.GetOwner()));
            return;
        }
        mask_.flags |= flags;
        mask_.unitCount += subject.isAtTop;
        if (object.IsFoundByLocation())
            AddLocation(object);
        if (!object.IsOfSpecialKind() && subject.kind != Kind::Symbol)
            AddOrientation(object);
    }

private:
    /// A distance or a cable gets further handles, and keeps two, or goes with all of them.
    void AddMeasureHandle(const Measure& measure) {
        // Measures of other types get neither Split nor Delete from their handles.
        if (!IsOneOf(measure.measureType, {Measure::MeasureType::Distance, Measure::MeasureType::Cable}))
            return;
        mask_.flags |= Combine({Mask::Split, Mask::Delete});
        // Runs again for each chosen handle of the measure with the same result, which does no
        // harm as flags are only added.
        uint32_t chosenCount = 0;
        for (const Base::MeasureHandle* const handle : measure.handles)
            chosenCount += handle->Matches(request_.filterMode);
        // Splitting needs exactly one chosen handle.
        if (chosenCount > 1)
            mask_.flags.set(No(Mask::Split));
        // Forbids deleting when a single handle would be left. Of 3 handles, 1 may go, as 2
        // remain; 2 may not, as 1 would remain; all 3 may, as the measure goes with them.
        if (chosenCount + 1 == measure.handles.GetCount())
            mask_.flags.set(No(Mask::Delete));
    }

    // Takes a group that is chosen itself or by its members. In a group of 4 directly in the
    // project with 2 members chosen, these can be broken out or deleted, but the group can't be
    // broken, and Duplicate and Mirror are forbidden. If that group lies within another one,
    // breaking out and deleting are forbidden, too.
    void VisitGroup(const Group& group) {
        uint32_t chosenCount = 0;
        for (const Object* const member : group.members)
            chosenCount += member->Matches(request_.filterMode);
        const bool isChosen = group.Matches(request_.filterMode);
        // Also true for an empty group, where 0 equals 0.
        const bool hasAll = chosenCount == group.members.GetCount();
        const bool isOnlyMember = group.members.GetCount() == 1;
        const bool isInProject = group.GetOwner() == &project_;
        if (isChosen)
            AddChosenGroup(group, isInProject && hasAll);
        // Independent of whether the group itself is chosen.
        if (chosenCount > 0 && !hasAll) {
            mask_.flags.set(Mask::BreakOutOfGroup);
            if (!isInProject)
                mask_.flags.set(No(Mask::BreakOutOfGroup));
        }
        if (!isChosen && chosenCount == 0)
            return;
        mask_.flags.set(Mask::BreakGroup);
        // All members are chosen but not their group: it can still be broken, and only mirroring
        // is ruled out. A sole member goes on to the stricter vetoes below.
        if (!isChosen && hasAll && !isOnlyMember) {
            mask_.flags.set(No(Mask::Mirror));
            return;
        }
        if (isChosen && hasAll)
            return;
        // What gets here is a part of the members, or the sole member without its group. The veto
        // on BreakGroup stands beside the permission set above.
        mask_.flags |= Combine({No(Mask::BreakGroup), No(Mask::Duplicate), No(Mask::Mirror)});
        // Deleting a sole member would leave its group empty.
        if (!isInProject || isOnlyMember)
            mask_.flags.set(No(Mask::Delete));
    }

    void AddChosenGroup(const Group& group, bool isUnit) {
        // A group counts as one unit, and only at the top; its members lie deeper and aren't
        // counted.
        mask_.unitCount += GetDepth() == 0;
        // A group within a selected group is not asked, since the outer one was.
        if (GetSelectedGroupDepth() == 0)
            AddLocation(group);
        if (!group.GetDrawingBlockName().IsNullOrEmpty())
            mask_.flags.set(Mask::SelectAllByDrawingBlockName);
        if (isUnit)
            mask_.flags.set(Mask::CountUnit);
        AddOrientation(group);
        // The rules for locked layers aren't asked for groups, so the vetoes on replacing are
        // added here, beside the permissions that follow.
        if (IsLocked(group))
            mask_.flags |=
                Combine({No(Mask::ReplaceScenery), No(Mask::ReplaceByDropped), No(Mask::ReplaceWhole)});
        mask_.flags |= Combine({Mask::ReplaceScenery, Mask::ReplaceByDropped, Mask::ReplaceWhole});
    }

    /// The first object that is known to hang somewhere is enough.
    void AddLocation(const Object& object) {
        // Once the flag is set, neither the trusses nor further objects need to be looked at.
        if (mask_.flags.test(Mask::SelectAllByLocation))
            return;
        // The index is made only for an object without a location text. The test below looks at
        // the text first, so it follows the optional only when this line, now or earlier, has
        // filled it.
        if (!trusses_ && object.GetLocation().IsNullOrEmpty())
            trusses_.emplace(project_);
        if (!object.GetLocation().IsNullOrEmpty() || trusses_->FindTrussFor(object))
            mask_.flags.set(Mask::SelectAllByLocation);
    }

    void AddOrientation(const Object& object) {
        // What lies within a selected group turns with it, so only the outermost one counts. After
        // the first difference the answer is settled.
        if (GetSelectedGroupDepth() > 0 || mask_.hasOtherOrientation)
            return;
        const Matrix4f orientation = object.GetTransformation().WithoutTranslation();
        // The first object sets the measure for the rest and, being compared with itself, makes no
        // difference yet. Positions are left out, so objects that are merely moved count as
        // equally oriented.
        if (!mask_.orientation)
            mask_.orientation = orientation;
        mask_.hasOtherOrientation = orientation != *mask_.orientation;
    }

    Mask& mask_;
    Base::Project& project_;
    const Mask::Request& request_;
    std::optional<TrussIndex> trusses_; ///< Made when the first object needs it.
};

} // namespace

// The walk writes into this object while it is being constructed, which works because the members
// are initialised before the body runs.
SelectionOperationMask::SelectionOperationMask(Base::Project& project, const Request& request) {
    Walk(*this, project, request).VisitProject(project);
    // Grouping takes at least two units, which is known only after the walk. A veto by a locked
    // object or a camera stays set beside this flag.
    if (unitCount >= 2)
        flags.set(Group);
}

} // namespace Model::Operations
