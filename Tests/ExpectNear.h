#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <gtest/gtest.h>

/// The distance of two points or colours is at most the tolerance.
inline void ExpectNear(const Core::Types::Composite::Vector3f& actual,
                       const Core::Types::Composite::Vector3f& expected, float tolerance = 1e-5f) {
    EXPECT_LE((actual - expected).GetLength(), tolerance)
        << "(" << actual.x << ", " << actual.y << ", " << actual.z << ") instead of (" << expected.x << ", "
        << expected.y << ", " << expected.z << ")";
}
