/*
 * Gathers the dense smoke volumes of a project into arrays for shaders, with matrices from the
 * world into each volume and back. Synchronize refills them from the start, and
 * GetFarthestDistance then uses the matrices back to the world, so it is as current as the last
 * Synchronize.
 */
#include "UI/Gx/Lighting/AtmosphericLight.h"

#include "Model/Base/Scenery/Smoke.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

void AtmosphericLight::Synchronize(std::span<const Model::Base::Smoke* const> smokes,
                                   const Model::Base::Scene* scene) {
    count_ = 0;
    hasTooMany_ = false;
    for (const Model::Base::Smoke* const smoke : smokes) {
        // The sum is not finite as soon as one of its parts isn't, so one test covers all three.
        if (smoke->density.Get() < 1e-6f ||
            !std::isfinite(smoke->density.Get() + smoke->variation.Get() + smoke->edgeSoftness.Get()))
            continue;
        hasTooMany_ = count_ == MaximumVolumes;
        if (hasTooMany_)
            return;
        const Vector3f half = Vector3f{smoke->width.Get(), smoke->height.Get(), smoke->depth.Get()} * 0.5f;
        const Matrix4f place = smoke->GetTransformation(scene) * smoke->GetRelativeTransformation();
        Matrix4f toObject = place;
        Matrix4f toWorld;
        // The unit box is scaled before it is placed: a width of 4 puts its sides 2 from the
        // centre.
        toWorld.m[0] = half.x;
        toWorld.m[5] = half.y;
        toWorld.m[10] = half.z;
        toWorld.Multiply(place);
        Matrix4f toBox = toWorld;
        // count_ hasn't moved yet, so the next volume takes this place and the arrays stay without
        // gaps.
        if (!toObject.Invert() || !toBox.Invert())
            continue; // flat
        volumes_.toBox[count_] = toBox;
        volumes_.looks[count_] = {.density = smoke->density.Get(),
                                  .steadiness = 1 - smoke->variation.Get(),
                                  .edge = 0.6f * smoke->edgeSoftness.Get() + 0.2f};
        volumes_.toObject[count_] = toObject;
        volumes_.halfExtents[count_] = {half.x, half.y, half.z, 1};
        toWorld_[count_++] = toWorld;
    }
}

float AtmosphericLight::GetFarthestDistance(const Vector3f& eye, const Vector3f& direction) const {
    float farthest = 0;
    for (uint32_t i = 0; i < count_; ++i) {
        for (uint32_t corner = 0; corner < 8; ++corner) {
            // The bits of the number choose the signs: corner 5 is (1, -1, 1).
            const auto getSide = [corner](uint32_t bit) { return corner & bit ? 1.0f : -1.0f; };
            const Vector3f way = toWorld_[i].TransformPoint({getSide(1), getSide(2), getSide(4)}) - eye;
            if (way.Dot(direction) > 0)
                farthest = std::max(farthest, way.GetLength());
        }
    }
    return farthest;
}

} // namespace UI::Gx
