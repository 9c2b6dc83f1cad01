#pragma once

#include "Platform/Gx/Backlog.h"
#include "Platform/Gx/Types.h"

namespace Platform::Gx {

/// One compiled stage. Stages are linked in pairs when they first draw together.
class Shader {
public:
    Shader(Stage stage, ObjectName name) : stage_(stage), name_(std::move(name)) {}

    Stage GetStage() const { return stage_; }

private:
    friend class DrawContext;

    Stage stage_;
    ObjectName name_;
};

} // namespace Platform::Gx
