/*
 * Appends each structural property to its owner's chain as it is constructed, so the chain keeps
 * the order of construction.
 */
#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

namespace Model::Base {

DocumentStructuralPropertyBase::DocumentStructuralPropertyBase(DocumentNode* owner, uint32_t id)
    : DocumentPropertyBase(owner, id) {
    (owner->lastProperty_ ? owner->lastProperty_->next_ : owner->firstProperty_) = this;
    owner->lastProperty_ = this;
}

} // namespace Model::Base
