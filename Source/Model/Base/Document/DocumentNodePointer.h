#pragma once

#include <utility>

namespace Model::Base {

class DocumentNode;

/// Looks at a node, and becomes null when the node is destroyed. It tells nobody: references that the user
/// sees are properties.
class DocumentNodePointer {
public:
    explicit DocumentNodePointer(DocumentNode* node = nullptr) { Link(node); }
    DocumentNodePointer(const DocumentNodePointer& other) : DocumentNodePointer(other.node_) {}
    DocumentNodePointer& operator=(const DocumentNodePointer& other) { return *this = other.node_; }
    DocumentNodePointer& operator=(DocumentNode* node) {
        Unlink();
        Link(node);
        return *this;
    }
    ~DocumentNodePointer() { Unlink(); }

    DocumentNode* Get() const { return node_; }
    explicit operator bool() const { return node_ != nullptr; }

private:
    friend class DocumentNode;

    void Link(DocumentNode* node);
    void Unlink();

    DocumentNode* node_ = nullptr;
    DocumentNodePointer* previous_ = nullptr; ///< All pointers to one node form a chain that begins there.
    DocumentNodePointer* next_ = nullptr;
};

} // namespace Model::Base
