/*
 * Runs a given function over visited objects, which spares callers a visitor class of their own.
 * Whatever the function captures by reference has to outlive the visit.
 */
#pragma once

#include "Model/Base/Project/Visitor.h"

#include <functional>
#include <utility>

namespace Model::Base::Selection {

/// Calls a function with each object.
class ObjectVisitor : public Visitor {
public:
    explicit ObjectVisitor(std::function<void(Object&)> function, FilterMode filterMode = FilterMode::All)
        : Visitor(filterMode), function_(std::move(function)) {}

protected:
    void Visit(Object& object) override { function_(object); }

private:
    const std::function<void(Object&)> function_;
};

} // namespace Model::Base::Selection
