/*
 * Gives the tests of editing dialogs a project with selected boxes, views switched to plots, and
 * steps that type into the dialog that is open. A test adds boxes, queues its steps with Play,
 * runs the dialog and then compares the places. Boxes are added without undo, so what can be
 * undone afterwards comes from the dialog.
 */
#pragma once

#include "Core/Windows/WindowFixture.h"
#include "DemoProject/Builder.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "UI/Dialogs/EditedView.h"

#include <gtest/gtest.h>

/// Selected boxes, as a plot shows them from one side, and a user who fills the fields of dialogs.
class EditingFixture : public Core::Windows::WindowFixture {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Key = Platform::Windows::Key;
    using SimulatorView = Model::Base::SimulatorView;
    using Static = Model::Base::Static;

    static std::unique_ptr<Model::Base::Project> MakeProject() {
        auto made = Model::Base::Project::Create();
        made->CreateDefaultViews();
        for (SimulatorView* const view : made->views)
            view->type.Store(SimulatorView::Types::Plot);
        return made;
    }

    Static& AddBox(const Vector3f& place, const Vector3f& size = {1, 1, 1}) {
        return Add(Builder::MakeBox(*project, size, Matrix4f::CreateTranslation(place)));
    }
    template <typename T>
    T& Add(std::unique_ptr<T> object) {
        // The cast isn't checked at run time. It holds because the object that was just handed
        // over is a T.
        auto& added = static_cast<T&>(*project->objects.AppendWithoutUndo(std::move(object)));
        const Model::Base::DocumentWriteTransactionLock transaction(project.get());
        added.SetSelected(transaction, true, true);
        return added;
    }
    // In the order of the project's list. How an object is turned doesn't show here.
    std::vector<Vector3f> GetPlaces() const {
        std::vector<Vector3f> places;
        for (const Model::Base::Object* const object : project->objects)
            places.push_back(object->GetTransformation().GetTranslation());
        return places;
    }
    void ExpectPlaces(const std::vector<Vector3f>& expected) const {
        const std::vector<Vector3f> places = GetPlaces();
        // The loop indexes both lists, so different counts end this method. The test that called
        // it goes on.
        ASSERT_EQ(places.size(), expected.size());
        for (size_t i = 0; i < places.size(); ++i)
            EXPECT_LT((places[i] - expected[i]).GetLength(), 1e-4f)
                << i << ": " << places[i].x << ' ' << places[i].y << ' ' << places[i].z;
    }
    /// What the dialog has done is the only step.
    void ExpectUndoTo(const std::vector<Vector3f>& expected) {
        // This really takes the step back, so a test can go on with its next case from here.
        project->GetUndo().Undo();
        ExpectPlaces(expected);
        EXPECT_FALSE(project->GetUndo().CanUndo());
    }

    /// Fills the field that has the focus, and goes to the next one. Null leaves it as it is.
    std::function<void()> Fill(const char32_t* text) {
        // The step keeps the pointer and not a copy of the text, which therefore has to live until
        // the step runs, as literals do.
        return [this, text] {
            if (text)
                TypeInstead(text);
            display->Press(Key::Tab);
        };
    }
    std::function<void()> Hit(Key key) {
        return [this, key] { display->Press(key); };
    }
    /// One with a caption.
    static Core::Windows::WindowHandle FindButton(uint32_t id) {
        return Core::Windows::WindowHandle(Platform::Windows::FindChild(GetLast(), id));
    }

    // Has to stand before the views: members are initialised in this order, and the references
    // below point into the project.
    const std::unique_ptr<Model::Base::Project> project = MakeProject();
    SimulatorView& top = *project->views.At(0);
    SimulatorView& front = *project->views.At(1);
    SimulatorView& side = *project->views.At(2);
};
