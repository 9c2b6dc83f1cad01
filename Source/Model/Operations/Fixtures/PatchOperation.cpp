/*
 * Gives patchables addresses in DMX universes block by block, where the members of a block share
 * one address. The constructor starts from the values stored in the project, and Run lets the user
 * change them, clears the old patches and has PatchBlocks assign the new ones. StoreDefaults then
 * keeps the place where the next run can go on. FindNextUniverse reads through universe, so that
 * must not be null when it is called.
 */
#include "Model/Operations/Fixtures/PatchOperation.h"

#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/UniversePatchable.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"

#include <algorithm>

namespace Model::Operations {

using Base::DmxUniverse;
using Base::Document;
using Base::UniversePatchable;

namespace {

constexpr uint32_t ChannelCount = 512; // of a universe

} // namespace

PatchOperation::PatchOperation(Base::Project& project, std::vector<UniversePatchable*> patchables)
    : universe(project.patchStartAddress.universe.Get()), channel(project.patchStartAddress.channel.Get()),
      fixturesPerBlock(static_cast<uint32_t>(std::max(project.patchFixtureOverlap.Get(), 1))),
      channelOffset(static_cast<uint16_t>(project.patchChannelOffset.Get())), project_(project),
      patchables_(std::move(patchables)) {
    // Channels count from 0 to 511, so a stored 512 means that nothing is left. Without a clear
    // successor, universe becomes null and the user has to choose.
    if (universe && channel >= ChannelCount) { // The last run has filled its universe to the end.
        universe = FindNextUniverse();
        channel = 0;
    }
}

std::vector<PatchOperation::Block> PatchOperation::MakeBlocks() const {
    std::vector<Block> blocks;
    for (UniversePatchable* const patchable : patchables_) {
        // A value of 0 counts as 1. Five patchables with two per block make blocks of 2, 2 and 1,
        // in the order given.
        if (blocks.empty() || blocks.back().members.size() >= std::max(fixturesPerBlock, 1u))
            blocks.emplace_back();
        Block& block = blocks.back();
        block.members.push_back(patchable);
        block.footprint = std::max<uint32_t>(block.footprint, patchable->GetChannelCount());
    }
    return blocks;
}

uint32_t PatchOperation::GetRequiredChannelCount() const {
    uint32_t begin = 0;
    uint32_t end = 0;
    for (const Block& block : MakeBlocks()) {
        // The maximum is needed because a large block can reach beyond a later one: footprints 20
        // and 5 with an offset of 4 end at 20 and 9, so 20 are required. Borders between universes
        // aren't considered.
        end = std::max(end, begin + block.footprint);
        begin += channelOffset ? channelOffset : block.footprint;
    }
    return end;
}

void PatchOperation::Run(PromptHandler& handler, DmxUniverse* startUniverse, uint16_t startChannel) {
    if (startUniverse) {
        universe = startUniverse;
        channel = startChannel;
    }
    // The question is skipped only for at most one patchable with a given universe.
    if ((!startUniverse || patchables_.size() > 1) && !handler.AskPatchParameters(*this))
        return;
    if (!universe)
        return;
    project_.BeginWriteTransaction();
    // All are cleared before the first is patched. Those that aren't reached after a stop
    // therefore stay unpatched, while a cancel brings the old patches back by rolling back.
    for (UniversePatchable* const patchable : patchables_)
        patchable->GetPatchProperty().universe.Set(nullptr, true);
    if (PatchBlocks(handler) == Outcome::Cancelled) {
        project_.EndWriteTransaction(Document::EndMode::RollBack);
        return;
    }
    StoreDefaults();
    project_.EndWriteTransaction();
}

PatchOperation::Outcome PatchOperation::PatchBlocks(PromptHandler& handler) {
    using Answer = PromptHandler::Answer;
    Answer answer = Answer::Continue;
    uint32_t next = channel;
    for (const Block& block : MakeBlocks()) {
        // A block may end exactly at the border: from 500 on, 12 channels fit (512), 13 don't.
        if (next + block.footprint > ChannelCount) {
            DmxUniverse* const nextUniverse = FindNextUniverse();
            if (answer != Answer::ContinueUntilComplete) {
                // Others go on working with the project while the user thinks.
                project_.EndWriteTransaction(Document::EndMode::LeaveOpen);
                answer = handler.AskOverflow(*this, *universe, nextUniverse);
                // Joins the group that LeaveOpen has left open, so that the changes before and
                // after the question can be undone, or rolled back, together.
                project_.BeginWriteTransaction(Document::BeginMode::LastGroup);
            }
            if (answer == Answer::Cancel)
                return Outcome::Cancelled;
            // Leaves the loop but not the method: what is patched so far counts as done and is
            // kept.
            if (answer == Answer::Stop || !nextUniverse)
                break;
            universe = nextUniverse;
            next = 0;
        }
        for (UniversePatchable* const member : block.members) {
            // The channel is set while the universe is still null, so the object doesn't enter the
            // new universe at its old channel.
            member->GetPatchProperty().channel.Set(static_cast<uint16_t>(next), true);
            member->GetPatchProperty().universe.Set(universe, true);
        }
        next += channelOffset ? channelOffset : block.footprint;
    }
    // With an offset of 20, a last block at 500 leads to 520; it is stored as 512, which the
    // constructor takes for a full universe.
    channel = static_cast<uint16_t>(std::min(next, ChannelCount));
    return Outcome::Done;
}

DmxUniverse* PatchOperation::FindNextUniverse() const {
    DmxUniverse* next = nullptr;
    // Goes through the whole list, as a second candidate makes the choice ambiguous.
    for (DmxUniverse* const candidate : project_.universes) {
        if (candidate->patchBase.Get() != universe->patchBase.Get() + 1)
            continue;
        if (next)
            return nullptr;
        next = candidate;
    }
    return next;
}

void PatchOperation::StoreDefaults() {
    project_.patchStartAddress.channel.Set(channel, true);
    project_.patchStartAddress.universe.Set(universe, true);
    project_.patchFixtureOverlap.Set(static_cast<int32_t>(std::max(fixturesPerBlock, 1u)), true);
    project_.patchChannelOffset.Set(channelOffset, true);
}

void PatchOperation::UnpatchSelection(Base::Project& project) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    for (UniversePatchable* const patchable :
         GetSelectionOperation::GetPatchables(project, GetSelectionOperation::Controllers::All)) {
        if (patchable->GetPatchProperty().universe.Get())
            patchable->GetPatchProperty().universe.Set(nullptr, true);
    }
}

} // namespace Model::Operations
