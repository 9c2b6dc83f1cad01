/*
 * Edits, deletes, imports and exports the mapping regions of a project through their dialog, and
 * compares the whole list as one line of text. Run queues the steps and opens the dialog; the
 * steps click buttons, pick from a menu, and type into the table or the dialog of files. The
 * project has to stay as it was until button 1 confirms, and then change in a single step of undo.
 */
#include "UI/Dialogs/MappingRegionsDialog.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "TemporaryFolder.h"
#include "UI/Dialogs/EditingFixture.h"

namespace {

class MappingRegionDialogs : public EditingFixture {
protected:
    using String = Core::Types::String;
    // In this class, Add is the id of a button and hides the method of the fixture.
    enum Button : uint32_t { Add = 101, Delete, More };

    MappingRegionDialogs() {
        // The last name has a comma and quotes, which an export has to write so that the import
        // can read them back.
        for (const String& name : {String(U"A"), String(U"B"), String(U"C, \"quoted\"")}) {
            auto region = std::make_unique<Model::Base::MappingRegion>(project.get());
            region->name.Store(name);
            // A new region is 1920 wide, so this tells these from one that was just added.
            region->width.Store(640);
            project->mappingRegions.AppendWithoutUndo(std::move(region));
        }
    }

    /// In the order of the list.
    std::string GetRegions() const {
        std::string text;
        for (const Model::Base::MappingRegion* const region : project->mappingRegions)
            text += Core::Types::Format(U"{0} {1}x{2} {3},{4} {5}x{6}; ", region->name.Get(),
                                        region->resolutionWidth.Get(), region->resolutionHeight.Get(),
                                        region->xOffset.Get(), region->yOffset.Get(), region->width.Get(),
                                        region->height.Get())
                        .ToStdString();
        return text;
    }
    void Run(std::vector<std::function<void()>> steps) {
        Play(std::move(steps));
        UI::Dialogs::MappingRegionsDialog::Run({}, *project);
    }
    /// One of those below the table, and then something in its menu.
    std::function<void()> Click(uint32_t id, std::vector<Key> keys = {}) {
        return [this, id, keys] {
            // Looks among the dialog's own children first, and then one level deeper, for buttons
            // that sit inside another control.
            Platform::Windows::Handle button = Platform::Windows::FindChild(GetLast(), id);
            for (const auto child : Platform::Windows::GetChildren(GetLast()))
                if (!button)
                    button = Platform::Windows::FindChild(child, id);
            const auto place = Core::Windows::WindowHandle(button).ToScreen({5, 5});
            display->Click({place.x, place.y});
            for (const Key key : keys)
                display->Press(key);
        };
    }
    /// Into the dialog of files, or an editor in the table.
    std::function<void()> Enter(const std::string& text) {
        // Keeps a copy of the text, as the argument may be a temporary such as a path just put
        // together.
        return [this, text] {
            TypeInstead(String::FromUtf8(text).GetView());
            // Unlike Hit, this sends the character along with the key.
            display->Press(Key::Enter, 0, U"\r");
        };
    }

    const TemporaryFolder folder;
    // Home goes to the first row, and End with Shift extends the selection to the last.
    const std::function<void()> selectAll = [this] {
        display->Press(Key::Home);
        display->Press(Key::End, Platform::Windows::ModifierShift);
    };
};

const std::string Before =
    "A 1920x1080 0,0 640x1080; B 1920x1080 0,0 640x1080; C, \"quoted\" 1920x1080 0,0 640x1080; ";

TEST_F(MappingRegionDialogs, ChangeTheProjectInOneStep) {
    ASSERT_EQ(GetRegions(), Before);
    Run({Hit(Key::Home), Click(Delete), Hit(Key::Escape)});
    EXPECT_EQ(GetRegions(), Before);
    EXPECT_FALSE(project->GetUndo().CanUndo());

    // A is deleted, B is now the first and becomes Z, and a new region without a name goes to the
    // end. One undo has to bring back all of it.
    Run({Hit(Key::Home), Click(Delete), Hit(Key::Home), Hit(Key::Enter), Enter("Z"), Click(Add), Click(1)});
    EXPECT_EQ(GetRegions(), "Z 1920x1080 0,0 640x1080; C, \"quoted\" 1920x1080 0,0 640x1080; "
                            " 1920x1080 0,0 1920x1080; ");
    project->GetUndo().Undo();
    EXPECT_EQ(GetRegions(), Before);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(MappingRegionDialogs, SetNumbersOfSeveralRegionsAtOnce) {
    std::vector<std::function<void()>> steps{selectAll};
    // The columns before it are the name, two for the resolution and two for the offset. What is
    // typed there goes to the three selected rows.
    steps.insert(steps.end(), 5, Hit(Key::Right)); // to the width
    steps.insert(steps.end(), {Hit(Key::Enter), Enter("320"), Click(1)});
    Run(steps);
    for (const Model::Base::MappingRegion* const region : project->mappingRegions)
        EXPECT_EQ(region->width.Get(), 320);
}

TEST_F(MappingRegionDialogs, GoToFilesAndComeBack) {
    // Import stands right above export in the menu, so one more Down makes the difference.
    const std::vector<Key> importing{Key::Down, Key::Down, Key::Enter};
    const std::vector<Key> exporting{Key::Down, Key::Down, Key::Down, Key::Enter};
    const auto closing = [] {}; // the last frame of another dialog
    // Exports the three regions, deletes them and imports them again, which has to give the same
    // text as before.
    Run({selectAll, Click(More, exporting), Enter(folder / "regions.csv"), closing, Click(Delete),
         Click(More, importing), Enter(folder / "regions.csv"), closing, Click(1)});
    EXPECT_EQ(GetRegions(), Before);
    EXPECT_EQ(folder.Read("regions.csv").substr(0, 5), "Name,");
    EXPECT_TRUE(project->GetUndo().CanUndo()); // The regions are new ones.
    // Otherwise the step just confirmed would still be there when the failed import is checked for
    // leaving none.
    project->GetUndo().Clear();

    const std::string columns = "Name,Resolution Width,Resolution Height,X Offset,Y Offset,Width";
    // Without the column for the height, the file is refused.
    const std::string narrow = folder.Write("narrow.csv", columns);
    const std::string partial = folder.Write("partial.csv", columns + ",Height\nD,-1,720,-5,7,0,0\n");
    const auto enterAndReadError = [&] {
        // Makes the step and runs it at once, so that the message about the error is closed within
        // the same step.
        Enter(narrow)();
        display->Press(Key::Enter);
    };
    Run({Click(More, importing), enterAndReadError, closing, Click(1)});
    EXPECT_EQ(GetRegions(), Before);
    EXPECT_FALSE(project->GetUndo().CanUndo());
    Run({Click(More, importing), Enter(partial), closing, Click(1)});
    // Imported regions go to the end. Values out of range are replaced: -1 becomes 1920, -5
    // becomes 0, and the size of 0 by 0 becomes 1920 by 1080. The valid 720 and 7 are kept.
    EXPECT_EQ(GetRegions(), Before + "D 1920x720 0,7 1920x1080; ");
}

} // namespace
