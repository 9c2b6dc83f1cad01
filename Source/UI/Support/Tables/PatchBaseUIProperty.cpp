/*
 * Sorts, names and lists the numbers a universe can have as its patch base. Names depend on the
 * universe's patch style.
 */
#include "UI/Support/Tables/PatchBaseUIProperty.h"

#include "Model/Base/Project/Project.h"

#include <numeric>

namespace UI::Support {

/// Empty cells come first.
int PatchBaseUIProperty::Compare(const Property& other) const {
    // In 64 bits, -1 lies below each unsigned number. Comparing 3 with 7 gives 0 - 1 = -1.
    const auto getNumber = [](const PatchBaseUIProperty& cell) {
        return cell.HasNode() ? int64_t{cell.GetValue()} : -1;
    };
    const int64_t mine = getNumber(*this);
    const int64_t theirs = getNumber(static_cast<const PatchBaseUIProperty&>(other));
    return int{mine > theirs} - int{mine < theirs};
}

UIProperty::String PatchBaseUIProperty::Format(const uint32_t& value) const {
    return Model::Base::DmxUniverse::FormatPatchBaseRange(value, universe_.patchStyle.Get());
}

std::vector<uint32_t> PatchBaseUIProperty::GetChoices() const {
    std::vector<uint32_t> choices(universe_.GetProject()->universes.GetCount());
    std::iota(choices.begin(), choices.end(), 1);
    // Four universes give 1 to 4. A current value of 9 is appended, so that the list can still
    // select it.
    if (GetValue() > choices.size())
        choices.push_back(GetValue());
    return choices;
}

} // namespace UI::Support
