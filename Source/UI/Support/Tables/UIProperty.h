#pragma once

#include "Core/Types/TextProperty.h"
#include "Model/Base/Document/DocumentNodePointer.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"

#include <functional>
#include <memory>
#include <vector>

namespace UI::Support {

/// A cell that stands for a value of a node. It shows the value as it is now, whoever has changed it, and
/// writes what the user enters as one step of undo.
///
/// Its editor closes when the node goes, and a cell without a node is empty.
class UIProperty : public Core::Types::TextProperty, private Model::Base::DocumentTriggerHandler {
public:
    using String = Core::Types::String;
    using WindowHandle = Core::Windows::WindowHandle;

    /// The table, or whatever else shows the cell, as long as it lives.
    UIProperty(const WindowHandle& table, String name, Model::Base::DocumentNode& node, uint32_t propertyId);

    /// The same cell of other nodes: what the user enters here goes to them, too. Not owned.
    std::vector<UIProperty*> others;
    /// Whether one of them has another value.
    bool IsMixed() const;

    // The other one is of the same kind, and both have a node.

    virtual bool EqualsValue(const UIProperty& other) const = 0;
    virtual void CopyValueFrom(const UIProperty& other) = 0; ///< with undo

    int Compare(const Property& other) const override; ///< by text
    String GetText() const;                            ///< null without a node
    String GetShownText() const override;              ///< says so when the values are mixed

protected:
    virtual String FormatValue() const = 0;
    virtual bool IsEdited() const = 0;

    bool HasNode() const { return node_.Get(); }
    /// For editors. Whoever hears of it may delete the cell: return at once.
    void Write(const std::function<void()>& set);

private:
    /// From any thread.
    void TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t value) override;
    void FollowNode();

    const WindowHandle table_;
    const Model::Base::DocumentNodePointer node_;
    const std::shared_ptr<bool> life_ = std::make_shared<bool>(); ///< For what waits in the table's queue.
    const std::array<uint32_t, 2> watchedIds_;
    const Core::Types::Ref<Model::Base::DocumentNodePropertiesTrigger> trigger_;
};

} // namespace UI::Support
