#pragma once

#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Platform/Windows/WaitCursor.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// A dialog that changes a project when it is confirmed, all in one step to undo. What it remembers for the
/// next time is set without undo, in the same transaction.
class EditingForm : public Form {
public:
    explicit EditingForm(Model::Base::Document& document) : document_(document) {}

protected:
    virtual void Edit() = 0;

private:
    void Confirm() final {
        const Platform::Windows::WaitCursor waiting;
        const Model::Base::DocumentWriteTransactionLock transaction(&document_);
        Edit();
    }

    Model::Base::Document& document_;
};

} // namespace UI::Dialogs
