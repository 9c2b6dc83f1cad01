/*
 * Holds one column by which a report table is sorted as a project item, whose code and flags are
 * properties with ids of their own.
 */
#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Reports {

/// Its record: item | u32 code | u32 flags
class ReportSortingColumn : public Base::ProjectItem {
public:
    enum PropertyId : uint32_t {
        CodeId = 0x530001,
        FlagsId = 0x530002,
    };

    // A sorting column made from a bare code keeps the flags that the property starts with.
    // Deserialize starts with code 0 and then reads both values.
    explicit ReportSortingColumn(Base::Project* project, uint32_t columnCode = 0)
        : ProjectItem(project, Base::TypeValue::ReportSortingColumn), code{this, CodeId, columnCode} {}

    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<ReportSortingColumn> Deserialize(Base::ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            Base::Project* project);

    Base::DocumentProperty<uint32_t> code; ///< See `ReportCode`.
    Base::DocumentProperty<uint32_t> flags{this, FlagsId};
};

} // namespace Model::Reports
