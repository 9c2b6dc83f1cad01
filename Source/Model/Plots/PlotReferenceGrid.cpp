/*
 * Saves, loads and copies the band's width and divisions through one field list, and tells which
 * target versions can hold a grid.
 */
#include "Model/Plots/PlotReferenceGrid.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Plots {

namespace {

namespace Since {
constexpr uint32_t ReferenceGrids = 2024000015;
} // namespace Since

void ListFields(const auto& fields) {
    fields(&PlotReferenceGrid::bandWidth, &PlotReferenceGrid::divisions);
}

} // namespace

// Keeps the corners no rounder than the band and border are wide: 11 and 1 points make about
// 0.00423 metres, which wins over 0.0998 for a page 0.2 metres square. GetArea is used because a
// size can be negative.
float PlotReferenceGrid::GetMaximumCornerRadius() const {
    const auto [minimum, maximum] = GetArea();
    const auto [width, height] = maximum - minimum;
    return std::min(0.499f * std::min(width, height), GetBandWidth());
}

bool PlotReferenceGrid::CanSerialize(const Writing& context) const {
    return context.version >= Since::ReferenceGrids;
}

void PlotReferenceGrid::SerializeContent(Writing& context, StreamWriter& writer) const {
    ListFields(Base::WriteFields(context, writer, *this));
}

void PlotReferenceGrid::DeserializeContent(Reading& context, StreamReader& reader) {
    ListFields(Base::ReadFields(context, reader, *this));
}

void PlotReferenceGrid::CopyContent(const PlotItem& source) {
    ListFields(Base::CopyFields(static_cast<const PlotReferenceGrid&>(source), *this));
}

} // namespace Model::Plots
