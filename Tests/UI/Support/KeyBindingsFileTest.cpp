/*
 * Saves changed key bindings into a temporary folder, compares the bytes, and loads whole, cut and
 * damaged files to see which bindings survive. The fixture points the configuration folder of the
 * process at its own folder, so that KeyBindingsFile reads and writes there. Save returns the
 * bytes that were written, and Load writes given bytes and shows what a fresh registry makes of
 * them. A binding that no record changes keeps its default.
 */
#include "UI/Support/Commands/KeyBindingsFile.h"

#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <random>

namespace UI::Support {
namespace {

using Core::Windows::KeyBinding;
using Core::Windows::KeyCode;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

/// "Duplicate.." has Shift+F5, "New project" has nothing, and "Exit" has Ctrl+Q.
constexpr char Changed[] = "\x03\0\0\0"
                           "\x01\0\0\x01\0"
                           "\x0F\0\0\x01\x02q\0\0\0\x04\0\0\0"
                           "\x06\0\0\x02\x01\x84\0\0\0\x01\0\0";
// Where the three records end: 4 bytes of count, then 5, 13 and 13 bytes. The fifth byte of a
// record is its kind. Kind 0 has nothing after it, the other two have four bytes for the key and
// four for the modifiers.
constexpr size_t RecordEnds[] = {9, 22, 35};

class KeyBindingsFileTest : public testing::Test {
protected:
    KeyBindingsFileTest() {
        setenv("XDG_CONFIG_HOME", folder.GetPath().c_str(), 1);
        std::filesystem::create_directory(folder / "Trelvan 2024");
    }
    // The variable belongs to the whole process and would outlive the folder.
    ~KeyBindingsFileTest() override { unsetenv("XDG_CONFIG_HOME"); }

    std::string Save(const UserActionRegistry& actions) const {
        KeyBindingsFile::Save(actions);
        return folder.Read(Name);
    }
    /// The texts of the three actions.
    std::string Load(const std::string& bytes) const {
        folder.Write(Name, bytes);
        const UserActionRegistry actions;
        KeyBindingsFile::Load(actions);
        std::string texts;
        for (const auto* const action : {&actions.newProject, &actions.exit, &actions.duplicate})
            texts += action->binding.GetText().ToStdString() + ";";
        return texts;
    }

    static constexpr char Name[] = "Trelvan 2024/KeyBindings.cnf";
    TemporaryFolder folder;
};

TEST_F(KeyBindingsFileTest, HoldsWhatTheUserHasChanged) {
    UserActionRegistry actions;
    EXPECT_EQ(Save(actions), std::string(4, '\0'));
    actions.newProject.Bind({});
    actions.exit.Bind(KeyBinding::FromCharacter(U'q', ModifierCtrl));
    actions.duplicate.Bind(KeyBinding::FromKey(KeyCode::F1 + 4, ModifierShift));
    // The zero that ends the literal counts here: it is the 35th byte, the last one of the third
    // record.
    const std::string bytes(Changed, sizeof(Changed));
    EXPECT_EQ(Save(actions), bytes);
    EXPECT_EQ(Load(bytes), ";Ctrl+Q;Shift+F5;");
}

TEST_F(KeyBindingsFileTest, CountsUpToTheFirstDamage) {
    const std::string bytes(Changed, sizeof(Changed));
    const std::string texts[] = {"Ctrl+N;;Ctrl+D;", ";;Ctrl+D;", ";Ctrl+Q;Ctrl+D;", ";Ctrl+Q;Shift+F5;"};
    for (size_t size = 0; size <= bytes.size(); ++size) {
        // With 21 bytes just the first record is whole, with 22 the second one is too.
        const auto whole = std::ranges::count_if(RecordEnds, [=](size_t end) { return end <= size; });
        EXPECT_EQ(Load(bytes.substr(0, size)), texts[whole]) << size;
    }
    std::string unknown = bytes;
    unknown[8 + 5] = 3; // the kind of the second one
    EXPECT_EQ(Load(unknown), texts[1]);
    unknown = bytes;
    // An unknown action is skipped and the records after it still count, whereas the unknown kind
    // above ended the reading.
    unknown[4] = 0; // the first action
    EXPECT_EQ(Load(unknown), "Ctrl+N;Ctrl+Q;Shift+F5;");

    const UserActionRegistry actions;
    std::string endless = "\xFF\xFF\xFF\xFF"; // of which there may be a gigabyte
    // As many empty records as there are actions come first, so the real ones lie beyond that
    // number and must not count.
    for (size_t i = 0; i < actions.GetAll().size(); ++i)
        endless.append(5, '\0');
    EXPECT_EQ(Load(endless + bytes.substr(4)), texts[0]);
    std::mt19937 random(1);
    for (int i = 0; i < 200; ++i) {
        std::string damaged = bytes;
        for (int j = 0; j < 8; ++j)
            damaged[random() % damaged.size()] = static_cast<char>(random());
        folder.Write(Name, damaged);
        KeyBindingsFile::Load(actions);
    }
    // Whatever the damaged files have left in the bindings must still give a text.
    for (const auto* const action : actions.GetAll())
        action->binding.GetText().ToStdString();
}

TEST_F(KeyBindingsFileTest, NamesKeysThatAreTakenTwice) {
    UserActionRegistry actions;
    EXPECT_TRUE(actions.FindConflictingBindings(actions.GetAll()).empty());
    const KeyBinding keys = actions.swingToTop.binding;
    actions.exit.Bind(keys);
    // Two actions share the keys, but the keys are named once.
    EXPECT_EQ(actions.FindConflictingBindings(actions.GetAll()), std::vector{keys});
    actions.exit.Bind(KeyBinding::FromCharacter(U'1', ModifierCtrl | ModifierShift));
    EXPECT_TRUE(actions.FindConflictingBindings(actions.GetAll()).empty());
}

} // namespace
} // namespace UI::Support
