/*
 * Asks for a start, an overlap and a gap, for units and circuits also for a prefix and a suffix,
 * and numbers the project's objects with them. GetMemory maps the target to the project's
 * properties, and Build and Confirm both go through it. A null prefix there is how they recognise
 * channels. Confirm does the numbering and then stores the values, with the start moved on, so
 * that the next run continues where this one ended.
 */
#include "UI/Dialogs/SequentialNumberDialog.h"

#include "Core/Phrases.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Selection/NumberOperation.h"
#include "Platform/Windows/WaitCursor.h"

#include <algorithm>
#include <limits>

namespace UI::Dialogs {

using Core::GetPhrase;
using Model::Base::DocumentProperty;
using Model::Base::Project;
using Model::Operations::NumberOperation;
using Target = SequentialNumberDialog::Target;

namespace {

// Serves as the upper limit of fields without a narrower one, and in Confirm as the cap for the
// number that is stored.
constexpr int32_t AnyNumber = std::numeric_limits<int32_t>::max();
constexpr int32_t LastChannel = 65535;
constexpr int32_t WidestGap = 510;

/// What the project remembers.
struct Memory {
    // These refer to the project's own properties, so setting one changes the project, and a
    // Memory must not outlive it.
    DocumentProperty<int32_t>& start;
    DocumentProperty<int32_t>& overlap;
    DocumentProperty<int32_t>& gap;
    // Null for channels
    DocumentProperty<String>* prefix = nullptr;
    DocumentProperty<String>* suffix = nullptr;
};

Memory GetMemory(Project& project, Target target) {
    switch (target) {
    case Target::Units:
        return {project.sequentialUnitStart, project.sequentialUnitOverlap, project.sequentialUnitGap,
                &project.sequentialUnitPrefix, &project.sequentialUnitPostfix};
    case Target::Circuits:
        return {project.sequentialCircuitStart, project.sequentialCircuitOverlap,
                project.sequentialCircuitGap, &project.sequentialCircuitPrefix,
                &project.sequentialCircuitPostfix};
    // Channels leave out the last two members, which therefore stay null.
    default:
        return {project.sequentialChannelStart, project.sequentialChannelOverlap,
                project.sequentialChannelGap};
    }
}

String GetTitle(Target target) {
    return target == Target::Units      ? GetPhrase(U"SequentialUnit", U"Title")
           : target == Target::Circuits ? GetPhrase(U"SequentialCircuit", U"Title")
                                        : GetPhrase(U"SequentialChannel", U"Title");
}

} // namespace

void SequentialNumberDialog::Run(const WindowHandle& owner, Project& project, Target target) {
    Form::Run(std::make_unique<SequentialNumberDialog>(project, target), owner, GetTitle(target));
}

void SequentialNumberDialog::Build(FormGroup& column) {
    const Memory memory = GetMemory(project_, target_);
    // Each row has a label and a field: five rows with prefix and suffix, three without.
    FormGroup table = column.AddTable(2, memory.prefix ? 5 : 3);
    if (memory.prefix) {
        table.AddLabel(GetPhrase(U"Common", U"Prefix"), Static::AlignRight);
        prefix_ = table.AddText(memory.prefix->Get());
        table.AddLabel(GetPhrase(U"Common", U"Postfix"), Static::AlignRight);
        suffix_ = table.AddText(memory.suffix->Get());
    }
    table.AddLabel(GetPhrase(U"Common", U"Start"), Static::AlignRight);
    // Channels run from 1 to 65535, while units and circuits may start at 0.
    start_ = memory.prefix ? table.AddInteger(memory.start.Get(), 0, AnyNumber)
                           : table.AddInteger(memory.start.Get(), 1, LastChannel);
    table.AddLabel(GetPhrase(U"Common", U"Overlap"), Static::AlignRight);
    overlap_ = table.AddInteger(memory.overlap.Get(), 1, AnyNumber);
    table.AddLabel(GetPhrase(U"Common", U"Gap"), Static::AlignRight);
    gap_ = table.AddInteger(memory.gap.Get(), 0, WidestGap);
    column.AddButtons(GetPhrase(U"Common", U"Assign"));
}

void SequentialNumberDialog::Confirm() {
    const Platform::Windows::WaitCursor cursor;
    const Memory memory = GetMemory(project_, target_);
    // The fields' lower limits are 0 or 1, so the casts to unsigned keep the values as they are.
    NumberOperation::Sequence sequence{.number = static_cast<uint32_t>(start_->GetIntValue()),
                                       .overlap = static_cast<uint32_t>(overlap_->GetIntValue()),
                                       .gap = static_cast<uint32_t>(gap_->GetIntValue())};
    // Lives until the end of the method, so the numbering and the remembered values belong to the
    // same transaction.
    const Model::Base::DocumentWriteTransactionLock transaction(&project_);
    if (memory.prefix) {
        sequence.prefix = prefix_->GetText();
        sequence.suffix = suffix_->GetText();
        // Set before the operation gets the sequence, so the project remembers the text as it was
        // typed.
        memory.prefix->Set(sequence.prefix, true);
        memory.suffix->Set(sequence.suffix, true);
    }
    // The three operations have the same signature, so one pointer can stand for whichever fits
    // the target.
    const auto number = target_ == Target::Units      ? &NumberOperation::NumberUnits
                        : target_ == Target::Circuits ? &NumberOperation::NumberCircuits
                                                      : &NumberOperation::NumberChannels;
    number(project_, sequence);
    // Has to follow the call, which leaves the number to go on with in the sequence. That number
    // is unsigned: 2147483648 would turn negative in the cast, so it is stored as 2147483647.
    memory.start.Set(static_cast<int32_t>(std::min<uint32_t>(sequence.number, AnyNumber)), true);
    memory.overlap.Set(overlap_->GetIntValue(), true);
    memory.gap.Set(gap_->GetIntValue(), true);
}

} // namespace UI::Dialogs
