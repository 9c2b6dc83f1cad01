#pragma once

#include "Model/Base/Document/DocumentPropertyBase.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"

#include <utility>

namespace Model::Base {

/// A value of a node.
///
///     DocumentProperty<float> width{this, WidthId, 12};
template <typename T>
class DocumentProperty : public DocumentPropertyBase {
public:
    DocumentProperty(DocumentNode* owner, uint32_t id, T value = T())
        : DocumentPropertyBase(owner, id), value_(std::move(value)) {}

    /// Hold the document's read lock where several values must fit together.
    const T& Get() const { return value_; }
    /// An equal value is a change like any other.
    void Set(T value, bool undo);
    /// Without a transaction, a step or a notice: for nodes that nobody knows yet.
    void Store(T value) { value_ = std::move(value); }

private:
    class UndoStep;

    T value_;
};

/// Holds the other value: undo and redo are the same exchange.
template <typename T>
class DocumentProperty<T>::UndoStep : public Step {
public:
    UndoStep(DocumentProperty& property, T value)
        : Step(property), property_(property), value_(std::move(value)) {}

    void Undo() override {
        std::swap(property_.value_, value_);
        property_.AnnounceUndo();
    }
    void Redo() override { Undo(); }

private:
    DocumentProperty& property_;
    T value_;
};

template <typename T>
void DocumentProperty<T>::Set(T value, bool undo) {
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    std::swap(value_, value);
    const bool recorded = MayRecord(undo);
    if (recorded)
        Record(std::make_unique<UndoStep>(*this, std::move(value)));
    Announce(recorded);
}

} // namespace Model::Base
