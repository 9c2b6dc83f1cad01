#pragma once

#include "Core/Types/Composite/Rectangle.h"

namespace Model::Base {
class Project;
}
namespace UI::Gx {
class RenderResources;
struct ViewState;
} // namespace UI::Gx

namespace UI::Support {

class PrimitiveBuffer;

/// The caption of a project in the lower left corner of a picture: its logo, its name, and its date and
/// place.
class ProjectInformation {
public:
    /// Returns the corner that it takes, with a gap beside it. Only live views have it.
    static Core::Types::Composite::Rectangle Draw(const Model::Base::Project& project,
                                                  const Gx::RenderResources& resources,
                                                  PrimitiveBuffer& buffer, const Gx::ViewState& view);
};

} // namespace UI::Support
