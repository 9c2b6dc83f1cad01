/*
 * Walks the whole list of a new registry once and checks that ids and key texts are unique and
 * that the actions start disabled.
 */
#include "UI/Support/Commands/UserActionRegistry.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

namespace UI::Support {
namespace {

TEST(UserActionRegistry, NumbersAndKeysAreUnique) {
    const UserActionRegistry actions;
    std::set<uint32_t> ids;
    std::set<std::string> keys;
    size_t boundCount = 0;
    for (const ManagedUserAction* const action : actions.GetAll()) {
        ids.insert(action->id);
        // An action without a key gives a null text and counts nowhere; two actions with one key
        // would leave 75 texts for 76 bound actions.
        if (const Core::Types::String text = action->binding.GetText(); !text.IsNull()) {
            ++boundCount;
            keys.insert(text.ToUtf8().get());
        }
        EXPECT_FALSE(action->enabled);
    }
    EXPECT_EQ(ids.size(), 139);
    EXPECT_EQ(actions.GetAll().size(), 139);
    EXPECT_EQ(boundCount, 76);
    EXPECT_EQ(keys.size(), 76);
}

} // namespace
} // namespace UI::Support
