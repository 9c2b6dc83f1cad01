#pragma once

#include "UI/Dialogs/Form.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs {

/// Numbers the selected objects one after another. The project remembers how, and the number to go on with.
class SequentialNumberDialog : public Form {
public:
    enum class Target { Units, Circuits, Channels };
    static void Run(const WindowHandle& owner, Model::Base::Project& project, Target target);

    SequentialNumberDialog(Model::Base::Project& project, Target target)
        : project_(project), target_(target) {}

private:
    void Build(FormGroup& column) override;
    void Confirm() override;

    Model::Base::Project& project_;
    const Target target_;

    // Not for channels
    EditBox* prefix_ = nullptr;
    EditBox* suffix_ = nullptr;

    EditBox* start_ = nullptr;
    EditBox* overlap_ = nullptr;
    EditBox* gap_ = nullptr;
};

} // namespace UI::Dialogs
