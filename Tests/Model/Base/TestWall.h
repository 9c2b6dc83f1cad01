/*
 * Counts how often a visitor is sent through the parts of a wall, and passes it on to the surface,
 * the part that this type adds.
 */
#pragma once

#include "Model/Base/Resources/MaterialProperty.h"
#include "TestObject.h"

namespace Model::Base {

/// An object with a surface.
class TestWall : public TestObject {
public:
    static constexpr uint32_t SurfaceId = 0x7B0002;

    using TestObject::TestObject;

    MaterialProperty surface{this, SurfaceId};
    int visits = 0;

protected:
    void AcceptParts(ProjectVisitor& visitor) override {
        ++visits;
        surface.Accept(visitor);
    }
};

} // namespace Model::Base
