/*
 * Checks that a drag keeps the objects selected when it began: later selections don't join it, and
 * removed objects drop out.
 */
#include "UI/Support/View/SelectablesDragAndDrop.h"

#include "Model/Base/Cameras/Camera.h"

#include <gtest/gtest.h>

using namespace Model::Base;

TEST(SelectablesDragAndDropTest, CarriesWhatIsSelectedAndStillThere) {
    const auto project = Project::Create();
    std::vector<Object*> objects;
    for (int i = 0; i < 5; ++i) {
        objects.push_back(project->objects.AppendWithoutUndo(std::make_unique<Camera>(project.get())));
        objects.back()->selected.Store(i != 1);
    }
    const UI::Support::SelectablesDragAndDrop drag(*project, 2, false);
    objects[1]->selected.Store(true);
    EXPECT_EQ(drag.GetObjects(), (std::vector{objects[0], objects[2], objects[3], objects[4]}));

    project->objects.RemoveAtWithoutUndo(2);
    // The same index again, but the list has closed up, so this takes objects[3] after objects[2].
    project->objects.RemoveAt(2);
    EXPECT_EQ(drag.GetObjects(), (std::vector{objects[0], objects[4]}));
}
