/*
 * Fills dialogs with a property table or a property list and brings them into the conditions that
 * the pictures need: several rows selected, a choice being edited, a list with the focus, a wrong
 * text in an edit box. The OnCreate methods store the table or list in a variable of the file, and
 * the pose functions read it there, so a page has to be filled before it is posed. Poses work
 * through selection, focus and key messages, and call shoot last, while that condition still
 * holds.
 */
#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"
#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/StringProperty.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Core/Windows/Controls/PropertyTableSectionRow.h"
#include "Gallery/DialogPage.h"

#include <vector>

namespace Gallery {

using namespace Core::Types;
using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Expression::Kind;
using Platform::Windows::Key;

namespace {

// Neither pointer owns anything. Each new page overwrites its own, so a pose works on the page
// that was filled last. The second table of TablePage is not kept here.
PropertyTable* table = nullptr;
PropertyList* list = nullptr;

// The value has to be one of 0 to 2, the numbers of the alternatives. Rows pass themselves as the
// handler, the list passes null.
std::unique_ptr<Property> MakeMode(PropertyHandler* handler, int32_t value) {
    auto mode = std::make_unique<AlternativesProperty>(U"Mode", value, handler);
    mode->AddAlternative(U"Basic", 0);
    mode->AddAlternative(U"Extended", 1);
    mode->AddAlternative(U"Pixel control, all cells", 2);
    return mode;
}

/// One property of each kind. Every fourth channel can't be changed.
class FixtureRow : public PropertyTableRow {
public:
    explicit FixtureRow(int32_t number) : id_(MakeId(number)) {
        const auto share = static_cast<float>(number);
        const auto step = static_cast<uint32_t>(number);
        // Kept in a local variable first, because the handler is added by a call of its own before
        // the vector takes the property over.
        auto height = std::make_unique<ExpressionProperty>(U"Height", Kind::Length, 6 - share / 4, 0.f, 0.f);
        height->AddHandler(*this);
        properties_.push_back(std::make_unique<StringProperty>(U"Name", Format(U"Spot {0}", number), this));
        // The limit of 512 is reached at number 21, where 1 + 24 * 21 is 505. The table stops at
        // 12, with channel 289. Numbers 2, 6 and 10 are the ones that can't be changed.
        properties_.push_back(
            std::make_unique<IntProperty>(U"Channel", 1 + 24 * number, 1, 512, this, number % 4 == 2));
        properties_.push_back(std::move(height));
        properties_.push_back(MakeMode(this, number % 3));
        properties_.push_back(std::make_unique<ColorProperty>(U"Colour", 0x9BFF00 + 0x3F1D * step));
        properties_.push_back(std::make_unique<IPAddressProperty>(U"Address", 0x0A000001 + step, this));
    }

    // The same number gives the same id each time, so the poses can find a row without keeping a
    // pointer to it.
    static Uuid MakeId(int32_t number) { return Uuid::CreateNameBased({}, static_cast<uint32_t>(number)); }
    Uuid GetId() const override { return id_; }
    Property* GetProperty(int32_t column) const override {
        return properties_[static_cast<size_t>(column)].get();
    }
    // All columns but the name can be edited for several rows at once.
    bool AllowsMultipleEdit(int32_t column) const override { return column > 0; }

private:
    Uuid id_;
    std::vector<std::unique_ptr<Property>> properties_;
};

class TablePage : public DialogPage {
public:
    bool OnCreate(Event&) override {
        table = PropertyTable::Create(*this, nullptr);
        table->SetColumns({{U"Name", 80},
                           {U"Channel", 60},
                           {U"Height", 70},
                           {U"Mode", 90},
                           {U"Colour", 60},
                           {U"Address", 80}},
                          true);
        for (int32_t number = 1; number <= 12; ++number)
            table->AddRow(std::make_unique<FixtureRow>(number));
        // Heights fall from 5.75 for fixture 1 to 3 for fixture 12, so the place of a row need not
        // follow its number. Poses therefore look rows up by id.
        table->SortByColumn(2);
        layout_.AddWindow(*table, {300, 150}, {1, 1});

        auto* const sections = PropertyTable::Create(*this, nullptr);
        sections->SetColumns({{U"Name", 160}, {U"Channel", 80}}, false);
        for (const char32_t* const title : {U"Front truss", U"Back truss"}) {
            sections->AddRow(std::make_unique<PropertyTableSectionRow>(String::FromUtf32(title)));
            // Both sections hold fixtures 1 and 2, so the same ids occur twice in this table.
            for (int32_t number = 1; number <= 2; ++number)
                sections->AddRow(std::make_unique<FixtureRow>(number));
        }
        sections->SelectRowsById({FixtureRow::MakeId(1)});
        layout_.AddWindow(*sections, {300, 130}, {1, 0});
        return true;
    }
};

class ListPage : public DialogPage {
public:
    bool OnCreate(Event&) override {
        list = PropertyList::Create(*this, nullptr);
        list->AddHeading(U"Network");
        list->AddProperty(std::make_unique<StringProperty>(U"Station", U"Front of house"));
        list->AddProperty(std::make_unique<IPAddressProperty>(U"Multicast IP address", 0xEED20A01));
        list->AddProperty(std::make_unique<IntProperty>(U"Port", 24002, 1, 65535));
        list->AddProperty(std::make_unique<IntProperty>(U"Universes in use", 16, 0, 0, nullptr, true));
        list->AddHeading(U"Drawing");
        list->AddProperty(
            std::make_unique<ExpressionProperty>(U"Rotation snap angle", Kind::Angle, 5.f, 0.1f, 45.f));
        list->AddProperty(std::make_unique<ColorProperty>(U"Grid colour", 0x9BFF00));
        list->AddProperty(MakeMode(nullptr, 1));
        layout_.AddWindow(*list, {300, 200}, {1, 1});
        return true;
    }
};

void Show() {
    WindowHandle(Platform::Windows::GetTopLevels().front()).Show();
}

// Sends only the key down message, straight to the window that has the focus. The focus must
// therefore be set before.
void Press(Key key) {
    Platform::Windows::Message message;
    message.code = Platform::Windows::Code::KeyDown;
    message.key = key;
    Platform::Windows::Send(Platform::Windows::GetFocus(), std::move(message));
}

// The number must be one of the table's 1 to 12, because the selected row is used without a check
// for null. The row still belongs to the table.
PropertyTableRow& SelectFixture(int32_t number) {
    table->SelectRowsById({FixtureRow::MakeId(number)});
    PropertyTableRow& row = *table->GetSelectedRow();
    table->SelectRow(row);
    return row;
}

/// Three rows selected, with the keys in the second column.
void PoseTable(const std::function<void()>& shoot) {
    Show();
    table->SetFocus();
    SelectFixture(8);
    // By height the neighbours are 10, 9, 8 and 7, at 3.5, 3.75, 4 and 4.25, so the selection has
    // a gap at 9. It also includes fixture 10, whose channel can't be changed.
    table->SelectRowsById({FixtureRow::MakeId(10), FixtureRow::MakeId(8), FixtureRow::MakeId(7)});
    Press(Key::Right);
    shoot();
}

void PoseChoice(const std::function<void()>& shoot) {
    Show();
    // Column 3 is the mode, and fixture 9 has 9 % 3 = 0, which is Basic.
    table->BeginEditCell(SelectFixture(9), 3);
    shoot();
}

void PoseList(const std::function<void()>& shoot) {
    Show();
    list->SetFocus();
    shoot();
}

/// A text that is no angle.
void PoseText(const std::function<void()>& shoot) {
    PoseList([&] {
        // Five steps lead to the rotation snap angle, the fifth property of the list. Adding or
        // removing one before it in ListPage changes this count.
        for (int i = 0; i < 5; ++i)
            Press(Key::Down);
        Press(Key::Enter);
        // The cast is not checked: it relies on Enter having opened an edit box that now has the
        // focus. A length such as 5 m is no valid angle.
        static_cast<EditBox*>(GetControlObject(Platform::Windows::GetFocus()))->SetText(U"5 m");
        Press(Key::End);
        shoot();
    });
}

const AddPage properties{{"property table", {520, 400}, FillWith<TablePage>, PoseTable}};
const AddPage choice{{"property table, choice", {520, 400}, FillWith<TablePage>, PoseChoice}};
const AddPage settings{{"property list", {400, 240}, FillWith<ListPage>, PoseList}};
const AddPage text{{"property list, text", {400, 240}, FillWith<ListPage>, PoseText}};

} // namespace

} // namespace Gallery
