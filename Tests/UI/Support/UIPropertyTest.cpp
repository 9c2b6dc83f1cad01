/*
 * Drives the cells of a property table with the keyboard and checks what they write to the
 * universes of a project. Three rows, one per universe, offer a text, a choice and a patch base. A
 * test opens the editor of a cell, types or presses keys, and reads the universe; it also changes
 * the universe directly and looks at the table. Settle stands between a change and the check
 * wherever the window has to catch up first.
 */
#include "Core/Phrases.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Core/Windows/WindowFixture.h"
#include "Model/Base/Project/Project.h"
#include "Platform/Controls/ComboBox.h"
#include "Platform/Controls/ListView.h"
#include "UI/Support/Tables/AlternativesUIProperty.h"
#include "UI/Support/Tables/PatchBaseUIProperty.h"
#include "UI/Support/Tables/PatchFormatter.h"
#include "UI/Support/Tables/StringUIProperty.h"

using namespace UI::Support;
using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Core::Types::String;
using Model::Base::DmxUniverse;
using Model::Base::Project;
using Platform::Windows::Key;
using PatchStyle = DmxUniverse::PatchStyle;

namespace {

// The values are also indexes into the cells of a row, so their order has to match the array in
// GetCell.
enum Column : int32_t { Name, Style, PatchBase };

struct UniverseRow : PropertyTableRow {
    UniverseRow(const WindowHandle& table, DmxUniverse& universe)
        : name(table, U"", universe.name),
          style(table, U"", universe.patchStyle,
                {{PatchStyle::Indexed, U"Indexed"}, {PatchStyle::Contiguous, U"Contiguous"}}),
          patchBase(table, U"", universe) {
        // The row listens to its cells, so that it learns of their changes.
        for (UIProperty* const cell : {GetCell(Name), GetCell(Style), GetCell(PatchBase)})
            cell->AddHandler(*this);
    }
    UIProperty* GetCell(int32_t column) const {
        const UIProperty* const cells[] = {&name, &style, &patchBase};
        return const_cast<UIProperty*>(cells[column]);
    }
    Core::Types::Property* GetProperty(int32_t column) const override { return GetCell(column); }

    StringUIProperty name;
    AlternativesUIProperty<PatchStyle> style;
    PatchBaseUIProperty patchBase;
};

class UIProperties : public WindowFixture {
protected:
    UIProperties() {
        // Phrases come out as their own keys, so a test can compare a shown text with a key such
        // as MixedValues.
        Core::SetPhraseSource([](const String&, const String& key) { return key; });
        table->Move({}, {300, 200});
        table->SetColumns(std::vector<PropertyTableColumn>(3, {U"Title", 100}), true);
        for (const String& name : {String(U"Stage"), String(U"House"), String(U"Video")}) {
            DmxUniverse& universe =
                *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
            universe.name.Store(name);
            // The count is read after the universe was added, so the three get the bases 1, 2 and
            // 3.
            universe.patchBase.Store(project->universes.GetCount());
            rows.push_back(table->AddRow(std::make_unique<UniverseRow>(*table, universe)));
        }
        Settle();
    }
    ~UIProperties() override {
        // Comes first, while the project still exists to whose universes the cells refer. The
        // phrase source is taken away only afterwards.
        system.reset();
        Core::SetPhraseSource(nullptr);
    }

    DmxUniverse& GetUniverse(uint32_t index) const { return *project->universes.At(index); }
    // Leaves the editor open for the keys that follow. The row is selected first, and the editor
    // can be relied on only after Settle.
    void Edit(const UniverseRow& row, int32_t column) {
        table->SelectRow(row);
        table->BeginEditCell(const_cast<UniverseRow&>(row), column);
        Settle();
        EXPECT_TRUE(IsEditing());
    }
    // The focus has to lie within the list but not on the list itself, which means that it is in
    // an editor inside it.
    bool IsEditing() const { return Platform::Windows::GetFocus() != list && WindowHandle(list).HasFocus(); }
    // Reads the row that is shown at the top, which depends on the sorting and need not be
    // rows[0].
    String GetFirstName() const {
        return static_cast<UniverseRow*>(
                   static_cast<PropertyTableRow*>(Platform::Controls::ListView::GetRow(list, 0)))
            ->name.GetText();
    }

    const std::unique_ptr<Project> project = Project::Create();
    Window* window = Open(0, {}, {320, 240});
    PropertyTable* table = PropertyTable::Create(*window, nullptr);
    const Platform::Windows::Handle list = Platform::Windows::GetChildren(table->GetHandle()).front();
    std::vector<UniverseRow*> rows;
};

TEST_F(UIProperties, ATextIsWrittenByEnterAndFollowsTheDocument) {
    Edit(*rows[0], Name);
    Type(U"Balcony");
    Press(Key::Escape);
    EXPECT_EQ(GetUniverse(0).name.Get(), String(U"Stage"));
    Edit(*rows[0], Name);
    Type(U"Balcony");
    Press(Key::Enter);
    EXPECT_EQ(GetUniverse(0).name.Get(), String(U"Balcony"));
    project->GetUndo().Undo();
    EXPECT_EQ(GetUniverse(0).name.Get(), String(U"Stage"));

    table->SortByColumn(Name);
    EXPECT_EQ(GetFirstName(), String(U"House"));
    // Changes the universe behind the table's back. The table has to sort again by itself, which
    // brings Attic before House.
    GetUniverse(2).name.Set(U"Attic", true);
    Settle();
    EXPECT_EQ(GetFirstName(), String(U"Attic"));

    // Under the open editor, too; what is typed there stays.
    Edit(*rows[2], Name);
    Type(U"Cel");
    GetUniverse(2).name.Set(U"Video", true);
    Settle();
    Type(U"lar");
    Press(Key::Escape);
    // Escape drops the typed text, so the name is Video and sorts last. Had Cellar been written,
    // it would stand at the top.
    EXPECT_EQ(GetFirstName(), String(U"House"));
}

TEST_F(UIProperties, APatchBaseMayLieBehindTheLastUniverse) {
    project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    GetUniverse(1).patchBase.Set(7, false);
    Edit(*rows[1], PatchBase);
    const auto box = Platform::Windows::GetFocus();
    // Four entries for the universes and a fifth for the base 7, which lies behind them and is
    // selected at index 4. One step up reaches index 3, the base 4.
    EXPECT_EQ(Platform::Controls::ComboBox::CountItems(box), 5);
    EXPECT_EQ(Platform::Controls::ComboBox::GetSelection(box), 4);
    Press(Key::Up);
    Press(Key::Enter);
    EXPECT_EQ(GetUniverse(1).patchBase.Get(), 4u);
}

TEST_F(UIProperties, AGroupTakesOneChoice) {
    GetUniverse(2).patchStyle.Store(PatchStyle::Contiguous);
    // The first cell now stands for three universes. As the last of them differs, it shows the
    // phrase for mixed values instead of a style.
    rows[0]->style.others = {&rows[1]->style, &rows[2]->style};
    const auto getStyles = [this] {
        return std::array{GetUniverse(0).patchStyle.Get(), GetUniverse(1).patchStyle.Get(),
                          GetUniverse(2).patchStyle.Get()};
    };
    const auto mixed = getStyles();
    EXPECT_EQ(rows[0]->style.GetShownText(), String(U"MixedValues"));
    Edit(*rows[0], Style);
    Press(Key::Escape);
    EXPECT_EQ(getStyles(), mixed);

    // Also the value that the first one has already.
    for (const PatchStyle style : {PatchStyle::Indexed, PatchStyle::Contiguous}) {
        Edit(*rows[0], Style);
        // Takes one press more than the value of the style, as the first Down only reaches the
        // first choice.
        for (int i = 0; i <= static_cast<int>(style); ++i)
            Press(Key::Down);
        Press(Key::Enter);
        EXPECT_EQ(getStyles(), (std::array{style, style, style}));
        EXPECT_EQ(rows[0]->style.GetShownText(), rows[1]->style.GetText());
        // A single undo brings back the styles of all three, so the choice was written as one
        // step.
        project->GetUndo().Undo();
        EXPECT_EQ(getStyles(), mixed);
    }
}

TEST_F(UIProperties, NoEditorOutlivesItsNode) {
    // Goes from column 2 down to 0 and removes the universe of the same index, so the rest keep
    // their indexes and rows[column] still fits. Without undo the universe is really destroyed
    // under the open editor.
    for (const int32_t column : {PatchBase, Style, Name}) {
        Edit(*rows[static_cast<size_t>(column)], column);
        project->universes.RemoveAtWithoutUndo(static_cast<uint32_t>(column));
        Settle();
        EXPECT_FALSE(IsEditing()) << column;
    }
    table->SortByColumn(PatchBase); // A pane may be late to remove the rows.
    table->SortByColumn(Name);
    window->Repaint();
    Settle();
}

TEST_F(UIProperties, AnAddressIsThatOfAChannelOfTheProject) {
    // The flag tells whether an empty address is valid. Otherwise the address needs the name of a
    // universe in the project, followed by a channel: House exists, Balcony does not.
    const PatchFormatter patched(*project, false);
    EXPECT_TRUE(patched.Validate(U"House.12"));
    EXPECT_FALSE(patched.Validate(U"Balcony.12"));
    EXPECT_FALSE(patched.Validate(U""));
    EXPECT_TRUE(PatchFormatter(*project, true).Validate(U""));
}

} // namespace
