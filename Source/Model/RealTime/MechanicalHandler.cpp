/*
 * Turns requests into the momentary state of a fixture's or camera's mechanics. Requests change
 * channels under the handler's lock, `Advance` steps those channels once per tick, and `Update`
 * then tells the owner, which can fetch the result through `ComputeCellOutputs`. The free
 * functions below turn raw channel values into blade shapes and head positions. A deferred `Start`
 * runs before the first access that needs it, outside this handler's own locking. A resting flag
 * lets ticks skip channels that have settled, so whatever changes a channel or the definition
 * clears it.
 */
#include "Model/RealTime/MechanicalHandler.h"

#include "Core/Clock.h"
#include "Core/FailAssertion.h"
#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/ApplyRequest.h"
#include "Model/RealTime/MechanicalHandlerLock.h"
#include "Model/RealTime/RealTimeManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Model::RealTime {

using Core::Types::Composite::Degree;
using Core::Types::Composite::Vector3f;

namespace {

/// For handlers without a manager.
MechanicalColorimetries& GetOwnColorimetries() {
    // One instance for all handlers without a manager, so that they too can share colorimetries.
    static MechanicalColorimetries colorimetries;
    return colorimetries;
}

using Ends = MechanicalState::Blade::Ends;

// Each end channel adds to the insertion on its own side. The limit applies to that sum, before
// the turn is added: with a limit of 1, insertion 0.8 and endA 0.5, side a stops at 1 plus its
// part of the turn.
Ends GetEnds(const MechanicalChannels::Blade& blade, float greatestInsertion, float greatestAngle) {
    const auto& [insertion, angle, endB, endA] = blade;
    const auto limit = [greatestInsertion](float end) {
        return greatestInsertion > 0 ? std::min(end, greatestInsertion) : end;
    };
    const MechanicalState::Blade turn{0, std::clamp(angle.current, -greatestAngle, greatestAngle)};
    return {limit(insertion.current + endA.current) + turn.GetEnds().a,
            limit(insertion.current + endB.current) + turn.GetEnds().b};
}

/// Opposite blades lie in one plane, so one has to stop at the other.
void Yield(Ends& blade, const Ends& opposite, float gap) {
    // Both blades count their ends clockwise, so end a of one faces end b of the other. Insertions
    // that meet add up to 2: if the opposite b is at 1.2 and the gap is 0.1, a gets no further
    // than 0.7.
    blade.a = std::min(blade.a, 2 - opposite.b - gap);
    blade.b = std::min(blade.b, 2 - opposite.a - gap);
}

// Yielding can pull one end far back and leave the blade steeper than its greatest angle. The end
// that lags is then brought forward: at 45 degrees the ends may differ by 2, so 1 and -2 become 1
// and -1.
MechanicalState::Blade GetBlade(Ends ends, float greatestAngle) {
    const float greatestDifference = 2 * std::tan(greatestAngle * Degree);
    ends.a = std::max(ends.a, ends.b - greatestDifference);
    ends.b = std::max(ends.b, ends.a - greatestDifference);
    return MechanicalState::Blade::FromEnds(ends);
}

std::array<MechanicalState::Blade, 4> ComputeBlades(const std::array<MechanicalChannels::Blade, 4>& channels,
                                                    const MechanicalDefinition::Framing& framing) {
    using Framing = MechanicalDefinition::Framing;
    std::array<MechanicalState::Blade, 4> blades;
    // Here the first two channels are insertion and angle as they stand; limits, end channels and
    // yielding don't apply.
    if (framing.isDirect) {
        for (size_t i = 0; i < blades.size(); ++i)
            blades[i] = {channels[i][0].current, channels[i][1].current};
        return blades;
    }
    // The lower bound keeps the range of the angle clamp in `GetEnds` valid, and the upper one
    // keeps the tangent in `GetBlade` finite.
    const float greatestAngle = std::clamp(framing.greatestAngle, 0.0f, 89.0f);
    std::array<Ends, 4> ends;
    for (size_t i = 0; i < ends.size(); ++i)
        ends[i] = GetEnds(channels[i], framing.greatestInsertion, greatestAngle);
    // Needs the ends of all four blades. In each pair at most one blade yields, and it stops at
    // the unshortened opposite one; a layout of 0 lets none yield.
    const uint32_t layout = framing.layout;
    if (layout == Framing::Yield23 || layout == Framing::Yield21)
        Yield(ends[2], ends[0], framing.smallestGap);
    if (layout == Framing::Yield03 || layout == Framing::Yield01)
        Yield(ends[0], ends[2], framing.smallestGap);
    if (layout == Framing::Yield23 || layout == Framing::Yield03)
        Yield(ends[3], ends[1], framing.smallestGap);
    if (layout == Framing::Yield21 || layout == Framing::Yield01)
        Yield(ends[1], ends[3], framing.smallestGap);
    for (size_t i = 0; i < blades.size(); ++i)
        blades[i] = GetBlade(ends[i], greatestAngle);
    return blades;
}

MechanicalState::Head PlaceHead(const MechanicalChannels::Head& head) {
    const auto place = [&](size_t axis) {
        // The two halves add up: 0.5 and 0.5 give 0, a sum of 1.5 gives 1, and sums below 0.5 stay
        // at -1.
        return std::max(2 * (head[0][axis].current + head[1][axis].current) - 2, -1.0f);
    };
    const auto isSpinning = [](const MechanicalChannels::HeadHalf& half) {
        return half[0].mode == ControlRequest::Spin;
    };
    return {place(0), place(1), place(2), isSpinning(head[0]) || isSpinning(head[1])};
}

} // namespace

MechanicalHandler::MechanicalHandler(bool canRegister)
    : manager_(Base::GetServices().realTimeManager), canRegister_(canRegister) {}

MechanicalHandler::~MechanicalHandler() {
    // The derived part is already gone here. For an owner that has unregistered before, this does
    // nothing.
    UnregisterFromManager();
}

void MechanicalHandler::RegisterWithManager() {
    if (!manager_ || !canRegister_ || isRegistered_)
        return;
    isRegistered_ = true;
    manager_->AddMechanicalHandler(this);
}

void MechanicalHandler::UnregisterFromManager() {
    if (!isRegistered_)
        return;
    isRegistered_ = false;
    manager_->RemoveMechanicalHandler(this);
}

void MechanicalHandler::StartIfDue() const {
    // The plain load keeps the usual case cheap. The exchange lets one thread alone call `Start`,
    // and clears the flag first, so that functions which `Start` calls don't start again.
    if (isStartDue_.load(std::memory_order_relaxed) && isStartDue_.exchange(false))
        const_cast<MechanicalHandler*>(this)->Start();
}

const MechanicalDefinition& MechanicalHandler::GetDefinition() const {
    // No lock is held on return, and `SetDefinition` later overwrites what the reference refers
    // to.
    StartIfDue();
    return definition_;
}

const std::vector<MechanicalColorimetries::Handle>& MechanicalHandler::GetColorimetries() const {
    StartIfDue();
    return colorimetries_;
}

void MechanicalHandler::SetDefinition(MechanicalDefinition definition) {
    CORE_ASSERT(definition.cells.size() <= MechanicalDefinition::MostCells);
    const std::lock_guard guard(lock_);
    definition_ = std::move(definition);
    MechanicalDefinition::Framing& framing = definition_.framing;
    // Written as a negation so that NaN, which fails every comparison, becomes 0 as well. For the
    // insertion, 0 means no limit.
    for (float* const number : {&framing.greatestInsertion, &framing.greatestAngle, &framing.smallestGap})
        if (!(std::abs(*number) <= 360)) // It comes from a file, which is damaged.
            *number = 0;

    MechanicalColorimetries& colorimetries = manager_ ? manager_->GetColorimetries() : GetOwnColorimetries();
    // Handle i belongs to emitter definition i, which `ComputeCell` relies on. The old handles are
    // let go only once the new ones exist, so a colorimetry in both sets needn't be dropped in
    // between.
    std::vector<MechanicalColorimetries::Handle> handles;
    for (const MechanicalColorimetry::EmitterDefinition& emitters : definition_.emitters)
        handles.push_back(colorimetries.GetHandle(emitters));
    colorimetries_ = std::move(handles);
    channels_.SetDefinition(definition_);
    isResting_ = false;
}

void MechanicalHandler::Reset() {
    const std::lock_guard guard(lock_);
    channels_.Reset(definition_);
    isResting_ = false;
    // The next frame then calls `Update` whether or not `Step` reports a move.
    RequestUpdate();
}

ControlResult MechanicalHandler::ApplyControl(const ControlRequest& request, float value, uint32_t time) {
    // Comes before the lock, so that `Start` doesn't run under a lock taken here.
    StartIfDue();
    const std::lock_guard guard(lock_);
    isResting_ = false;
    return ApplyRequest(request, value, time, definition_, channels_);
}

ControlResult MechanicalHandler::ApplyControlNow(const ControlRequest& request, float value) {
    // `ApplyControl` locks again on the same thread, which the recursive mutex allows.
    const MechanicalHandlerLock lock(*this);
    return ApplyControl(request, value, lock.GetTime());
}

void MechanicalHandler::ReleaseHolds(const ControlRequest& request) {
    StartIfDue();
    const std::lock_guard guard(lock_);
    isResting_ = false;
    ReleaseRequest(request, definition_, channels_);
}

void MechanicalHandler::StartMove(uint32_t extraChannel, float speed, float acceleration) {
    StartIfDue();
    const std::lock_guard guard(lock_);
    CORE_ASSERT(extraChannel < channels_.extraChannels.GetCount());
    MechanicalChannel& channel = channels_.extraChannels[extraChannel];
    // The reset comes first, so that target and limits hold whatever it leaves behind. A second
    // call begins a running move anew.
    channel.Reset(0);
    channel.target = 1;
    channel.speedLimit = speed;
    channel.acceleration = acceleration;
    isResting_ = false;
}

void MechanicalHandler::Advance(uint32_t time, int32_t milliseconds) {
    StartIfDue();
    bool hasMoved = false;
    {
        const std::lock_guard guard(lock_);
        if (!isResting_) {
            hasMoved = channels_.Step(time, milliseconds);
            // A tick of 0 milliseconds proves nothing: channels may stand still in it and yet have
            // a way to go.
            isResting_ = !hasMoved && milliseconds > 0 && channels_.CanRest();
        }
    }
    // The lock is released by now, because `Update` may read other handlers. The exchange stands
    // first so that it runs even after a move; otherwise the request would survive and cause
    // another `Update` in the next frame.
    if (isUpdateRequested_.exchange(false) || hasMoved)
        Update();
}

void MechanicalHandler::ComputeCellOutputs(bool invertColorMix, MechanicalState& outputs) const {
    StartIfDue();
    // Held to the end, so that all outputs show the same moment.
    const std::lock_guard guard(lock_);
    outputs.cells.resize(channels_.cells.GetCount());
    for (size_t i = 0; i < outputs.cells.size(); ++i)
        outputs.cells[i] = ComputeCell(i, invertColorMix);

    outputs.blinder = channels_.blinder.current;
    outputs.focus = channels_.focus.current;
    outputs.iris = channels_.iris.current;
    outputs.filamentAngle = channels_.filamentAngle.current;
    outputs.framingRotation = channels_.framingRotation.current;
    const auto getCurrent = [](const MechanicalChannel& channel) { return channel.current; };
    const auto copyAll = [&](const auto& channels, auto& values) {
        std::ranges::transform(channels, values.begin(), getCurrent);
    };
    copyAll(channels_.frost, outputs.frost);
    copyAll(channels_.colorFlags, outputs.colorFlags);
    const auto& media = channels_.media;
    outputs.mediaScale = {media[0].current, media[1].current};
    outputs.mediaKeystone = {media[2].current, media[3].current};
    outputs.mediaOffset = {media[4].current, media[5].current};
    outputs.mediaShift = {media[6].current, media[7].current};
    outputs.blades = ComputeBlades(channels_.blades, definition_.framing);

    outputs.wheels.resize(channels_.wheels.GetCount());
    for (size_t i = 0; i < outputs.wheels.size(); ++i) {
        const MechanicalChannels::Wheel& wheel = channels_.wheels[i];
        outputs.wheels[i] = {wheel.position.current, wheel.rotation.current, wheel.insertion.current,
                             wheel.orientation.current};
    }
    outputs.heads.resize(channels_.heads.GetCount());
    std::ranges::transform(channels_.heads, outputs.heads.begin(), PlaceHead);
    // `copyAll` writes into existing elements and doesn't grow its target, so the size has to be
    // right before.
    outputs.extraChannels.resize(channels_.extraChannels.GetCount());
    copyAll(channels_.extraChannels, outputs.extraChannels);
}

MechanicalState::Cell MechanicalHandler::ComputeCell(size_t index, bool invertColorMix) const {
    const MechanicalDefinition::Cell& definition = definition_.cells[index];
    const MechanicalChannels::Cell& cell = channels_.cells[index];
    const ShutterState& shutter = cell.groups[0].shutter;
    const std::array<float, 2> open{1 - shutter.GetClosedShare(),
                                    1 - cell.groups[1].shutter.GetClosedShare()};

    MechanicalState::Cell output;
    // The shutters act one behind the other: two that are each half closed let a quarter through,
    // which gives 0.75. This holds for independent shutters too.
    output.closedFraction = 1 - open[0] * open[1];
    output.zoom = cell.zoom.current;
    // The code follows the first group's shutter alone. A running effect goes before a partly
    // closed shutter.
    if (shutter.effect != ShutterState::Effect::None && shutter.frequency > 0)
        output.shutterCode = shutter.frequency;
    else if (shutter.channel.current > 0)
        output.shutterCode = output.Closing;
    // The colour keeps its initial value, while zoom and shutter are already set. The check covers
    // `definition_.emitters` too, as both lists have the same length.
    if (definition.emitter >= colorimetries_.size())
        return output;

    for (size_t i = 0; i < cell.groups.size(); ++i) {
        const Vector3f color =
            cell.groups[i].ComputeColor(definition_.emitters[definition.emitter],
                                        *colorimetries_[definition.emitter],
                                        invertColorMix ? definition.drivenEmitters[i] : 0) *
            (definition.hasIndependentShutters ? open[i] : open[0] * open[1]);
        // The groups don't add up; the greater value wins in each component. (1, 0.2, 0) and (0.5,
        // 0.5, 0) give (1, 0.5, 0).
        output.color = {std::max(output.color.x, color.x), std::max(output.color.y, color.y),
                        std::max(output.color.z, color.z)};
    }
    // The level belongs to the whole cell, so it dims the groups after they are combined.
    output.color = output.color * cell.level.current;
    return output;
}

uint32_t MechanicalHandler::GetCurrentTime() const {
    return manager_ ? manager_->GetCurrentTime() : Core::GetMilliseconds();
}

} // namespace Model::RealTime
