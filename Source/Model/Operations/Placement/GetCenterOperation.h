#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class Object;
}

namespace Model::Operations {

class GetCenterOperation {
public:
    /// The middle of the places of the object and of all its parts.
    static Core::Types::Composite::Vector3f Run(Base::Object& object);
};

} // namespace Model::Operations
