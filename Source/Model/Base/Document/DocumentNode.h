#pragma once

#include "Core/Destructable.h"
#include "Core/IndexedSlotTable.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/ChangeFlags.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/Base/Document/DocumentNodeHandler.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>

namespace Model::Base {

class Document;
class DocumentNodePointer;
class DocumentStructuralPropertyBase;
class DocumentTrigger;
class DocumentTriggerTable;

/// Everything that a document stores is a node: it has an identity, typed properties, and an owner.
///
/// It is also the one place through which a change is announced. On the thread that makes the change, and in
/// this order, hear of it: the node's extensions; the references that point at the node; its owner, the
/// owner's owner and so on up to the document; and, once the transaction has ended, the triggers.
///
/// A node is free until a property of an attached owner takes it. Only an attached node tells others of its
/// changes. While detached it still belongs to its document: undo keeps removed nodes alive.
class DocumentNode : public Core::Destructable {
public:
    // Property ids have the type of their class in the high half, so small ones are free for announcements.

    /// The node was attached, or is about to be detached.
    static constexpr uint32_t AttachmentChanged = 1;
    /// All nodes that the node owns are attached, too.
    static constexpr uint32_t PropertiesAttached = 2;

    /// The document may be null; then changes need no transaction and can't be undone.
    DocumentNode(Document* document, uint32_t typeValue);
    DocumentNode(const DocumentNode&) = delete;
    DocumentNode& operator=(const DocumentNode&) = delete;
    ~DocumentNode() override;

    /// Called by the property that takes the node. A node that only moves keeps its attachment and its
    /// observers, and changes nothing but its owner.
    virtual void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly);
    /// Called by the property that gives the node up.
    virtual void Detach(bool byUndo);

    // Announcements. Overrides call the base, which passes the change on.

    virtual void PropertyChanged(uint32_t propertyId, ChangeFlags flags);
    /// A node anywhere below this one has changed.
    virtual void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags);
    /// A node that this one refers to has changed. The owner doesn't hear of it.
    virtual void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                               ChangeFlags flags);

    Document* GetDocument() const { return document_; }
    uint32_t GetTypeValue() const { return typeValue_; }
    DocumentNode* GetOwner() const { return owner_; }
    bool IsAttached() const { return attached_; }
    const Core::Types::Uuid& GetIdentity() const { return identity_; }
    /// For readers and copies. A new node has a fresh identity already.
    void SetIdentity(const Core::Types::Uuid& identity) { identity_ = identity; }

    /// A node is no descendant of itself.
    bool IsDescendantOf(const DocumentNode* node) const;
    /// Of all owners that match, the one nearest the root; null when none does.
    DocumentNode* FindAncestor(const std::function<bool(const DocumentNode&)>& predicate) const;
    /// Among the nodes below this one, depth first; null when there is none.
    DocumentNode* FindNode(const Core::Types::Uuid& identity) const;

    /// Calls the function for each reference to this node, the oldest first.
    void ForEachReferrer(const ReferrerFunction& function) const;
    /// Points every reference to this node at the new one, with undo.
    void RedirectReferences(DocumentNode& newNode);

    DocumentNodeExtension* FindExtension(DocumentNodeExtension::Kind kind) const;
    void AddExtension(DocumentNodeExtension* extension) { extensions_.Add(extension); }
    void ReleaseExtensions();
    /// Only those of one kind.
    void ReleaseExtensions(DocumentNodeExtension::Kind kind);

    /// For references: the slot is valid until it is given back.
    uint32_t RegisterHandler(DocumentNodeHandler* handler);
    void UnregisterHandler(uint32_t slot);
    /// For triggers.
    DocumentTriggerTable& GetTriggerTable();

protected:
    /// Tells references that the node is going, and lets go of extensions and triggers. A document does so
    /// while it is still whole.
    void ReleaseObservers();

private:
    friend class DocumentNodePointer;
    friend class DocumentStructuralPropertyBase;

    /// In ascending order of slots. Handlers may come and go meanwhile: who comes is called, too.
    template <typename Function>
    void ForEachHandler(Function function);
    /// The type is that of the node that has changed.
    void FireTriggers(uint32_t nodeTypeValue, uint32_t propertyId, ChangeFlags flags, bool ownProperty);

    Document* const document_;
    DocumentNode* owner_ = nullptr;
    DocumentStructuralPropertyBase* firstProperty_ = nullptr; ///< In the order of declaration.
    DocumentStructuralPropertyBase* lastProperty_ = nullptr;
    DocumentNodePointer* firstPointer_ = nullptr;
    Core::Types::Collections::ValBuffer<DocumentNodeExtension*> extensions_;

    // Most objects are referred to once, by their label. Few nodes are referred to more often or watched; the
    // others carry only null pointers.

    DocumentNodeHandler* firstHandler_ = nullptr;           ///< In slot 0, and older than all others.
    std::unique_ptr<Core::IndexedSlotTable> otherHandlers_; ///< From slot 1 on.
    std::atomic<DocumentTriggerTable*> triggers_ = nullptr; ///< Holds a reference.

    Core::Types::Uuid identity_;
    const uint32_t typeValue_;
    bool attached_ = false;
    bool isCallingHandlers_ = false; ///< Slot 0 was passed already: who comes now gets a later one.
};

} // namespace Model::Base
