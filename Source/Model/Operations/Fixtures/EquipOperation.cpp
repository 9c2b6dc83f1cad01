/*
 * Changes what fixtures carry: plot symbols, frames in the slots of lamps, frame lists in their
 * wheels and accessories in their mounts. ForEachLamp opens a write transaction, visits the
 * project with the filter and passes on the lighting fixtures; the methods for lamps only supply
 * what is to happen to one of them. Whatever is added is cloned anew for each place, so two lamps
 * don't share one object.
 */
#include "Model/Operations/Fixtures/EquipOperation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

using Base::FrameList;
using Base::LightingFixture;
using Base::Object;
using Base::Selection::ObjectVisitor;

void EquipOperation::ForEachLamp(const std::function<void(LightingFixture&)>& function) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ObjectVisitor(
        [&function](Object& object) {
            if (object.GetTypeValue() == Base::TypeValue::LightingFixture)
                function(static_cast<LightingFixture&>(object));
        },
        filterMode_)
        .VisitProject(project_);
}

void EquipOperation::SetPlotSymbol(const Base::PlotSymbol& symbol) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ObjectVisitor(
        [&](Object& object) {
            // Tested by kind and not by type value, since the symbol belongs to the class Fixture
            // and not to lamps alone.
            if (object.GetKind() == Object::Kind::Fixture)
                static_cast<Base::Fixture&>(object).plotSymbol.Set(symbol.Clone(&project_), true);
        },
        filterMode_)
        .VisitProject(project_);
}

void EquipOperation::AddFilter(const Base::Filter& filter) const {
    ForEachLamp([&](LightingFixture& lamp) {
        // The definition must provide the slot and the lamp must have a list for it; otherwise the
        // lamp is passed over.
        if (!lamp.definition.hasFilterSlot || !lamp.slotFrames.Get())
            return;
        auto frame = std::make_unique<FrameList::Frame>(&project_);
        frame->filter.Store(filter.Clone(&project_));
        lamp.slotFrames->frames.Append(std::move(frame));
    });
}

void EquipOperation::AddGobo(const Base::Gobo& gobo) const {
    ForEachLamp([&](LightingFixture& lamp) {
        if (!lamp.definition.hasGoboSlot || !lamp.slotFrames.Get())
            return;
        // Gobos get frames of their own in the same list as filters, behind those already there.
        auto frame = std::make_unique<FrameList::Frame>(&project_);
        frame->gobo.Store(gobo.Clone(&project_));
        lamp.slotFrames->frames.Append(std::move(frame));
    });
}

void EquipOperation::RemoveFrames(FrameList::Contents contents) const {
    ForEachLamp([&](LightingFixture& lamp) {
        if (!lamp.slotFrames.Get())
            return;
        Base::DocumentNodeList<FrameList::Frame>& frames = lamp.slotFrames->frames;
        // Runs backwards, because a removal moves later frames down by one: without frame 1, frame
        // 2 becomes 1, but it has been looked at already. With no frames the loop doesn't start.
        for (uint32_t i = frames.GetCount(); i-- > 0;) {
            const FrameList::Frame& frame = *frames.At(i);
            // A frame that holds both a filter and a gobo goes as a whole, even if only one of
            // them is asked for.
            if ((contents.filters && frame.filter.Get()) || (contents.gobos && frame.gobo.Get()))
                frames.RemoveAt(i);
        }
    });
}

void EquipOperation::ReplaceFrameList(const FrameList& list) const {
    ForEachLamp([&](LightingFixture& lamp) {
        for (Base::LightingFixtureWheel* const wheel : lamp.wheels) {
            if (wheel->frameList.Get() && wheel->frameList->originalIdentity == list.originalIdentity)
                wheel->frameList.Set(list.Clone(&project_, {}), true);
        }
    });
}

void EquipOperation::MountAccessories(const ChooseAccessory& choose, bool selectsAll) const {
    // ForEachLamp opens another lock inside this one. This one is needed because SetSelected wants
    // the transaction handed to it.
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ForEachLamp([&](LightingFixture& lamp) {
        const LightingFixture* const sample = choose(lamp);
        auto* const mount = sample ? lamp.FindMount(sample->GetType()) : nullptr;
        // Covers three cases: no sample chosen, no mount for its type, and a mount that is taken.
        if (!mount || mount->Get())
            return;
        std::unique_ptr<Object> copy = sample->Clone(project_);
        std::unique_ptr<LightingFixture> accessory(static_cast<LightingFixture*>(copy.release()));
        accessory->layer.Set(project_.currentDrawingLayer.Get(), false);
        accessory->plotSymbolSnap.Set(lamp.plotSymbolSnap.Get(), false);
        // The accessory must know its lamp before the mount takes it over. After the move the
        // local pointer is empty, so the selection below goes through the mount.
        accessory->host.Store(&lamp);
        mount->Set(std::move(accessory), true);
        const bool wasSelected = lamp.selected.Get();
        lamp.SetSelected(transaction, false, true);
        mount->Get()->SetSelected(transaction, selectsAll || wasSelected, true);
    });
}

} // namespace Model::Operations
