#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Reports/ReportCode.h"
#include "Model/Reports/ReportColumn.h"
#include "Model/Reports/ReportSortingColumn.h"

#include <memory>

namespace Model::Reports {

/// Lists items of some kinds, one in each row. Its record, in which codes are u32 size in bytes, and u32
/// each:
///
///   item | codes item kinds | u32 count, columns ... | codes grouping columns
///        | u32 count, sorting columns ... | codes filter columns | str caption | str text
///
/// Before 2021000023 columns, and before 2021000024 sorting columns, were codes. The caption came with
/// 2021000022.
class ReportTable : public Base::ProjectItem {
public:
    enum PropertyId : uint32_t {
        ItemKindsId = 0x4B0001,
        GroupingColumnsId = 0x4B0002,
        ColumnsId = 0x4B0003,
        SortingColumnsId = 0x4B0004,
        FilterColumnsId = 0x4B0005,
        CaptionId = 0x4B0006,
        TextId = 0x4B0007,
    };
    static constexpr bool IsContentId(uint32_t id) { return ItemKindsId <= id && id <= TextId; }

    explicit ReportTable(Base::Project* project) : ProjectItem(project, Base::TypeValue::ReportTable) {}

    /// Leaves out what the target version doesn't know.
    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<ReportTable> Deserialize(Base::ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Base::Project* project);

    // Lists of codes are set without undo.

    Base::DocumentProperty<ReportCode::List> itemKinds{this, ItemKindsId};
    Base::DocumentNodeList<ReportColumn> columns{this, ColumnsId};
    Base::DocumentProperty<ReportCode::List> groupingColumns{this, GroupingColumnsId};
    Base::DocumentNodeList<ReportSortingColumn> sortingColumns{this, SortingColumnsId};
    Base::DocumentProperty<ReportCode::List> filterColumns{this, FilterColumnsId};
    Base::DocumentProperty<Core::Types::String> caption{this, CaptionId, U""};
    Base::DocumentProperty<Core::Types::String> text{this, TextId, U""};
};

} // namespace Model::Reports
