/*
 * Creates sample trusses that vary the type, arc, endings, bracings and junctions, and two more as
 * the rig of the demo. They all start in AddTruss, and the caller then sets what it wants to vary.
 * The theme brings no materials of its own, so the "Plaster" that AddSections looks up must
 * already be in the project; Statics.cpp adds one of that name.
 */
#include "Core/Types/StringFormatter.h"
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Trusses/Truss.h"

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Type = TrussShape::Type;

namespace {

// AddSections and AddArcs both go through this list, so a type added here turns up in both rows,
// and its place here decides its place there.
constexpr Type Sections[] = {Type::Tube,       Type::TwoChords,         Type::ThreeChords,
                             Type::FourChords, Type::SingleChordInside, Type::SingleChordOutside,
                             Type::ClosePair};

// The name carries the number of the type, such as "Type 301" for the first junction, so that a
// sample can be told from its neighbours.
Truss& AddTruss(Builder& builder, Type type) {
    auto& truss = builder.AddObject<Truss>();
    truss.type.Set(type, false);
    truss.name.Set(Core::Types::Format(U"Type {0}", static_cast<uint32_t>(type)), false);
    truss.sectionLength.Set(truss.sectionLength.Get(), false); // The type alone doesn't change the mesh.
    return truss;
}

/// One for the moving heads, one for the wash lights.
void AddRig(Builder& builder) {
    const std::pair<Core::Types::String, Matrix4f> trusses[] = {
        {U"T1", Matrix4f::CreateTranslation(0, 6.2f, -2.5f)}, {U"T2", Matrix4f::CreateTranslation(0, 5, 3)}};
    for (const auto& [unit, place] : trusses) {
        Truss& truss = AddTruss(builder, Type::FourChords);
        truss.sectionLength.Set(6, false);
        truss.unit.Set(unit, false);
        truss.layer.Set(builder.project->layers.At(0), false);
        truss.SetTransformation(place, false);
        // Where other things leave room for it
        truss.annotation->plotSectionTransformation.Set(Matrix4f::CreateTranslation(0, 0.3f, 0), false);
        if (unit == U"T2")
            truss.annotation->plotTopTransformation.Set(Matrix4f::CreateTranslation(-3.6f, 0, 0), false);
    }
}

void AddSections(Builder& builder) {
    for (const Type type : Sections)
        AddTruss(builder, type).showDimensions.Set(true, false);
    Truss& painted = AddTruss(builder, Type::FourChords);
    painted.material.material.Set(builder.FindMaterial(U"Plaster").Clone(builder.project.get()), false);
}

void AddArcs(Builder& builder) {
    for (const Type type : Sections) {
        // The close pair gets no arc, which leaves six of the seven sections.
        if (type != Type::ClosePair)
            AddTruss(builder, type).circleAngle.Set(90, false);
    }
}

void AddEndings(Builder& builder) {
    // The loop counts from 0 up to and including EdgePlates. It relies on that being the last
    // value and on there being no gaps before it; an ending added after it would be left out.
    for (uint32_t i = 0; i <= static_cast<uint32_t>(TrussShape::Endings::EdgePlates); ++i) {
        Truss& truss = AddTruss(builder, Type::FourChords);
        truss.endings.Set(static_cast<TrussShape::Endings>(i), false);
        truss.sectionLength.Set(1, false);
    }
}

void AddBracings(Builder& builder) {
    // None has to stay the last value here, for the same reason as EdgePlates above. All three
    // sides get the same pattern, so one truss shows one pattern.
    for (uint32_t i = 0; i <= static_cast<uint32_t>(TrussShape::Bracings::None); ++i) {
        Truss& truss = AddTruss(builder, Type::FourChords);
        const auto pattern = static_cast<TrussShape::Bracings>(i);
        truss.verticalBracings.Set(pattern, false);
        truss.topBracings.Set(pattern, false);
        truss.bottomBracings.Set(pattern, false);
    }
}

// Both bounds are included, so <301, 309> makes nine trusses. The numbers are cast to Type
// unchecked, so a range must hold nothing but existing types, which is why the theme has one row
// for each block of them.
template <uint32_t First, uint32_t Last>
void AddJunctions(Builder& builder) {
    for (uint32_t type = First; type <= Last; ++type) {
        Truss& truss = AddTruss(builder, static_cast<Type>(type));
        // All six lengths are set whatever the type is, so the loop needs no knowledge of which
        // arms a junction has.
        for (const auto arm : {&Truss::arm1Length, &Truss::arm2Length, &Truss::arm3Length, &Truss::arm4Length,
                               &Truss::arm5Length, &Truss::arm6Length})
            (truss.*arm).Set(0.5f, false);
        truss.sectionLength.Set(0.7f, false); // Of the two corners
        truss.circleAngle.Set(90, false);
    }
}

} // namespace

const Theme Trusses{
    .addToDemo = AddRig,
    .rows = {{"trusses",
              {230000016, 240000011, 240000019, 2019000007, 2019001001, 2022000009, 2022000010, 2024000006},
              AddSections},
             {"arcs", {220000020}, AddArcs},
             {"endings", {240000011}, AddEndings},
             {"bracings", {240000011}, AddBracings},
             {"junctions300", {2019000010}, AddJunctions<301, 309>},
             {"junctions350", {2019000010}, AddJunctions<351, 353>},
             {"junctions400", {2019000010}, AddJunctions<401, 408>},
             {"junctions500", {2019000010}, AddJunctions<501, 511>}},
};
