/*
 * Runs each edit of a table on a demo project and checks that it is one step of undo. SelectSome
 * makes a random selection, the edit changes the project, and GetBytes turns the project into
 * bytes before and after, so that the results of undo and redo can be compared with them. The
 * edits share one project; each attempt ends with an undo, so the next one starts from the same
 * content. An edit has to change something at least once within 50 attempts.
 */
#include "Core/RandomGenerator.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/Commands.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Copies/Duplicate.h"
#include "Model/Operations/Copies/ReplaceOperation.h"
#include "Model/Operations/Fixtures/EquipOperation.h"
#include "Model/Operations/Geometry/ReworkMeshOperation.h"
#include "Model/Operations/Geometry/SplitOperation.h"
#include "Model/Operations/Materials/MaterialMappingOperation.h"
#include "Model/Operations/Materials/SetMaterialOperation.h"
#include "Model/Operations/Placement/AlignOperation.h"
#include "Model/Operations/Placement/MirrorOperation.h"
#include "Model/Operations/Placement/SpreadEvenOperation.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "Model/Operations/Selection/AssignOperation.h"
#include "Model/Operations/Selection/NumberOperation.h"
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

// The project as it would be stored in the newest version. The machine is fixed at 0, so two
// writes of the same content don't differ by it.
Bytes GetBytes(const Project& project) {
    Base::ProjectSerializationContext context(Base::ProjectStream::NewestVersion);
    context.machine = 0;
    const ProjectFileWriter::Bytes bytes = ProjectFileWriter::GetBytes(project, context);
    return {bytes.begin(), bytes.end()};
}

const Matrix4f Turned = Matrix4f::CreateRotation({0, 1, 0}, 0.5f) * Matrix4f::CreateTranslation(1, 2, 3);

// The name appears in the message of a failed check. However many operations run calls, it has to
// leave no more than one step of undo.
struct Edit {
    const char* name;
    std::function<void(Project&)> run;
};

// An edit of several operations needs a transaction around them, as in "equip", so that they
// become one step. An edit may do nothing with some selections, as long as another selection makes
// it act.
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
    {"add to a group",
     [](Project& project) {
         // Takes the first group and returns at once, so the loop doesn't go on over a list that
         // may have changed. Without a group nothing happens.
         for (Object* const object : project.objects) {
             if (object->GetKind() == Object::Kind::Group)
                 return Base::Selection::AddToGroup(project, static_cast<Base::Group&>(*object));
         }
     }},
    {"ungroup", [](Project& project) { Base::Selection::Ungroup(project); }},
    {"remove from groups", [](Project& project) { Base::Selection::RemoveFromGroups(project); }},
    {"replace",
     [](Project& project) {
         // The sample lives only until the edit returns, while the result stays in the project for
         // undo and redo, so the operation has to copy it. Null leaves an object as it is.
         const Base::MotionFixture sample(&project);
         ReplaceOperation::Run(
             project, [&sample](const Object& old) { return old.selected.Get() ? &sample : nullptr; });
     }},
    {"replace lamps",
     [](Project& project) {
         const auto sample =
             Base::LightingFixture::Create(&project, Base::LightingFixture::FixtureTypes::Conventional);
         ReplaceOperation::Run(
             project, [&sample](const Object& old) { return old.selected.Get() ? sample.get() : nullptr; });
     }},
    {"number",
     [](Project& project) {
         NumberOperation::Sequence sequence{.number = 1000};
         NumberOperation::NumberUnits(project, sequence);
     }},
    {"equip",
     [](Project& project) {
         // Holds the changes below together; as separate steps they would need more than the
         // single undo that the test allows.
         const Base::DocumentWriteTransactionLock transaction(&project);
         const EquipOperation equip(project, Base::FilterMode::Selected);
         const auto yoke =
             Base::LightingFixture::Create(&project, Base::LightingFixture::FixtureTypes::MovingYoke);
         equip.SetPlotSymbol(Base::PlotSymbol(&project, 7));
         equip.AddGobo(Base::Gobo(&project));
         equip.MountAccessories([&yoke](const Base::LightingFixture&) { return yoke.get(); }, true);
     }},
    {"set layer",
     [](Project& project) { AssignOperation::SetLayer(project, Base::FilterMode::Selected, nullptr); }},
    {"set motion fixture",
     [](Project& project) {
         // Each hit overwrites the one before, so this ends as the last motion fixture that the
         // visitor meets, or null.
         Base::MotionFixture* fixture = nullptr;
         Base::Selection::ObjectVisitor([&fixture](Object& object) {
             if (object.GetTypeValue() == Base::TypeValue::MotionFixture)
                 fixture = static_cast<Base::MotionFixture*>(&object);
         }).VisitProject(project);
         AssignOperation::SetMotionFixture(project, Base::FilterMode::Selected, fixture);
     }},
    {"set material",
     [](Project& project) {
         // The temporary material lives to the end of this statement, which is after Run has
         // returned.
         SetMaterialOperation::Run(project, Base::FilterMode::Selected,
                                   std::make_unique<Base::Material>(&project).get());
     }},
    {"map material",
     [](Project& project) { MaterialMappingOperation(project).SetTransformation(Turned, false); }},
    {"split measures",
     [](Project& project) {
         const Base::DocumentWriteTransactionLock transaction(&project);
         // Drops the random selection and selects the first handle of each measure instead, in one
         // transaction with the split.
         Base::Selection::SetVisitor(transaction, false, true).VisitProject(project);
         Base::Selection::ObjectVisitor([&transaction](Object& object) {
             if (object.GetKind() == Object::Kind::Measure)
                 static_cast<Base::Measure&>(object).handles.At(0)->SetSelected(transaction, true, false);
         }).VisitProject(project);
         SplitOperation::Run(project);
     }},
    {"refine edges", [](Project& project) { ReworkMeshOperation::RefineEdges(project); }},
    {"lines to pipes", [](Project& project) { ReworkMeshOperation::ConvertLinesToPipes(project); }},
    {"remove frames",
     [](Project& project) { EquipOperation(project, Base::FilterMode::Selected).RemoveFrames({}); }},
    {"delete", [](Project& project) { Base::Selection::Delete(project); }},
};

/// With all its parts, or some of them.
void SelectSome(Project& project, Core::RandomGenerator& random) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    Base::Selection::SetVisitor clear(transaction, false, true);
    Base::Selection::SetVisitor select(transaction, true, true);
    clear.VisitProject(project);
    // About one object in two is selected, with all its parts. Half of the selected groups then
    // lose members again, each with a chance of one in two, which gives groups that are selected
    // only in part.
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
    // Without shuffling, the seed is 0, so plain runs repeat the same selections.
    Core::RandomGenerator random(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    const auto project = DemoProjects::CreateCollection(DemoProjects::GetRows());
    DocumentUndo& undo = project->GetUndo();
    Base::BodyModelBuilder builder;
    // A body with a single line gives "lines to pipes" something to convert.
    builder.GetModel().lines.Add({{0, 0, 0}, {0, 3, 0}});
    auto drawing = std::make_unique<Base::Static>(project.get());
    drawing->body->model.Set(Base::StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()),
                             false);
    project->objects.Append(std::move(drawing));
    for (const Edit& edit : Edits) {
        SCOPED_TRACE(edit.name);
        bool hasChanged = false;
        for (int attempt = 0; attempt < 50 && !hasChanged;
             ++attempt) { // Some need groups among the selected.
            SelectSome(*project, random);
            // Selecting may leave a step of its own; it is cleared so that only the steps of the
            // edit count.
            undo.Clear();
            const Bytes before = GetBytes(*project);
            edit.run(*project);
            const Bytes after = GetBytes(*project);
            hasChanged = after != before;
            // A change without a step of undo fails here; an attempt that changes nothing may
            // leave none.
            EXPECT_TRUE(undo.CanUndo() || !hasChanged);
            undo.Undo();
            // A step that is still left means that the edit was split into several.
            EXPECT_FALSE(undo.CanUndo());
            EXPECT_TRUE(GetBytes(*project) == before);
            undo.Redo();
            EXPECT_TRUE(GetBytes(*project) == after);
            undo.Undo();
            EXPECT_TRUE(GetBytes(*project) == before);
        }
        // An edit that changed nothing in all its attempts would pass the checks above without
        // proving anything.
        EXPECT_TRUE(hasChanged);
    }
}

} // namespace
} // namespace Model::Operations
