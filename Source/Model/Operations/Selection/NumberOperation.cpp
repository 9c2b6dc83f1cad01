/*
 * Writes consecutive numbers into the units, circuits or channels of the selection. The three
 * entry points collect their targets through GetSelectionOperation and hand them to one template
 * together with a small setter. Only the template advances the caller's Sequence; the setters just
 * read the current number. Units and circuits get it as text between prefix and suffix, channels
 * get the bare number.
 */
#include "Model/Operations/Selection/NumberOperation.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "Model/Wizards/Panel.h"

namespace Model::Operations {

using Base::Fixture;
using Base::Object;
using Base::Project;
using Core::Types::String;
using Sequence = NumberOperation::Sequence;
using Text = Base::DocumentProperty<String>;

namespace {

/// Calls the function for each item, while the sequence has its number.
template <typename T, typename Function>
void Number(Project& project, const std::vector<T*>& items, Sequence& sequence, Function function) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    uint32_t sharing = 0;
    // With number 1, overlap 2 and gap 1, four items get 1, 1, 3, 3 and the sequence ends at 5. An
    // overlap of 0 acts like 1, since the count is raised before it is compared.
    const auto goOn = [&] {
        if (++sharing < sequence.overlap)
            return;
        sequence.number += sequence.gap + 1;
        sharing = 0;
    };
    for (T* const item : items) {
        if (item != items.front())
            goOn();
        function(*item);
    }
    // The loop steps only before an item, so the step after the last one is made here.
    goOn();
}

String GetText(const Sequence& sequence) {
    return Core::Types::Format(U"{0}{1}{2}", sequence.prefix, sequence.number, sequence.suffix);
}

Text* FindCircuit(Object& object) {
    if (object.GetKind() == Object::Kind::Fixture)
        return &static_cast<Fixture&>(object).circuit;
    if (object.GetKind() == Object::Kind::ReportItem)
        return &static_cast<Base::ReportItem&>(object).extraText;
    // What is no panel either ends as null, and NumberCircuits leaves it out without using up a
    // number.
    auto* const panel = dynamic_cast<Wizards::Panel*>(&object);
    return panel ? &panel->extraText : nullptr;
}

} // namespace

void NumberOperation::NumberUnits(Project& project, Sequence& sequence) {
    Number(project, GetSelectionOperation::GetUnits(project), sequence,
           [&sequence](Object& object) { object.unit.Set(GetText(sequence), true); });
}

void NumberOperation::NumberCircuits(Project& project, Sequence& sequence) {
    std::vector<Text*> circuits;
    for (Object* const object : GetSelectionOperation::GetUnits(project)) {
        if (Text* const circuit = FindCircuit(*object))
            circuits.push_back(circuit);
    }
    Number(project, circuits, sequence, [&sequence](Text& circuit) { circuit.Set(GetText(sequence), true); });
}

void NumberOperation::NumberChannels(Project& project, Sequence& sequence) {
    Number(project, GetSelectionOperation::GetFixtures(project), sequence,
           [&sequence](Fixture& fixture) { fixture.channel.Set(sequence.number, true); });
}

} // namespace Model::Operations
