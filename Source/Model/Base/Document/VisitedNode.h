#pragma once

#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodePointer.h"

namespace Model::Base {

/// Tells whether a visitor has destroyed the node that it was handed. Only a thread that may change the
/// document can do so; others leave no trace on the node, for they may be many.
class VisitedNode {
public:
    explicit VisitedNode(DocumentNode& node)
        : isWatched_(!node.GetDocument() || node.GetDocument()->MayChange()),
          node_(isWatched_ ? &node : nullptr) {}

    bool IsGone() const { return isWatched_ && !node_; }

private:
    const bool isWatched_;
    const DocumentNodePointer node_;
};

} // namespace Model::Base
