/*
 * Keeps the pointers to one node in a doubly linked chain, so that each can leave it without a
 * search.
 */
#include "Model/Base/Document/DocumentNodePointer.h"

#include "Model/Base/Document/DocumentNode.h"

namespace Model::Base {

void DocumentNodePointer::Link(DocumentNode* node) {
    node_ = node;
    previous_ = nullptr;
    next_ = node ? node->firstPointer_ : nullptr;
    if (next_)
        next_->previous_ = this;
    if (node)
        node->firstPointer_ = this;
}

// Leaves previous_ and next_ as they were; Link sets both anew.
void DocumentNodePointer::Unlink() {
    if (!node_)
        return;
    (previous_ ? previous_->next_ : node_->firstPointer_) = next_;
    if (next_)
        next_->previous_ = previous_;
    node_ = nullptr;
}

} // namespace Model::Base
