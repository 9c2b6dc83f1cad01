#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class DmxUniverseFeedbackBuffer;
class LightingFixture;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Points the selected lamps.
class FocusOperation {
public:
    enum class Lamps { Moving, All };

    /// Lamps without a motor are turned by hand, which changes the project. The others are driven by the
    /// levels.
    static void Run(Base::Project& project, Lamps lamps, const Core::Types::Composite::Vector3f& point,
                    Base::DmxUniverseFeedbackBuffer& levels);

    /// By itself, or with what is mounted on it.
    static bool IsMoving(const Base::LightingFixture& lamp);
};

} // namespace Model::Operations
