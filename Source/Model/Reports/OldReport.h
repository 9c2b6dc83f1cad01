#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include <cstdint>

namespace Model::Reports {

class Report;

/// Before 2020000003, a report had one of four kinds, and a few settings. It is read as the tables that say
/// the same. The settings follow the common part of the record:
///
///   equipment     { u8 included | str text } of fixtures, filters, gobos, accessories, trusses, others
///   fixtures      u32 sorting | u8 for each of the columns that can be switched | u8 only fixtures with
///   notes
///                 | u8 notes
///   frame lists   nothing
///   grouped       u8 with trusses
class OldReport {
public:
    enum class Kind : uint32_t { Equipment, Fixtures, FrameLists, Grouped };

    /// An unknown kind fails the context.
    static void ReadTables(Base::ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                           Kind kind, Report& report);
    /// False for a block that is no report.
    static bool ReadTables(Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                           Report& report);
};

} // namespace Model::Reports
