/*
 * Builds cylinders, alters their normals, edge flags or chord segments, and checks how their edges
 * are split between two results. FindOutlines gives the edges that are drawn as fixed lines, while
 * SmoothEdges gives those between strips that pass for round, and its Find has to run before Get.
 * The table holds both counts for each shape.
 */
#include "UI/Gx/Scene/SmoothEdges.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <gtest/gtest.h>

#include <functional>

using namespace UI::Gx;
using Model::Base::BodyModel;
using Model::Base::BodyModelBuilder;

TEST(SmoothEdgesTest, HaveNoOutlinesOnPipes) {
    // Each flat strip of a column is marked, as some projects store them.
    const auto keep = [](BodyModel&) {};
    const auto makeFlat = [](BodyModel& model) {
        for (uint32_t i = 0; i < model.positions.GetCount(); ++i) {
            // Corners come in threes without an index list, so i / 3 * 3 is the first corner of
            // the triangle: for i = 7 it's 6.
            const auto* const corners = &model.positions[i / 3 * 3];
            model.normals[i] = (corners[1] - corners[0]).Cross(corners[2] - corners[0]).GetNormalized();
        }
    };
    const auto unmarkOne = [](BodyModel& model) { // It lies between the first two strips.
        for (uint32_t i = 0; i < model.positions.GetCount(); ++i) {
            // The flag of a corner belongs to the edge towards the next one, and the third corner
            // leads back to the first: 4 goes to 5, but 5 to 3.
            const uint32_t next = i % 3 == 2 ? i - 2 : i + 1;
            const auto isThere = [&](uint32_t corner) {
                // Height is left out, so both ends of the upright through corner 4 match, in both
                // strips that share it. That takes two outlines from 128 and leaves one round
                // edge.
                return std::abs(model.positions[corner].x - model.positions[4].x) < 1e-4f &&
                       std::abs(model.positions[corner].z - model.positions[4].z) < 1e-4f;
            };
            if (isThere(i) && isThere(next))
                model.edgeFlags[i] = 0;
        }
    };
    const auto makeTruss = [](BodyModel& model) { model.chordSegments.Add({}); };
    const struct {
        const char* name;
        uint32_t sides;
        std::function<void(BodyModel&)> change;
        uint32_t uprights; ///< outlines; each strip has its own two
        uint32_t round;
    } cases[] = {
        {"an edged column", 8, keep, 16, 0},
        {"a brace", 8, makeTruss, 0, 8},
        {"a pipe", 9, keep, 0, 9},
        {"a fine one", 64, keep, 0, 64},
        {"one with facets", 64, makeFlat, 128, 0},
        {"one whose marks were chosen", 64, unmarkOne, 126, 1},
    };
    for (const auto& [name, sides, change, uprights, round] : cases) {
        BodyModelBuilder builder;
        builder.AddCylinder({.end = {0, 3, 0}, .startDiameter = 1, .endDiameter = 1, .segmentCount = sides});
        change(builder.GetModel());
        const auto mesh = builder.Finish();
        uint32_t found = 0;
        uint32_t rims = 0;
        // The ends of an upright differ in y by far more than 1, those of a rim not at all.
        for (const auto& [a, b] : FindOutlines(*mesh))
            ++(std::abs(mesh->positions[a].y - mesh->positions[b].y) < 1 ? rims : found);
        EXPECT_EQ(found, uprights) << name;
        EXPECT_EQ(rims, 2 * sides) << name;
        SmoothEdges edges(*mesh);
        edges.Find();
        EXPECT_EQ(edges.Get().size(), round) << name;
    }
}
