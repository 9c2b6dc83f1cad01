#pragma once

#include "Core/Windows/DragAndDropWindow.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Scenery/Object.h"
#include "UI/Support/Console/ConsolePatch.h"
#include "UI/Windows/Dragging/DroppedSelection.h"

#include <functional>
#include <memory>

namespace UI::Windows {

class SimulatorViewWindow;

/// What can be dropped into a view, and what comes of it: objects get a material or a gobo, the view another
/// filter set, and dragged objects stand where they are dropped. Only where one may edit.
class SimulatorViewDropTarget {
public:
    using DragAndDrop = Core::Windows::DragAndDrop;
    using Vector2i = Core::Types::Composite::Vector2i;

    explicit SimulatorViewDropTarget(SimulatorViewWindow& window) : window_(window) {}

    /// A `DropEffect`. What would get it is highlighted.
    int32_t Hover(DragAndDrop& drag, Vector2i point, uint32_t modifiers);
    void Drop(DragAndDrop& drag, Vector2i point);
    /// The drag is elsewhere, or over. What the user is still asked about stays.
    void Leave();

    /// Null unless objects are dragged over the view.
    const DroppedSelection* GetSelection() const { return selection_.get(); }

private:
    using Object = Model::Base::Object;
    /// Which object is meant when the pointer is over this one; null for none.
    using FindTarget = std::function<Object*(Object& object)>;

    struct ItemKind;
    static const ItemKind* FindKind(uint32_t kind);

    int32_t HoverItem(const ItemKind& kind, DragAndDrop& drag, Vector2i point);
    void DropItem(const ItemKind& kind, DragAndDrop& drag, Vector2i point);
    int32_t HoverConsolePatch(const Support::ConsolePatch& patch, Vector2i point);
    void DropConsolePatch(const Support::ConsolePatch& patch, Vector2i point);
    int32_t HoverSelection(const Support::SelectablesDragAndDrop& drag, Vector2i point, uint32_t modifiers);
    void DropSelection(const Support::SelectablesDragAndDrop& drag);

    /// With the whole selection, when it belongs to that. Returns how many it is now.
    uint32_t Highlight(Vector2i point, const FindTarget& findTarget);
    void ClearHighlight();
    void AddSymbol(const Model::Base::DocumentNode& plotSymbol, Vector2i point);
    void AssignMaterial(Model::Base::DocumentNode& material);
    void AskForPart(const Model::Base::DocumentNodePointer& material, const std::vector<uint32_t>& parts);
    void AskForPlace();

    SimulatorViewWindow& window_;
    std::unique_ptr<DroppedSelection> selection_;
    uint32_t highlighted_ = 0;
    bool isAsking_ = false; ///< A menu is about to open.
};

} // namespace UI::Windows
