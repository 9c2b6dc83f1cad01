/*
 * Turns what a console has described into fixtures of the project. New ones are cloned from the
 * library's types and then selected, while present ones are paired with descriptions by the order
 * of their channels. Either way one write transaction spans the loop, and each fixture first gets
 * its identifier, channel and texts, then its universe, address and mode. A universe that the
 * project doesn't follow, or a mode that the fixture lacks, changes nothing.
 */
#include "UI/Support/Console/ConsolePatch.h"

#include "Library/Table.h"
#include "Library/TableEntry.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Selection/SetVisitor.h"

#include <algorithm>

namespace UI::Support {

using Communication::Base::FixtureData;
using Core::Types::String;
using Model::Base::DmxUniverse;
using Model::Base::DocumentProperty;
using Model::Base::DocumentWriteTransactionLock;
using Model::Base::Fixture;
using Model::Base::FixtureController;
using Model::Base::Object;
using Model::Base::Project;

namespace {

/// Null when the library lacks it.
const Object* FindType(const FixtureData& data) {
    const Library::Table* const library = Model::Base::GetServices().library;
    Library::TableEntry* const entry = library ? library->FindNewestEntry(data.libraryIdentifier) : nullptr;
    const Object* const object = entry ? entry->LoadObject() : nullptr;
    return object && object->GetKind() == Object::Kind::Fixture ? object : nullptr;
}

/// As far as the project follows the universe, and the fixture has the mode.
void Patch(Project& project, Fixture& fixture, const FixtureData& data) {
    if (fixture.controllers.IsEmpty())
        return;
    FixtureController& controller = *fixture.controllers.At(0);
    // A nil universe matches nothing, even where one of the project has a nil external universe.
    // Without a match, universe and channel both stay, so a channel never lands in a universe it
    // wasn't meant for.
    DmxUniverse* const universe = project.universes.FindIf([&data](const DmxUniverse& each) {
        return !data.universe.IsNil() && each.GetExternalUniverse() == data.universe;
    });
    if (universe) {
        controller.patch.universe.Set(universe, true);
        controller.patch.channel.Set(data.patchChannel, true);
    }
    const auto mode = std::ranges::find(controller.modes, data.modeIdentifier,
                                        &Model::Base::FixtureControllerMode::identity);
    // A nil mode falls back to the channel count. One that is given but not found leaves the
    // active mode alone.
    if (data.modeIdentifier.IsNil())
        std::ignore = controller.SelectModeByChannelCount(data.channelCount, true);
    else if (mode != controller.modes.end())
        controller.activeMode.Set(static_cast<uint32_t>(mode - controller.modes.begin()), true);
}

/// Everything but the patch. What the fixture has already stays.
void Describe(Fixture& fixture, const FixtureData& data) {
    // The identifier is overwritten each time, but channel and texts are filled only where they
    // are 0 or empty: with channel 12 already set, a described 30 is dropped.
    fixture.consoleIdentifier.Set(static_cast<int32_t>(data.consoleIdentifier), true);
    if (fixture.channel.Get() == 0)
        fixture.channel.Set(data.channel, true);
    const std::pair<DocumentProperty<String>*, String> texts[] = {
        {&fixture.unit, data.unit}, {&fixture.circuit, data.circuit}, {&fixture.note, data.note}};
    for (const auto& [property, text] : texts) {
        if (property->Get().IsNullOrEmpty())
            property->Set(text, true);
    }
}

} // namespace

bool ConsolePatch::CanCreate(std::span<const FixtureData> fixtures) {
    return std::ranges::all_of(fixtures, FindType);
}

void ConsolePatch::Create(Project& project, std::span<const FixtureData> fixtures, const GetPlace& getPlace) {
    const DocumentWriteTransactionLock transaction(&project);
    Model::Base::Selection::SetVisitor(transaction, false, true).VisitProject(project);
    int32_t index = 0;
    for (const FixtureData& data : fixtures) {
        const Object* const type = FindType(data);
        std::unique_ptr<Object> copy = type ? type->Clone(project) : nullptr;
        if (!copy)
            continue;
        copy->layer.Set(project.currentDrawingLayer.Get(), false);
        // The index moves on only for copies that were made. Of A, B and C, where B has no type, A
        // gets 0 and C gets 1.
        copy->SetTransformation(getPlace(data, index++), false);
        // The cast relies on FindType, which returns nothing but objects of kind Fixture.
        auto& fixture = static_cast<Fixture&>(*project.objects.Append(std::move(copy)));
        Describe(fixture, data);
        Patch(project, fixture, data);
        fixture.SetSelected(transaction, true, true);
    }
}

void ConsolePatch::Assign(Project& project, std::vector<Fixture*> present,
                          std::span<const FixtureData> fixtures) {
    const DocumentWriteTransactionLock transaction(&project);
    // Sorts its own copy of the list, before any channel is written below. Channels 5, 2, 5 become
    // 2, 5, 5, and the first description goes to channel 2. Where one list is longer, its surplus
    // is left alone.
    std::ranges::stable_sort(present, {}, [](const Fixture* fixture) { return fixture->channel.Get(); });
    for (size_t i = 0; i < std::min(present.size(), fixtures.size()); ++i) {
        Describe(*present[i], fixtures[i]);
        Patch(project, *present[i], fixtures[i]);
    }
}

} // namespace UI::Support
