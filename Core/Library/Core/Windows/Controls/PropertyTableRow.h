#pragma once

#include "Core/Types/Property.h"
#include "Core/Types/Uuid.h"
#include "Core/Windows/DragAndDrop.h"

#include <memory>

namespace Core::Windows::Controls {

class PropertyTable;

/// A row of a property table: a property for each column. Subclasses hold the properties, and make the row a
/// handler of each one that it shows.
class PropertyTableRow : public Types::PropertyHandler,
                         public std::enable_shared_from_this<PropertyTableRow> {
public:
    struct Look {
        bool isSelected = false;
        bool isFocused = false;    ///< the keys act on this row
        bool isListActive = false; ///< the keys act in the table
    };

    PropertyTableRow() = default;
    PropertyTableRow(const PropertyTableRow&) = delete;
    PropertyTableRow& operator=(const PropertyTableRow&) = delete;
    virtual ~PropertyTableRow() = default;

    virtual Types::Uuid GetId() const { return {}; }
    virtual Types::Property* GetProperty(int32_t column) const = 0; ///< null: an empty cell
    /// While several rows are selected: `PropertyTableHandler::CellEdited` takes the value to the others.
    virtual bool AllowsMultipleEdit(int32_t /*column*/) const { return false; }
    virtual void OnSelected() {}
    virtual void OnDeselected() {}
    virtual std::unique_ptr<DragAndDrop> GetDragItem() { return nullptr; } ///< null: it can't be dragged

    /// The width, in pixels, that shows all of the cell.
    virtual int32_t MeasureCell(PaintContext& context, int32_t column) const;
    virtual void Draw(PaintContext& context, const Platform::Drawing::Rect& row, Look look) const;

    void PropertyRedraw(Types::Property& property) override;
    void PropertyChanged(Types::Property& property) override;

protected:
    /// Null before the row is added, and once it is removed.
    PropertyTable* GetTable() const { return table_; }

private:
    friend class PropertyTable;

    PropertyTable* table_ = nullptr;
    uint32_t number_ = 0; ///< among the table's rows in the order in which they were added
    int32_t index_ = 0;   ///< in the order shown
};

} // namespace Core::Windows::Controls
