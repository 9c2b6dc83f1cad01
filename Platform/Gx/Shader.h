#pragma once

#include "Platform/Gx/Backlog.h"

namespace Platform::Gx {

/// One compiled stage. Stages are linked in pairs when they first draw together.
class Shader {
public:
    explicit Shader(ObjectName name) : name_(std::move(name)) {}

private:
    friend class DrawContext;

    ObjectName name_;
};

} // namespace Platform::Gx
