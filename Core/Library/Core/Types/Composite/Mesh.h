/*
 * A list of triangles with a reference count, so that owners can share it.
 */
#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Triangle.h"

namespace Core::Types::Composite {

struct Mesh : ReferenceCounted {
    Collections::ValBuffer<Triangle> triangles;
};

} // namespace Core::Types::Composite
