#pragma once

#include "Model/Base/Records/FilterMode.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base {
class Camera;
}

namespace Model::Operations {

/// Moves a camera, without turning it, until the objects fill its view.
class FrameExtentOperation {
public:
    /// The request says how their sizes are measured; its matrix isn't used. The flags are those of
    /// `GetExtentOperation`, and the aspect is the width of the view to its height. The view shows `margin`
    /// times their size. Without objects nothing happens.
    static void Run(Base::Project& project, Base::Camera& camera, Base::FilterMode filterMode,
                    const Base::Object::BoundsRequest& request, uint32_t flags, float aspect, float margin);
};

} // namespace Model::Operations
