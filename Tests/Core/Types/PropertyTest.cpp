/*
 * Checks how properties limit their values, notify handlers, store themselves in preferences, read
 * themselves from blocks and compare with each other. Both watchers of the fixture write into one
 * string, so a single comparison shows the number and the order of the notices, and an empty
 * string shows that there were none. Loading and reading are silent, while an accepted SetValue
 * notifies unless told not to. Save always writes to the same key, so a later load from it finds
 * whatever was saved last.
 */
#include "Core/IO/StreamFixtures.h"
#include "Core/PreferencesFile.h"
#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"
#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringProperty.h"
#include "MakeBlock.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Core;
using namespace Core::Types;

namespace {

/// Writes down its letter for each notice.
class Watcher : public PropertyHandler {
public:
    Watcher(std::string& notices, char letter) : notices_(notices), letter_(letter) {}
    void PropertyChanged(Property&) override { notices_ += letter_; }

private:
    // Held by reference, so the string must outlive the watcher.
    std::string& notices_;
    char letter_;
};

class PropertyTest : public testing::Test {
protected:
    // Returns the raw bytes as stored, so tests can check the exact form. The entry stays under
    // "Key" for the LoadFrom calls that follow.
    std::string Save(const Property& property) {
        EXPECT_TRUE(property.SaveTo(preferences, U"Key"));
        std::vector<uint8_t> bytes;
        preferences.ReadBinary(U"Key", bytes);
        return {bytes.begin(), bytes.end()};
    }

    // Must stay ahead of the watchers, which bind to it when they are constructed.
    std::string notices;
    Watcher a{notices, 'a'};
    Watcher b{notices, 'b'};
    PreferencesFile::FilePreferences preferences{PreferencesFile::Create(), U"Section"};
};

// Two alternatives share the value 0, so a lookup by value has to choose between them.
void AddYesAndNo(AlternativesProperty& choice) {
    choice.AddAlternative(U"Yes", 1);
    choice.AddAlternative(U"No", 0);
    choice.AddAlternative(U"Never", 0);
}

} // namespace

// A handler added twice is told twice: the list is b, a, b. Setting 5 again still notifies and
// gives "bab", and setting 6 is silent because of the second argument. RemoveHandler takes away
// only the first b, so setting 7 adds "ab".
TEST_F(PropertyTest, TellsItsHandlersOfEachSettingInTheirOrder) {
    IntProperty number(U"Number", 5, 0, 10, &b);
    number.AddHandler(a);
    number.AddHandler(b);
    number.SetValue(5);
    number.SetValue(6, true);
    EXPECT_EQ(notices, "bab");
    number.RemoveHandler(b);
    number.SetValue(7);
    EXPECT_EQ(notices, "babab");
    EXPECT_EQ(number.GetValue(), 7);
}

// The owner comes first in the list and destroys the property within its notice. SetValue must
// then touch neither the property nor its list again, so the second handler hears nothing.
TEST_F(PropertyTest, AHandlerMayDeleteTheProperty) {
    struct Owner : PropertyHandler {
        void PropertyChanged(Property&) override { property.reset(); }
        std::unique_ptr<StringProperty> property;
    } owner;
    owner.property = std::make_unique<StringProperty>(U"Name", U"", &owner);
    owner.property->AddHandler(a);
    owner.property->SetValue(U"new");
    EXPECT_EQ(notices, "");
}

TEST_F(PropertyTest, NumbersStayWithinTheirLimits) {
    IntProperty port(U"Port", 0, 1, 65535);
    EXPECT_EQ(port.GetValue(), 0) << "the first value is taken as it is";
    for (const auto& [value, expected] : {std::pair{70000, 65535}, {0, 1}, {24002, 24002}}) {
        port.SetValue(value);
        EXPECT_EQ(port.GetValue(), expected);
    }
    // Equal limits mean no limits at all, so -70000 is kept.
    IntProperty free(U"Free", 1, 0, 0);
    free.SetValue(-70000);
    EXPECT_EQ(free.GetText(), String(U"-70000"));

    constexpr float NoNumber = std::numeric_limits<float>::quiet_NaN();
    ExpressionProperty angle(U"Angle", Expression::Kind::Angle, 15, 2, 30);
    // A value that is no number becomes the lower limit, here 2. The previous value is the one
    // held just before the call, not the one that was asked for.
    for (const auto& [value, expected] : {std::pair{31.f, 30.f}, {NoNumber, 2.f}, {12.5f, 12.5f}}) {
        const float before = angle.GetValue();
        angle.SetValue(value);
        EXPECT_EQ(angle.GetValue(), expected);
        EXPECT_EQ(angle.GetPreviousValue(), before);
    }
    // A lower limit that is no number lifts the upper one too: 7 passes the maximum of 1.
    ExpressionProperty length(U"Length", Expression::Kind::Length, 0, NoNumber, 1);
    length.SetValue(7);
    EXPECT_EQ(length.GetValue(), 7);
}

TEST_F(PropertyTest, AChoiceHasOnlyValuesWithAnAlternative) {
    AlternativesProperty choice(U"Choice", 1, &a);
    EXPECT_TRUE(choice.GetText().IsNull());
    AddYesAndNo(choice);
    EXPECT_EQ(choice.GetText(), String(U"Yes"));
    // No alternative has the value 2, so the old value stays and nobody is notified.
    choice.SetValue(2);
    EXPECT_EQ(choice.GetValue(), 1);
    EXPECT_EQ(notices, "");
    choice.SetValue(0);
    EXPECT_EQ(choice.GetText(), String(U"No")) << "the first one with the value";
    EXPECT_EQ(notices, "a");
}

TEST_F(PropertyTest, SavesEachKindInItsOwnFormAndLoadsItSilently) {
    const IPAddressProperty address(U"", 0xEED20A01);
    const ColorProperty color(U"", 0x9BFF00);
    const IntProperty number(U"", -2, 0, 0);
    const ExpressionProperty angle(U"", Expression::Kind::Angle, 1, 0, 0);
    const StringProperty text(U"", U"ü");
    EXPECT_EQ(address.GetText(), String(U"238.210.10.1"));

    IPAddressProperty newAddress(U"", 0, &a);
    EXPECT_EQ(Save(address), Bytes("\x01\x0A\xD2\xEE"));
    EXPECT_TRUE(newAddress.LoadFrom(preferences, U"Key"));
    EXPECT_EQ(newAddress.GetValue(), 0xEED20A01);

    ColorProperty newColor(U"", 0);
    newColor.AddHandler(a);
    EXPECT_EQ(Save(color), Bytes("\x9B\xFF\x00\x00"));
    EXPECT_TRUE(newColor.LoadFrom(preferences, U"Key"));
    EXPECT_EQ(newColor.GetValue(), Color(0x9BFF00));

    IntProperty newNumber(U"", 0, -1, 1, &a);
    EXPECT_EQ(Save(number), Bytes("\xFE\xFF\xFF\xFF"));
    EXPECT_TRUE(newNumber.LoadFrom(preferences, U"Key"));
    EXPECT_EQ(newNumber.GetValue(), -1) << "within its limits";

    // "Key" still holds the -2 saved from the number above. Saving anything else in between would
    // change what this load tests.
    AlternativesProperty choice(U"", 1, &a);
    AddYesAndNo(choice);
    EXPECT_TRUE(choice.LoadFrom(preferences, U"Key"));
    EXPECT_EQ(choice.GetValue(), 1) << "no alternative has the stored value";

    ExpressionProperty newAngle(U"", Expression::Kind::Angle, 0, 0, 0);
    newAngle.AddHandler(a);
    // 1.0f has the bits 0x3F800000, stored with the lowest byte first.
    EXPECT_EQ(Save(angle), Bytes("\x00\x00\x80\x3F"));
    EXPECT_TRUE(newAngle.LoadFrom(preferences, U"Key"));
    EXPECT_EQ(newAngle.GetValue(), 1);
    EXPECT_EQ(newAngle.GetPreviousValue(), 1) << "what is loaded replaces nothing";

    StringProperty newText(U"", U"old", &a);
    EXPECT_FALSE(newText.LoadFrom(preferences, U"Missing"));
    EXPECT_EQ(newText.GetValue(), String(U"old"));
    EXPECT_TRUE(text.SaveTo(preferences, U"Text"));
    EXPECT_TRUE(newText.LoadFrom(preferences, U"Text"));
    EXPECT_EQ(newText.GetValue(), String(U"ü"));
    // The entry holds a string, which an integer property refuses to load.
    EXPECT_FALSE(newNumber.LoadFrom(preferences, U"Text"));
    EXPECT_EQ(notices, "");
}

TEST_F(PropertyTest, ReadsBlocksOfFourBytes) {
    BlockTreeWriter tree("Settings");
    // 70000 is 0x00011170, so the block holds the bytes 70 11 01 00. The port limits this to
    // 65535, and the color takes the bytes in their order.
    tree.Add<int32_t>("Four", 70000);
    tree.Add("Three", "abc", 3);
    const auto settings = MakeBlock(tree);
    ASSERT_TRUE(settings);

    IO::StreamingContext context;
    IntProperty port(U"", 5, 1, 65535, &a);
    ColorProperty color(U"", 0);
    EXPECT_TRUE(settings->ReadChildren(context, U"Four", port));
    EXPECT_TRUE(settings->ReadChildren(context, U"Four", color));
    EXPECT_EQ(port.GetValue(), 65535);
    EXPECT_EQ(color.GetValue(), Color::FromBytes(0x70, 0x11, 0x01, 0x00));
    EXPECT_FALSE(context.IsFailed());
    // Three bytes are too few for either property. The read fails, the context names the block and
    // the port keeps its value.
    EXPECT_FALSE(settings->ReadChildren(context, U"Three", port));
    EXPECT_FALSE(settings->ReadChildren(context, U"Three", color));
    EXPECT_EQ(context.GetMessage(), String(U"Three"));
    EXPECT_EQ(port.GetValue(), 65535);
    EXPECT_EQ(notices, "");
}

TEST_F(PropertyTest, OrdersValuesOfOneKind) {
    const IPAddressProperty low(U"", 0xE00000B4), high(U"", 0xEED20A01);
    const IntProperty minus(U"", -1, 0, 0), one(U"", 1, 0, 0);
    const StringProperty null(U"", nullptr), upper(U"", U"Z"), lower(U"", U"a");
    // The value 7 has no alternative and comes before "No", although it is the largest number of
    // the three.
    AlternativesProperty yes(U"", 1), no(U"", 0), none(U"", 7);
    for (AlternativesProperty* const choice : {&yes, &no, &none})
        AddYesAndNo(*choice);
    const std::pair<const Property*, const Property*> inOrder[] = {
        {&low, &high}, {&minus, &one}, {&null, &upper}, {&upper, &lower}, {&no, &yes}, {&none, &no}};
    for (const auto& [first, second] : inOrder) {
        EXPECT_EQ(first->Compare(*second), -1);
        EXPECT_EQ(second->Compare(*first), 1);
        EXPECT_EQ(first->Compare(*first), 0);
    }
}
