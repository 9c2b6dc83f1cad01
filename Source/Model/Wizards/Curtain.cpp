/*
 * Builds a hanging sheet, centred on its origin, whose depth follows a sine across the width.
 * BuildPart first settles the number of columns, then derives position, normal and crest from a
 * column's index, and finally emits two triangles per column. The index functions also work one
 * column beyond either end, which the normals and crests there rely on.
 */
#include "Model/Wizards/Curtain.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Wizards {

const WizardClass Curtain::Description{
    .type = Type::Curtain,
    .typeValue = 0x230000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Curtain>(project);
    },
    .name = U"Curtain",
    .seed = 0xBF00B00C,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"Width", &Curtain::width),
               WizardField::Number(U"Height", &Curtain::height),
               WizardField::Number(U"WaveLength", &Curtain::waveLength),
               WizardField::Look(0, {.material = U"Material", .color = U"Color"})},
};

Curtain::Curtain(Base::Project* project) : Wizard(project, Description) {
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

void Curtain::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    constexpr float ColumnsInWave = 10;
    constexpr float MostColumns = 20000;
    const float wave = waveLength.Get();
    if (width.Get() <= 0)
        return;
    // A wave of 0.5 and a width of 3 give 60 columns of 0.05. Without a wave, one flat column is
    // enough.
    const float wanted = wave > 0 ? std::trunc(ColumnsInWave / wave * width.Get()) : 1;
    // Clamped before the cast, as a tiny wave could exceed the range of int. The lower limit keeps
    // the step finite when the width is less than a tenth of a wave.
    const auto count = static_cast<int>(std::clamp(wanted, 1.0f, MostColumns));
    const float step = width.Get() / static_cast<float>(count);
    const auto getX = [&](int column) { return static_cast<float>(column) * step; };
    const auto getZ = [&](int column) {
        // The sine repeats after twice the wave, so one wave is a single fold, forwards or back.
        return wave > 0 ? 0.2f * wave * std::sin(std::numbers::pi_v<float> / wave * getX(column)) : 0;
    };
    const auto getNormal = [&](int column) { // as steep as between its neighbours
        return Vector3f{getZ(column - 1) - getZ(column + 1), 0, 2 * step}.GetNormalized();
    };
    const float top = height.Get() / 2;
    const auto getPoint = [&](int column, float y) {
        return Vector3f{getX(column) - width.Get() / 2, y, getZ(column)};
    };
    const auto isCrest = [&](int column) {
        // Strict on one side only, so that two equally high neighbours yield one line. In the
        // example above, columns 5 and 25 are crests.
        return getZ(column) >= getZ(column - 1) && getZ(column) > getZ(column + 1);
    };
    // Outlines are the cloth's edges and the folds that come forwards.
    for (int column = 0; column < count; ++column) {
        const int next = column + 1;
        const Vector3f normals[] = {getNormal(column), getNormal(next)};
        const float x[] = {getX(column), getX(next)};
        // Bit 0 is the bottom edge; bit 1, the right side, is set for the last column alone.
        builder.AddTriangle({{getPoint(column, -top), getPoint(next, -top), getPoint(next, top)},
                             {normals[0], normals[1], normals[1]}},
                            {{x[0], 0}, {x[1], 0}, {x[1], 2 * top}}, next == count ? 0b011 : 0b001);
        // Here bit 1 is the top edge and bit 2 the left side. The diagonal is left unmarked in
        // both triangles.
        builder.AddTriangle({{getPoint(column, -top), getPoint(next, top), getPoint(column, top)},
                             {normals[0], normals[1], normals[0]}},
                            {{x[0], 0}, {x[1], 2 * top}, {x[0], 2 * top}},
                            column == 0 || isCrest(column) ? 0b110 : 0b010);
    }
}

} // namespace Model::Wizards
