#pragma once

#include "Core/Types/Collections/ValBuffer.h"

#include <cstdint>

/// What report tables list, and their columns. The upper half of a column's code is the kind of items that
/// have it, and 0 when all have it.
///
/// The program keeps all codes. Here are those that it treats apart.
namespace Model::Reports::ReportCode {

using List = Core::Types::Collections::ValBuffer<uint32_t>;

// Kinds of items

constexpr uint32_t Fixtures = 0x10000;
constexpr uint32_t FrameLists = 0x20000;
constexpr uint32_t Trusses = 0x30000;
constexpr uint32_t Accessories = 0x50000;
constexpr uint32_t Filters = 0x60000;
constexpr uint32_t Gobos = 0x70000;
// Other equipment, in the order in which it is listed.
constexpr uint32_t FirstOthers = 0x90000;
constexpr uint32_t SecondOthers = 0xA0000;
constexpr uint32_t ThirdOthers = 0x40000;

// Columns

/// Tables aren't sorted by it.
constexpr uint32_t Unsortable = 0xF000;
constexpr uint32_t FixtureNotes = 0x1000B;
/// This one was split in two with 2021000025: where older tables have the first, there is the second now.
constexpr uint32_t SplitFirst = 0x10007;
constexpr uint32_t SplitSecond = 0x1000D;

/// The list with the second part of the split column behind each first one.
List CompleteSplit(const List& columns);
/// Whether a table of these kinds has the column in projects of that version.
bool IsColumnKnown(uint32_t column, uint32_t version, const List& itemKinds);

} // namespace Model::Reports::ReportCode
