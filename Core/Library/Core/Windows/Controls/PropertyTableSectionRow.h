#pragma once

#include "Core/Windows/Controls/PropertyTableRow.h"

namespace Core::Windows::Controls {

/// A heading between the rows of a table that can't be sorted.
class PropertyTableSectionRow : public PropertyTableRow {
public:
    explicit PropertyTableSectionRow(Types::String title) : title_(std::move(title)) {}

    Types::Property* GetProperty(int32_t) const override { return nullptr; }
    void Draw(PaintContext& context, const Platform::Drawing::Rect& row, Look look) const override;

private:
    Types::String title_;
};

} // namespace Core::Windows::Controls
