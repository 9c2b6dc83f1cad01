/*
 * Tells which column codes a project of a given version can hold, and brings lists from before the
 * split up to date. The checks by version run from the newest change to the oldest, and the first
 * that refuses a column decides. CompleteSplit sees no version, so its callers must check that
 * themselves.
 */
#include "Model/Reports/ReportCode.h"

#include <algorithm>
#include <initializer_list>

namespace Model::Reports {

namespace {

/// Columns that more kinds of items have since then, by the ends of their codes.
namespace Since {
constexpr uint32_t SplitColumn = 2021000025;
constexpr uint32_t Column6OfAll = 2022000008;
constexpr uint32_t Column0EOfFixtures = 2022000012;
constexpr uint32_t Column01OfTrusses = 2024000006;
constexpr uint32_t Column01OfAll = 2024000009;
constexpr uint32_t Columns0FAnd10 = 2024000014;
constexpr uint32_t Column03OfThirdOthers = 2024000017;
} // namespace Since

} // namespace

ReportCode::List ReportCode::CompleteSplit(const List& columns) {
    List complete;
    for (const uint32_t column : columns) {
        // The order is kept: 6, 0x10007, 0x10001 becomes 6, 0x10007, 0x1000D, 0x10001.
        complete.Add(column);
        if (column == SplitFirst)
            complete.Add(SplitSecond);
    }
    return complete;
}

bool ReportCode::IsColumnKnown(uint32_t column, uint32_t version, const List& itemKinds) {
    // False when there are no kinds at all.
    const auto listsAny = [&itemKinds](std::initializer_list<uint32_t> kinds) {
        return std::find_first_of(itemKinds.begin(), itemKinds.end(), kinds.begin(), kinds.end()) !=
               itemKinds.end();
    };
    if (version < Since::Column03OfThirdOthers && column == 0x10003 && listsAny({ThirdOthers}))
        return false;
    if (version < Since::Columns0FAnd10 && (column == 0x1000F || column == 0x10010))
        return false;
    if (version < Since::Column01OfAll && column == 0x10001 && !listsAny({Fixtures, 0x80000})) {
        // Only the first kind counts here: in 2024000007, trusses before accessories have the
        // column, but accessories before trusses don't.
        const bool isAboutTrusses = !itemKinds.IsEmpty() && itemKinds[0] == Trusses;
        if (version < Since::Column01OfTrusses || !isAboutTrusses)
            return false;
    }
    if (version < Since::Column0EOfFixtures && column == 0x1000E)
        return false;
    if (version < Since::Column6OfAll && column == 6 && !listsAny({Fixtures, FirstOthers, ThirdOthers}))
        return false;
    // Below this point the project is older than the split.
    if (version >= Since::SplitColumn)
        return true;
    if (column == 0x10001 || column == 0x10003)
        return listsAny({Fixtures});
    return column != SplitSecond;
}

} // namespace Model::Reports
