#pragma once

#include "Model/Base/Document/Document.h"

namespace Model::Base {

/// Keeps other threads from changing the document as long as it lives. The document may be null.
class DocumentReadLock {
public:
    explicit DocumentReadLock(Document* document) : document_(document) {
        if (document_)
            document_->BeginRead();
    }
    DocumentReadLock(const DocumentReadLock&) = delete;
    DocumentReadLock& operator=(const DocumentReadLock&) = delete;
    ~DocumentReadLock() {
        if (document_)
            document_->EndRead();
    }

private:
    Document* const document_;
};

} // namespace Model::Base
