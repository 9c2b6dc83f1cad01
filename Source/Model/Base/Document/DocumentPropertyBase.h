#pragma once

#include "Model/Base/Document/ChangeFlags.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodePointer.h"

#include <cstdint>
#include <memory>

namespace Model::Base {

/// What all properties share: a node that they belong to, and an id with the type of the node's class in the
/// high half.
class DocumentPropertyBase {
public:
    DocumentPropertyBase(const DocumentPropertyBase&) = delete;
    DocumentPropertyBase& operator=(const DocumentPropertyBase&) = delete;

    DocumentNode& GetOwner() const { return owner_; }
    uint32_t GetId() const { return id_; }

protected:
    /// A step that is of use as long as the owner of its property lives.
    class Step : public DocumentUndo::Step {
    public:
        explicit Step(const DocumentPropertyBase& property) : owner_(&property.owner_) {}

        bool IsAlive() const override { return owner_.Get(); }

    private:
        DocumentNodePointer owner_;
    };

    DocumentPropertyBase(DocumentNode* owner, uint32_t id) : owner_(*owner), id_(id) {}
    ~DocumentPropertyBase() = default;

    // Every setter holds a transaction, changes its state, records a step when it may, and announces itself.

    bool MayRecord(bool undo) const {
        return undo && owner_.GetDocument() && owner_.GetDocument()->GetUndo().IsRecording();
    }
    void Record(std::unique_ptr<Step> step) const {
        owner_.GetDocument()->GetUndo().AddStep(std::move(step));
    }
    void Announce(bool recorded) const { owner_.PropertyChanged(id_, {.recorded = recorded}); }
    /// For steps.
    void AnnounceUndo() const { owner_.PropertyChanged(id_, {.byUndo = true}); }

private:
    DocumentNode& owner_;
    const uint32_t id_;
};

} // namespace Model::Base
