#pragma once

#include "Model/Base/Document/Document.h"

namespace Model::Base {

/// A write transaction as long as it lives: it joins the one that the thread is in, or opens one, and then
/// commits it at its end. The document may be null.
class DocumentWriteTransactionLock {
public:
    explicit DocumentWriteTransactionLock(Document* document) : document_(document) {
        if (document_)
            document_->BeginWriteTransaction();
    }
    DocumentWriteTransactionLock(const DocumentWriteTransactionLock&) = delete;
    DocumentWriteTransactionLock& operator=(const DocumentWriteTransactionLock&) = delete;
    ~DocumentWriteTransactionLock() {
        if (document_)
            document_->EndWriteTransaction();
    }

private:
    Document* const document_;
};

} // namespace Model::Base
