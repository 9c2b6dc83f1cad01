#pragma once

#include "Model/Base/Records/FilterMode.h"

namespace Model::Base {
class Layer;
class MotionFixture;
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Says to which layer and to which motion fixture objects belong, together with everything in them.
class AssignOperation {
public:
    // Null for none.

    static void SetLayer(Base::Project& project, Base::FilterMode filterMode, Base::Layer* layer);
    static void SetLayer(Base::Object& object, Base::Layer* layer);
    /// The motion fixture itself isn't changed.
    static void SetMotionFixture(Base::Project& project, Base::FilterMode filterMode,
                                 Base::MotionFixture* fixture);
    static void SetMotionFixture(Base::Object& object, Base::MotionFixture* fixture);
};

} // namespace Model::Operations
