/*
 * Makes a prism from three side lengths and an extrusion. BuildPart first makes the lengths fit
 * each other, then finds the corners on the plane y = 0 through the law of cosines, and at last
 * adds a cap above, one below and three walls, all from the same three corners.
 */
#include "Model/Wizards/Triangle.h"

#include <algorithm>
#include <cmath>

namespace Model::Wizards {

const WizardClass Triangle::Description{
    .type = Type::Triangle,
    .typeValue = 0x2D0000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Triangle>(project);
    },
    .name = U"Triangle",
    .seed = 0xAD901C81,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"LeftSide", &Triangle::leftSide),
               WizardField::Number(U"RightSide", &Triangle::rightSide),
               WizardField::Number(U"BottomSide", &Triangle::bottomSide),
               WizardField::Number(U"Extrusion", &Triangle::extrusion),
               WizardField::Look(0, {.material = U"Material", .color = U"Color"})},
};

Triangle::Triangle(Base::Project* project) : Wizard(project, Description) {
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

void Triangle::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    // Only these copies are shortened; the properties keep what was entered. Sides of 2 and 1 with
    // a base of 5 give a base of 3, a cosine of 1 and so a flat triangle of height 0.
    float left = leftSide.Get();
    float right = rightSide.Get();
    float base = bottomSide.Get();
    // A side that is longer than the others together is made as long as they are.
    if (base > left + right)
        base = left + right;
    else if (left > base + right)
        left = base + right;
    else if (right > base + left)
        right = base + left;
    // Rounding lifts the quotient above 1 when a side was shortened.
    const float cosine =
        base * left == 0
            ? 1
            : std::clamp((base * base + left * left - right * right) / (2 * left * base), -1.0f, 1.0f);
    // The cosine belongs to the angle between base and left side. Three sides of 2 give 0.5 and a
    // height of 1.732. When one of these two sides is 0, the cosine is 1 to avoid the division,
    // and the height becomes 0.
    const float height = left * std::sqrt(1 - cosine * cosine);
    const float top = extrusion.Get() / 2;
    // The base and the tip lie equally far from z = 0. The tip is measured from the left end of
    // the base, and with a negative cosine it lies further left than that end.
    const Vector3f corners[] = {
        {-base / 2, 0, height / 2}, {base / 2, 0, height / 2}, {left * cosine - base / 2, 0, -height / 2}};
    const auto& [baseLeft, baseRight, tip] = corners;

    // The right end of the base is the zero point, so with sides of 2 the left end gets u = -2 and
    // the tip (-1, 1.732).
    const auto getTexture = [&](const Vector3f& corner) {
        return Core::Types::Composite::Vector2f{corner.x - baseRight.x, baseRight.z - corner.z};
    };
    // The order of the corners decides where the face looks, y only where it lies.
    const auto addCap = [&](const Vector3f& a, const Vector3f& b, const Vector3f& c, float y) {
        constexpr Base::BodyModel::Tangent tangent{{1, 0, 0}, 1};
        const Base::BodyModel::Tangent tangents[] = {tangent, tangent, tangent};
        const Vector3f up{0, y, 0};
        Core::Types::Composite::Triangle cap{{a + up, b + up, c + up}, {}};
        cap.SetFaceNormal();
        builder.AddTriangle(cap, {getTexture(a), getTexture(b), getTexture(c)}, 0b111, tangents);
    };
    addCap(baseRight, tip, baseLeft, top);
    // The reverse order of the upper cap, so that this one looks down.
    addCap(baseLeft, tip, baseRight, -top);

    // Seen from outside, from is on the left. Every wall starts its picture at u = 0, and v
    // reaches the whole extrusion, which is twice top.
    const auto addWall = [&](const Vector3f& from, const Vector3f& to, float length) {
        const Vector3f up{0, top, 0};
        builder.AddFlatQuad({from - up, from + up, to + up, to - up}, {(from - to).GetNormalized(), -1},
                            {{0, 0}, {0, 2 * top}, {length, 2 * top}, {length, 0}});
    };
    addWall(baseLeft, baseRight, base);
    addWall(tip, baseLeft, left);
    addWall(baseRight, tip, right);
}

} // namespace Model::Wizards
