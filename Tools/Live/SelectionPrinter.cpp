/*
 * Changes the selection of fixtures from the console, aims a fixture, and reports the selection
 * whoever changed it. The select command only writes to the project; the line that is printed
 * comes from the trigger on the selection property, not from the command.
 */
#include "Live/SelectionPrinter.h"

#include "Live/Command.h"
#include "Live/Program.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "UI/Support/Console/ConsoleFixtures.h"

#include <map>
#include <set>

namespace Live {

using Model::Base::Fixture;
using UI::Support::ConsoleFixtures::ForEachFixture;

namespace {

constexpr Model::Base::DocumentPropertiesTrigger::Property Properties[] = {
    {0, Model::Base::Selectable::SelectedId}};

/// One after another, as the user clicks them.
void Select(Program& program, const Arguments& arguments) {
    // Several fixtures can have the same channel, and naming it selects them all.
    std::multimap<uint32_t, Fixture*> fixtures;
    const Model::Base::DocumentWriteTransactionLock transaction(&program.GetProject());
    // Everything is deselected first, so "select" without channels clears the selection.
    ForEachFixture(program.GetProject(), [&](Fixture& fixture) {
        fixture.SetSelected(transaction, false, true);
        fixtures.emplace(fixture.channel.Get(), &fixture);
    });
    for (const std::string& argument : arguments) {
        // A channel without fixtures gives an empty range and is passed over.
        const auto [first, last] = fixtures.equal_range(static_cast<uint32_t>(std::stoul(argument)));
        for (auto entry = first; entry != last; ++entry)
            entry->second->SetSelected(transaction, true, true);
    }
}

const AddCommand select{{"select", "[CHANNEL...]", 0, Select, 1000}};

const AddCommand panTilt{{"pantilt", "CHANNEL PAN TILT", 3, [](Program& program, const Arguments& arguments) {
                              // Pan and tilt are 16-bit values, from 0 to 65535.
                              Model::Base::DmxUniverseFeedbackBuffer levels;
                              levels.AddPosition({static_cast<uint32_t>(std::stoul(arguments[0])),
                                                  static_cast<uint16_t>(std::stoul(arguments[1])),
                                                  static_cast<uint16_t>(std::stoul(arguments[2]))});
                              program.GetCoordinator().DeliverAim(levels);
                          }}};

} // namespace

SelectionPrinter::SelectionPrinter(Model::Base::Project& project)
    : project_(project), trigger_(new Model::Base::DocumentPropertiesTrigger(this, Properties)) {
    // The destructor detaches it from the same project, so the project has to outlive this object.
    trigger_->Attach(project_);
}

void SelectionPrinter::TriggerFired(Model::Base::DocumentTrigger&, uint8_t) {
    // Sorted and without duplicates: fixtures on channels 11, 2 and 2 give "selected 2 11", and
    // none gives just "selected".
    std::set<uint32_t> channels;
    ForEachFixture(project_, [&](Fixture& fixture) {
        if (fixture.IsSelected())
            channels.insert(fixture.channel.Get());
    });
    std::string line = "selected";
    for (const uint32_t channel : channels)
        line += ' ' + std::to_string(channel);
    Print(line);
}

} // namespace Live
