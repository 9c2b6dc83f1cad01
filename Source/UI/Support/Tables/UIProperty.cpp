/*
 * Ties a table cell to a value of a document node, in both directions. Entries pass through Write,
 * which sets this node and those of `others` in one transaction. Changes made elsewhere arrive
 * through the trigger, which posts to the table's queue before FollowNode looks at the node.
 */
#include "UI/Support/Tables/UIProperty.h"

#include "Core/Phrases.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"

#include <algorithm>

namespace UI::Support {

using Model::Base::DocumentNode;
using Model::Base::DocumentNodePropertiesTrigger;

UIProperty::UIProperty(const WindowHandle& table, String name, DocumentNode& node, uint32_t propertyId)
    : TextProperty(std::move(name)), table_(table),
      node_(&node), watchedIds_{propertyId, DocumentNode::AttachmentChanged},
      trigger_(new DocumentNodePropertiesTrigger(this, watchedIds_)) {
    trigger_->Attach(node);
}

bool UIProperty::IsMixed() const {
    // Cells that have lost their node don't count: 1, 1 and an empty cell are not mixed, but 1, 1
    // and 2 are.
    return HasNode() && std::ranges::any_of(others, [this](const UIProperty* other) {
               return other->HasNode() && !EqualsValue(*other);
           });
}

int UIProperty::Compare(const Property& other) const {
    return GetText().Compare(static_cast<const UIProperty&>(other).GetText());
}

UIProperty::String UIProperty::GetText() const {
    return HasNode() ? FormatValue() : String();
}

UIProperty::String UIProperty::GetShownText() const {
    return IsMixed() ? Core::GetPhrase(U"Property", U"MixedValues") : GetText();
}

void UIProperty::Write(const std::function<void()>& set) {
    if (!HasNode())
        return;
    {
        const Model::Base::DocumentWriteTransactionLock transaction(node_.Get()->GetDocument());
        set();
        for (UIProperty* const other : others)
            if (other->HasNode())
                other->CopyValueFrom(*this);
    }
    // Comes last, after the transaction has closed, since a listener may delete this cell.
    TellChanged();
}

void UIProperty::TriggerFired(Model::Base::DocumentTrigger&, uint8_t) {
    // `life_` dies with the cell, so a call still queued by then finds the weak pointer expired
    // and leaves `this` alone.
    table_.Post([this, life = std::weak_ptr(life_)] {
        if (!life.expired())
            FollowNode();
    });
}

/// A table takes a change under an open editor for the user's.
void UIProperty::FollowNode() {
    if (!HasNode() || !node_.Get()->IsAttached())
        EndEdit();
    else if (IsEdited())
        TellRedraw();
    else
        TellChanged();
}

} // namespace UI::Support
