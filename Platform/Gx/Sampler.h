#pragma once

#include "Platform/Gx/Backlog.h"

namespace Platform::Gx {

/// How shaders read texels.
class Sampler {
public:
    explicit Sampler(ObjectName name) : name_(std::move(name)) {}

private:
    friend class DrawContext;

    ObjectName name_;
};

} // namespace Platform::Gx
