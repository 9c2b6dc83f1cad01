#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <span>

namespace Model::Wizards {

/// Fills an outline in the plan (x and z) that is a ring without holes. Only the ring itself gets edges.
void AddFloorOutline(Base::BodyModelBuilder& builder,
                     std::span<const Core::Types::Composite::Vector2f> points, bool upperSide);

} // namespace Model::Wizards
