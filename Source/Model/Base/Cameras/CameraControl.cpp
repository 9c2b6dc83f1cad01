/*
 * Lets the levels of a universe drive a camera in two stages. ApplyLevels turns levels into
 * targets for mechanical axes, and Update later reads where the axes have got to and writes that
 * into the camera within a write transaction, without undo. The legacy modes give place, turn and
 * lens directly, while the others recall a stored position and let a single progress axis run
 * along the way to it. Remembered levels, targets and axes keep unchanged input from doing work
 * again, so what was edited by hand stays until the console changes something. The channel order
 * in GetChannels and the indices in ApplyLevels describe the same layout and must change together.
 */
#include "Model/Base/Cameras/CameraControl.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Cameras/CameraPositionCatalog.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/MechanicalHandlerLock.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector3f;
using Channel = UniversePatchable::Channel;
using Mode = Camera::PatchMode;

namespace {

/// The last two channels choose a filter set and a scene.
bool IsExtended(Mode mode) {
    return mode == Mode::Legacy8BitExtended || mode == Mode::Legacy16BitExtended || mode == Mode::Extended;
}

// For channels without a fine partner: 255 gives 1, and 51 gives 0.2.
float GetByte(const DmxUniverse::Levels& levels, size_t channel) {
    return static_cast<float>(levels[channel]) / 255;
}

/// By the number that a console knows it by. Null when there is none.
template <typename T>
T* Find(const DocumentNodeList<T>& items, DocumentProperty<uint32_t> T::*number, uint32_t wanted) {
    // The member pointer lets one search serve catalogs, positions, filter sets and scenes, which
    // keep their numbers in different properties.
    return items.FindIf([&](const T& item) { return (item.*number).Get() == wanted; });
}

} // namespace

CameraControl::CameraControl(Camera& camera) : camera_(camera) {
    // A fraction made from levels is not negative, so the first target of an axis differs from
    // this and is sent, even when it is 0.
    targets_.fill(-1);
    RealTime::MechanicalDefinition definition;
    definition.extraChannelCount = AxisCount;
    SetDefinition(definition);
}

// Channels

Uuid CameraControl::GetModeIdentifier() const {
    // In the order of PatchMode, whose value is the index. A new mode needs its entry at the same
    // place; a value beyond the end gets a default Uuid.
    constexpr Uuid Identities[] = {
        Uuid("d4f2d889-9487-4e06-8415-0762c13a5152"), Uuid("6b0f4ee9-3293-4059-92ad-2ca6931be7b4"),
        Uuid("64cb64bf-cbc5-409a-80d3-6ee69fa2d724"), Uuid("f5e1f873-607f-4222-bf4c-b29af4e4f2be"),
        Uuid("d115030b-c06c-4617-8a0c-9d55a26f70c3"), Uuid("41d1c0ed-39a6-4782-a833-a35ad48ea948")};
    const auto mode = static_cast<uint32_t>(camera_.patchMode.Get());
    return mode < std::size(Identities) ? Identities[mode] : Uuid();
}

// Channel indices count from 0 and follow from the order of the calls below. A mode that the
// switch doesn't know has no channels.
std::vector<Channel> CameraControl::GetChannels() const {
    constexpr uint32_t Level = 1, Correction = 10, Lens = 11, Angle = 14,
                       Speed = 15; // As consoles know them.
    std::vector<Channel> channels;
    const auto addSingle = [&channels](const String& name, uint32_t feature = 0) {
        channels.push_back({.name = name, .feature = feature});
    };
    const auto addPair = [&channels](const String& name, uint32_t feature = 0) {
        // Both halves point at each other by index. For Y, with the two channels of X already
        // there, first is 2: the coarse channel names 3 as its partner and the fine one names 2.
        const auto first = static_cast<int32_t>(channels.size());
        channels.push_back({name, Channel::Resolution::Coarse, first + 1, feature});
        channels.push_back({name + U" Fine", Channel::Resolution::Fine, first, feature});
    };
    const auto addPlace = [&] {
        for (const String& name : {String(U"X"), String(U"Y"), String(U"Z")})
            addPair(name);
        for (const String& name : {String(U"Pan"), String(U"Tilt"), String(U"Pitch")})
            addPair(name, Angle);
    };
    const Mode mode = camera_.patchMode.Get();
    switch (mode) {
    case Mode::Legacy8BitStandard:
    case Mode::Legacy8BitExtended:
        addPlace();
        // The unnamed channels hold their places in the layout: ambient stays at 13, exposure at
        // 14, and the extended channels begin at 16.
        addSingle(U"-");
        addSingle(U"Ambient", Level);
        addSingle(U"Exposure", Correction);
        addSingle(U"-");
        break;
    case Mode::Legacy16BitStandard:
    case Mode::Legacy16BitExtended:
        addPlace();
        addPair(U"FoV", Lens);
        addPair(U"Ambient", Level);
        addPair(U"Exposure", Correction);
        break;
    case Mode::Standard:
    case Mode::Extended:
        addSingle(U"Catalog");
        addSingle(U"Camera Position");
        addPair(U"Time", Speed);
        addPair(U"Dampening");
        addPair(U"Curvature");
        addPair(U"Ambient", Level);
        addPair(U"Exposure", Correction);
        break;
    }
    if (IsExtended(mode)) {
        addSingle(U"Filter");
        addSingle(U"Scene");
    }
    return channels;
}

// What a console says

void CameraControl::ApplyLevels(const DmxUniverse::Levels& levels) {
    const auto fraction = [&levels](size_t channel) { return DmxUniverse::GetFraction(levels, channel); };
    const Mode mode = camera_.patchMode.Get();
    switch (mode) {
    case Mode::Legacy8BitStandard:
    case Mode::Legacy8BitExtended:
        // This layout has no lens channel, so the field of view gets a constant 0, which
        // FollowAxes ignores in the 8-bit modes.
        SetTargets(X, {fraction(0), fraction(2), fraction(4), fraction(6), fraction(8), fraction(10), 0,
                       GetByte(levels, 13), GetByte(levels, 14)});
        break;
    case Mode::Legacy16BitStandard:
    case Mode::Legacy16BitExtended:
        SetTargets(X, {fraction(0), fraction(2), fraction(4), fraction(6), fraction(8), fraction(10),
                       fraction(12), fraction(14), fraction(16)});
        break;
    case Mode::Standard:
    case Mode::Extended:
        RecallPosition(levels);
        SetTargets(Ambient, {fraction(8), fraction(10)});
        break;
    }
    // The newest extended mode sends slot numbers as they are, and 0 chooses nothing. The legacy
    // ones spend four levels on a slot: 0 to 3 mean slot 1, 4 to 7 slot 2, and 255 slot 64, so
    // there is no level for none.
    if (mode == Mode::Extended)
        ChooseFilterSetAndScene(levels[12], levels[13]);
    else if (mode == Mode::Legacy8BitExtended)
        ChooseFilterSetAndScene(levels[16] / 4 + 1, levels[17] / 4 + 1);
    else if (mode == Mode::Legacy16BitExtended)
        ChooseFilterSetAndScene(levels[18] / 4 + 1, levels[19] / 4 + 1);
}

void CameraControl::SetTargets(Axis first, std::initializer_list<float> targets) {
    if (first == X && move_) { // The last move in the other modes had a speed of its own.
        move_.reset();
        StartMove(Progress, 0, 0);
    }
    uint32_t axis = first;
    for (const float target : targets) {
        float& previous = targets_[axis++];
        // Levels that repeat the last target stop here, so a console that keeps sending the same
        // values causes no new requests.
        if (target == previous)
            continue;
        previous = target;
        // The index has already been advanced, so this is one more than that of the axis: requests
        // count the extra channels from 1.
        const auto number = static_cast<uint16_t>(axis);
        ApplyControlNow({.type = RealTime::ControlRequest::ExtraChannel, .first = number, .last = number},
                        target);
        isMovePending_ = true;
    }
}

void CameraControl::RecallPosition(const DmxUniverse::Levels& levels) {
    // A recall needs a number that has changed and isn't 0. Zeros are remembered too, so position
    // 3, then 0, then 3 recalls it twice, while a new time or dampening alone waits for the next
    // recall.
    const bool isRecalled = (levels[0] != catalog_ && levels[0]) || (levels[1] != position_ && levels[1]);
    catalog_ = levels[0];
    position_ = levels[1];
    if (!isRecalled)
        return;
    // Held to the end, because the catalog and the position are pointers into the document.
    const DocumentReadLock lock(camera_.GetDocument());
    const CameraPositionCatalog* const catalog =
        Find(camera_.GetProject()->cameraPositionCatalogs, &CameraPositionCatalog::number, catalog_);
    const CameraPosition* const position =
        catalog ? Find(catalog->positions, &CameraPosition::number, position_) : nullptr;
    // An unknown number leaves a move that is under way as it is.
    if (!position)
        return;

    // A copy is repaired, so the stored position stays as it was.
    Matrix4f place = position->transformation.Get();
    Object::RepairTransformation(place);
    const float fieldOfView = camera_.verticalFieldOfView.Get();
    const float newFieldOfView = position->verticalFieldOfView.Get();
    // The move starts from where the camera is now, so a recall in the middle of another move goes
    // on from there without a jump. A stored field of view of 0 keeps the present one.
    move_ = {.start = {camera_.GetTransformation(), camera_.focalDistance},
             .end = {place, Camera::GetValidFocalDistance(position->focalDistance.Get())},
             .startFieldOfView = fieldOfView,
             .endFieldOfView =
                 newFieldOfView == 0 ? fieldOfView : Camera::GetValidFieldOfView(newFieldOfView),
             .curvature = DmxUniverse::GetFraction(levels, 6)};
    isMovePending_ = true;
    targets_[Progress] = -1; // Its level counts again when the mode changes.

    // Of the time, the dampened part is spent with speeding up and braking.
    const float seconds = DmxUniverse::GetPair(levels, 2) * 0.01f;
    // Half of the dampened part goes to each end. With 4 s and full dampening, the ramp takes 2 s,
    // the speed is 1 / (4 - 2) = 0.5 and the acceleration 0.25: speeding up covers 0.5 of the way
    // and braking the other 0.5. The conditions below avoid dividing by a time of 0.
    const float rampTime = seconds * DmxUniverse::GetFraction(levels, 4) / 2;
    const float speed = seconds > 0 ? 1 / (seconds - rampTime) : 0;
    StartMove(Progress, speed, rampTime > 0 ? speed / rampTime : 0);
}

void CameraControl::ChooseFilterSetAndScene(uint32_t filterSlot, uint32_t sceneSlot) {
    // The exchange stands before the test for 0, so that a slot of 0 is remembered as well and the
    // same slot can be chosen again after it.
    const bool choosesFilterSet = std::exchange(filterSlot_, filterSlot) != filterSlot && filterSlot;
    const bool choosesScene = std::exchange(sceneSlot_, sceneSlot) != sceneSlot && sceneSlot;
    if (!choosesFilterSet && !choosesScene)
        return;
    Project& project = *camera_.GetProject();
    // Begun after the check above, so levels that choose nothing new don't open a transaction.
    const DocumentWriteTransactionLock transaction(&project);
    if (FilterSet* const set =
            choosesFilterSet ? Find(project.filterSets, &FilterSet::dmxControlSlot, filterSlot) : nullptr)
        camera_.ChooseFilterSet(*set, false);
    Scene* const scene = choosesScene ? Find(project.scenes, &Scene::dmxControlSlot, sceneSlot) : nullptr;
    if (scene && scene != project.currentScene.Get())
        project.currentScene.Set(scene, false);
}

// What the mechanics do

void CameraControl::Update() {
    // The axes are copied within a scope of their own, so the mechanics are unlocked again before
    // the document is asked for a transaction.
    Axes axes;
    {
        const RealTime::MechanicalHandlerLock lock(*this);
        // Qualified, because GetChannels of this class, which lists the console's channels, hides
        // that of the mechanics.
        const auto& channels = RealTime::MechanicalHandler::GetChannels().extraChannels;
        std::ranges::transform(channels, axes.begin(),
                               [](const RealTime::MechanicalChannel& channel) { return channel.current; });
    }
    // A pending move gets through even when the axes stand where they stood, since a recall can
    // change the way while the progress is the same.
    if (followed_ == axes && !isMovePending_)
        return;
    Document& document = *camera_.GetDocument();
    if (document.HasReadLock() || !document.BeginWriteTransaction(Document::BeginMode::NewGroup, 0, true))
        return RequestUpdate(); // Somebody reads. The next frame tries again.
    FollowAxes(axes);
    document.EndWriteTransaction();
    // Set after FollowAxes, which compares with the old values, and not at all when the
    // transaction failed, so the next try still sees the change.
    followed_ = axes;
    isMovePending_ = false;
}

void CameraControl::FollowAxes(const Axes& axes) {
    const auto hasChanged = [&](Axis first, Axis last) {
        // Both ends are included. Before the first successful update nothing has been followed,
        // and every axis counts as changed.
        return !followed_ || !std::equal(&axes[first], &axes[last] + 1, &(*followed_)[first]);
    };
    const Mode mode = camera_.patchMode.Get();
    // Relies on the order of PatchMode, where the modes that recall positions come last.
    if (mode >= Mode::Standard) {
        if (move_ && (isMovePending_ || hasChanged(Progress, Progress)))
            FollowMove(axes[Progress]);
    } else if (hasChanged(X, Pitch)) {
        // The middle of an axis is the origin: with a range of 100, 0 gives -50 m, 0.5 gives 0 and
        // 1 gives 50 m. Turns work likewise, with 360 reaching from -180 to 180 degrees.
        const auto place = [&](Axis axis) { return (axes[axis] - 0.5f) * camera_.patchRange.Get(); };
        const auto turn = [&](const Vector3f& about, Axis axis) {
            return Matrix4f::CreateRotation(about, (axes[axis] - 0.5f) * camera_.patchRotationRange.Get() *
                                                       StoredDegree);
        };
        // The leftmost factor acts first: a roll about the line of sight, which is what Pitch does
        // here, then tilt, then pan. The translation comes last, so the camera turns about itself
        // and not about the origin of the venue.
        camera_.SetTransformation(turn({0, 0, 1}, Pitch) * turn({-1, 0, 0}, Tilt) * turn({0, 1, 0}, Pan) *
                                      Matrix4f::CreateTranslation(place(X), place(Y), place(Z)),
                                  false);
    }
    const bool hasLens = mode == Mode::Legacy16BitStandard || mode == Mode::Legacy16BitExtended;
    // Without the check for the mode, the constant 0 of the 8-bit modes would set the smallest
    // field of view.
    if (hasLens && hasChanged(FieldOfView, FieldOfView)) {
        const float minimum = camera_.patchFieldOfViewMinimum.Get();
        const float range = camera_.patchFieldOfViewMaximum.Get() - minimum;
        // From 5 to 90 degrees, an axis at 0.5 gives 5 + 85 * 0.5 = 47.5.
        camera_.verticalFieldOfView.Set(Camera::GetValidFieldOfView(minimum + range * axes[FieldOfView]),
                                        false);
    }
    if (hasChanged(Ambient, Ambient))
        camera_.ambientLighting.Set(axes[Ambient], false);
    // From -3 to 3 EV, with no correction at 0.5.
    if (hasChanged(Exposure, Exposure))
        camera_.exposure.Set(axes[Exposure] * 6 - 3, false);
}

// Computed afresh from the fixed ends of the move, so errors don't add up from frame to frame and
// skipped frames don't matter.
void CameraControl::FollowMove(float progress) {
    const auto mix = [progress](const auto& start, const auto& end) {
        return start * (1 - progress) + end * progress;
    };
    const auto& [start, end, startFieldOfView, endFieldOfView, curvature] = *move_;
    const Vector3f focusPoint = mix(start.GetFocusPoint(), end.GetFocusPoint());
    // From the focus point to an eye that travels in a straight line. It gives the direction; its
    // length is corrected below.
    const Vector3f way = mix(start.GetEye(), end.GetEye()) - focusPoint;
    const auto getDistance = [](const CameraPose& pose) {
        return (pose.GetEye() - pose.GetFocusPoint()).GetLength();
    };
    // Curvature blends between the straight path and an arc. For a quarter turn at 20 m around one
    // focus point, the eye is about 14.1 m away halfway along with curvature 0, 20 m with 1, and
    // about 17.1 m with 0.5. At both ends the two distances agree, so curvature doesn't alter
    // where the move starts or arrives.
    const float distance =
        way.GetLength() * (1 - curvature) + mix(getDistance(start), getDistance(end)) * curvature;
    camera_.LookAt(focusPoint + way.GetNormalized() * distance, focusPoint);
    camera_.verticalFieldOfView.Set(mix(startFieldOfView, endFieldOfView), false);
}

} // namespace Model::Base
