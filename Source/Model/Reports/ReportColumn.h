/*
 * Holds one column of a report table as a project item, whose code and title are properties with
 * ids of their own.
 */
#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Reports {

/// Its record: item | u32 code | str title
class ReportColumn : public Base::ProjectItem {
public:
    enum PropertyId : uint32_t {
        CodeId = 0x520001,
        TitleId = 0x520002,
    };

    // A column made from a bare code keeps the empty title. Deserialize starts with code 0 instead
    // and replaces both values with those of the record.
    explicit ReportColumn(Base::Project* project, uint32_t columnCode = 0)
        : ProjectItem(project, Base::TypeValue::ReportColumn), code{this, CodeId, columnCode} {}

    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<ReportColumn> Deserialize(Base::ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Base::Project* project);

    Base::DocumentProperty<uint32_t> code; ///< See `ReportCode`.
    Base::DocumentProperty<Core::Types::String> title{this, TitleId, U""};
};

} // namespace Model::Reports
