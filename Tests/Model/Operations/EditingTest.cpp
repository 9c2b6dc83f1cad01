#include "Core/RandomGenerator.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Selection/Commands.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Copies/Duplicate.h"
#include "Model/Operations/Placement/AlignOperation.h"
#include "Model/Operations/Placement/MirrorOperation.h"
#include "Model/Operations/Placement/SpreadEvenOperation.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "ProjectFileWriter.h"

#include <gtest/gtest.h>

#include <functional>
#include <numbers>

namespace Model::Operations {
namespace {

using Base::DocumentUndo;
using Base::Object;
using Base::PlotSpace;
using Base::Project;
using Core::Types::Composite::Matrix4f;
using Bytes = std::vector<uint8_t>;

Bytes GetBytes(const Project& project) {
    Base::ProjectSerializationContext context(Base::ProjectStream::NewestVersion);
    context.machine = 0;
    const ProjectFileWriter::Bytes bytes = ProjectFileWriter::GetBytes(project, context);
    return {bytes.begin(), bytes.end()};
}

const Matrix4f Turned = Matrix4f::CreateRotation({0, 1, 0}, 0.5f) * Matrix4f::CreateTranslation(1, 2, 3);

struct Edit {
    const char* name;
    std::function<void(Project&)> run;
};

const Edit Edits[] = {
    {"transform", [](Project& project) { TransformOperation::Run(project, {.matrix = Turned}); }},
    {"transform in a plan",
     [](Project& project) {
         TransformOperation::Run(
             project,
             {.space = PlotSpace::Top, .matrix = Turned, .mode = Object::TransformMode::AboutObject});
     }},
    {"align",
     [](Project& project) {
         AlignOperation::Run(project, {}, true, Axis::Y, AlignOperation::Side::Middle, PlotSpace::World);
     }},
    {"spread",
     [](Project& project) { SpreadEvenOperation::Run(project, {}, true, Axis::X, PlotSpace::World); }},
    {"mirror",
     [](Project& project) {
         MirrorOperation::Run(project, {1, 0, 0}, {1, 0, 0});
     }},
    {"duplicate",
     [](Project& project) {
         Duplicate(project, {.offset = {1, 0, 0}, .angles = {0, 30, 0}}, 2);
     }},
    {"group", [](Project& project) { Base::Selection::Group(project); }},
    {"ungroup", [](Project& project) { Base::Selection::Ungroup(project); }},
    {"remove from groups", [](Project& project) { Base::Selection::RemoveFromGroups(project); }},
    {"delete", [](Project& project) { Base::Selection::Delete(project); }},
};

/// With all its parts, or some of them.
void SelectSome(Project& project, Core::RandomGenerator& random) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    Base::Selection::SetVisitor clear(transaction, false, true);
    Base::Selection::SetVisitor select(transaction, true, true);
    clear.VisitProject(project);
    for (Object* const object : project.objects) {
        if (random.Next() % 2 == 0)
            continue;
        select.VisitObject(*object);
        if (object->GetKind() != Object::Kind::Group || random.Next() % 2 == 0)
            continue;
        for (Object* const member : static_cast<Base::Group*>(object)->members) {
            if (random.Next() % 2 == 0)
                clear.VisitObject(*member);
        }
    }
}

/// Every kind of object is among them. `--gtest_repeat` with `--gtest_shuffle` tries other selections.
TEST(Editing, EachEditIsOneStepOfUndo) {
    Core::RandomGenerator random(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    const auto project = DemoProjects::CreateCollection(DemoProjects::GetRows());
    DocumentUndo& undo = project->GetUndo();
    for (const Edit& edit : Edits) {
        SCOPED_TRACE(edit.name);
        bool hasChanged = false;
        for (int attempt = 0; attempt < 50 && !hasChanged;
             ++attempt) { // Some need groups among the selected.
            SelectSome(*project, random);
            undo.Clear();
            const Bytes before = GetBytes(*project);
            edit.run(*project);
            const Bytes after = GetBytes(*project);
            hasChanged = after != before;
            EXPECT_EQ(undo.CanUndo(), hasChanged);
            undo.Undo();
            EXPECT_FALSE(undo.CanUndo());
            EXPECT_TRUE(GetBytes(*project) == before);
            undo.Redo();
            EXPECT_TRUE(GetBytes(*project) == after);
            undo.Undo();
            EXPECT_TRUE(GetBytes(*project) == before);
        }
        EXPECT_TRUE(hasChanged);
    }
}

} // namespace
} // namespace Model::Operations
