#include "Model/Reports/ReportCode.h"

#include <algorithm>
#include <initializer_list>

namespace Model::Reports {

ReportCode::List ReportCode::CompleteSplit(const List& columns) {
    List complete;
    for (const uint32_t column : columns) {
        complete.Add(column);
        if (column == SplitFirst)
            complete.Add(SplitSecond);
    }
    return complete;
}

bool ReportCode::IsColumnKnown(uint32_t column, uint32_t version, const List& itemKinds) {
    const auto listsAny = [&itemKinds](std::initializer_list<uint32_t> kinds) {
        return std::find_first_of(itemKinds.begin(), itemKinds.end(), kinds.begin(), kinds.end()) !=
               itemKinds.end();
    };
    if (version < 2024000017 && column == 0x10003 && listsAny({ThirdOthers}))
        return false;
    if (version < 2024000014 && (column == 0x1000F || column == 0x10010))
        return false;
    if (version < 2024000009 && column == 0x10001 && !listsAny({Fixtures, 0x80000})) {
        const bool isAboutTrusses = !itemKinds.IsEmpty() && itemKinds[0] == Trusses;
        if (version < 2024000006 || !isAboutTrusses)
            return false;
    }
    if (version < 2022000012 && column == 0x1000E)
        return false;
    if (version < 2022000008 && column == 6 && !listsAny({Fixtures, FirstOthers, ThirdOthers}))
        return false;
    if (version >= 2021000025)
        return true;
    if (column == 0x10001 || column == 0x10003)
        return listsAny({Fixtures});
    return column != SplitSecond;
}

} // namespace Model::Reports
