#pragma once

#include "Model/Base/Project/Visitor.h"

namespace Model::Base::Highlight {

/// Highlights what it visits, or takes the highlight away.
class SetVisitor : public Visitor {
public:
    explicit SetVisitor(bool highlight) : highlight_(highlight) {}

protected:
    void Visit(Object& object) override;

private:
    const bool highlight_;
};

} // namespace Model::Base::Highlight
