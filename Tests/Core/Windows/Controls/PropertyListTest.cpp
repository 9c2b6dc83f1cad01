/*
 * Works on a list of one heading and three properties with the keyboard and the mouse, and checks
 * which of them open an editor, where the editor stands and when its text becomes the value. The
 * fixture is also the handler and owns two of the properties, so the windows must end before it
 * does. The editor takes the focus inside the list box, and the tests recognise it by that.
 */
#include "Core/Windows/Controls/PropertyList.h"

#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringProperty.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/ListBox.h"

namespace Core::Windows::Controls {

namespace ListBox = Platform::Controls::ListBox;
using Platform::Drawing::Rect;
using Platform::Windows::GetFocus;
using Platform::Windows::Key;
using namespace Types;

namespace {

class PropertyLists : public WindowFixture, protected PropertyListHandler {
protected:
    // Makes row 0 the heading, row 1 the station, row 2 the universes and row 3 the address. The
    // tests count their key presses by this order.
    PropertyLists() {
        list->Move({}, {200, 150});
        list->AddHeading(U"Network");
        list->AddProperty(name);
        list->AddProperty(std::make_unique<IntProperty>(U"Universes", 16, 0, 0, nullptr, true));
        list->AddProperty(address);
        Settle();
        list->SetFocus();
    }
    ~PropertyLists() override { system.reset(); }

    void OnPropertySelected(PropertyList&, Property* property) override {
        selected += (property ? property->GetName() : String(U"heading")).ToStdString() + " ";
    }

    // The focus is within the list box but not on it, so it must be in an editor there.
    bool IsEditing() const { return GetFocus() != box && WindowHandle(box).HasFocus(); }
    int GetContentWidth() const { return ListBox::GetRowPlace(box, 0).Width(); }

    Window* window = Open(0, {}, {300, 200});
    StringProperty name{U"Station", U"Front"};
    IPAddressProperty address{U"Multicast IP address", 0xEED20A01};
    // The order of these members matters: the list needs the window, and the box is looked up
    // among the children of the list.
    PropertyList* list = PropertyList::Create(*window, this);
    Platform::Windows::Handle box = Platform::Windows::GetChildren(list->GetHandle()).front();
    std::string selected;
};

} // namespace

TEST_F(PropertyLists, EditWhatCanBeEdited) {
    EXPECT_EQ(ListBox::GetSelection(box), 1) << "the first property";
    Press(Key::Up);
    Press(Key::Enter);
    EXPECT_FALSE(IsEditing());
    Press(Key::Down);
    Press(Key::Down);
    Press(Key::Enter);
    EXPECT_FALSE(IsEditing());
    Press(Key::Down);
    // The selection of the first property at the start isn't told, only the moves that followed.
    EXPECT_EQ(selected, "heading Station Universes Multicast IP address ");

    Press(Key::Enter);
    EXPECT_TRUE(IsEditing());
    Type(U"10.0.0");
    Press(Key::Enter);
    EXPECT_TRUE(IsEditing()) << "no address yet";
    // Puts the caret at the end, so that the last part is added to the text that was kept.
    Press(Key::End);
    Type(U".7");
    Press(Key::Enter);
    EXPECT_FALSE(IsEditing());
    // The first number of the address is the highest byte: 10 gives 0x0A, and the 7 at the end is
    // the lowest.
    EXPECT_EQ(address.GetValue(), 0x0A000007u);
}

TEST_F(PropertyLists, EditInsideTheVisiblePartAndWidenForTheValue) {
    const int width = GetContentWidth();
    ASSERT_GT(width, WindowHandle(box).GetClientSize().x);
    Press(Key::Enter);
    const auto getEditor = [&] { return Platform::Windows::GetPlace(GetFocus()); };
    const Rect whole = getEditor();
    // The row is wider than the box, yet the editor ends at the visible edge.
    EXPECT_EQ(whole.right, WindowHandle(box).GetClientSize().x);
    EXPECT_GT(whole.Width(), 50) << "scrolled to it";
    Type(U"A name that is longer than all values so far");
    Press(Key::Enter);
    EXPECT_GT(GetContentWidth(), width + 100);

    ListBox::Scroll(box, {1000, 0});
    ASSERT_LT(ListBox::GetRowPlace(box, 1).left, -150);
    Press(Key::Enter);
    // The row begins more than 150 pixels left of the view, so the editor is cut at 0.
    EXPECT_EQ(getEditor().left, 0);
    EXPECT_EQ(getEditor().right, WindowHandle(box).GetClientSize().x);
    ListBox::Scroll(box, {-10, 0});
    EXPECT_FALSE(IsEditing());

    name.SetValue(U"Short");
    Settle();
    EXPECT_EQ(GetContentWidth(), width) << "changed from elsewhere";

    // Scrolling confirms the text, and the handler then closes the window while the list is still
    // scrolling.
    ClosingHandler closing(*window);
    name.AddHandler(closing);
    Press(Key::Enter);
    Type(U"Other");
    ListBox::Scroll(box, {-10, 0});
    EXPECT_FALSE(closing.window.Exists());
}

TEST_F(PropertyLists, LeaveTheFocusWhereTheUserPutsIt) {
    EditBox* const other = EditBox::Create(*window, nullptr);
    other->Move({0, 160}, {100, 24});
    Press(Key::Enter);
    Type(U"Back");
    const Rect place = PlaceOf(*other);
    // The click takes the focus, which confirms the text. The list must not take the focus back
    // afterwards.
    display->Click(place.Centre());
    Settle();
    EXPECT_EQ(name.GetValue(), String(U"Back"));
    EXPECT_EQ(GetFocus(), other->GetHandle());

    list->SetFocus();
    Press(Key::Enter);
    Type(U"Lost");
    // The list goes with an open editor. The property lives on and must not tell the list of its
    // next value.
    list->Destroy();
    Settle();
    name.SetValue(U"Without a list");
}

} // namespace Core::Windows::Controls
