/*
 * Checks which graphics warnings arise from timeouts and driver data at a fixed time, how long
 * their dialogs keep coming, and what the about page shows. The first tests look at the result of
 * FindGraphicsWarnings alone; the dialog test hands that result to Warn. Each Start there loads a
 * new configuration from the same file in the temporary folder, so only what was saved carries
 * over to the next Start. That makes the order of the four Starts matter.
 */
#include "Application/GraphicsWarnings.h"

#include "Application/AboutPage.h"
#include "Application/Options/Configuration.h"
#include "AsBytes.h"
#include "Core/Windows/WindowFixture.h"
#include "DefaultConfiguration.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Application;
using Core::Types::DateTime;
using Core::Types::String;
using Core::Windows::GxAdapter;

namespace {

DateTime OnDay(uint16_t year, uint16_t month, uint16_t day, uint16_t hour = 0) {
    DateTime date;
    date.year = year;
    date.month = month;
    date.day = day;
    date.hour = hour;
    return date;
}

// Noon, so that the cases can tell whether the time of day counts.
const DateTime Now = OnDay(2024, 3, 5, 12);

} // namespace

TEST(GraphicsWarningsTest, DriversOlderThanAYear) {
    const auto isOld = [](const DateTime& date, bool isKnown = true) {
        return !FindGraphicsWarnings({}, {U"Card", isKnown, date, U"1"}, Now).empty();
    };
    // Midnight of 5 March 2023 is a year and twelve hours before Now, yet not old: only days are
    // compared. An hour earlier it is still 4 March, and that is old. A date that isn't known
    // never warns, not even one of 2001.
    EXPECT_FALSE(isOld(OnDay(2023, 3, 5)));
    EXPECT_TRUE(isOld(OnDay(2023, 3, 4, 23)));
    EXPECT_FALSE(isOld(OnDay(2001, 1, 1), false));
}

TEST(GraphicsWarningsTest, ChangedTimeouts) {
    const auto isChanged = [](const GraphicsTimeouts& timeouts) {
        // Compares the whole list, so an empty driver description must not add a warning of its
        // own.
        return FindGraphicsWarnings(timeouts, {}, Now) == std::vector{GraphicsWarning::ChangedTimeouts};
    };
    EXPECT_FALSE(isChanged({}));
    // The values 3 and 2 count as unchanged, just like absent ones. One deviating value is enough,
    // and a 0 is a value, not an absence.
    EXPECT_FALSE(isChanged({3, 2}));
    EXPECT_TRUE(isChanged({{}, 8}));
    EXPECT_TRUE(isChanged({0, 2}));
}

class GraphicsWarningDialogs : public Core::Windows::WindowFixture {
protected:
    /// The user ticks the box, or not, and then presses Enter or closes the window.
    void Start(bool isTicked, bool byEnter) {
        using namespace Platform::Windows;
        const auto translator = DefaultConfiguration::CreateTranslator();
        Configuration configuration(*translator, String::FromUtf8(folder / "a.cfg"));
        configuration.Load();
        // Handed over before Warn is called, since the step can only act while the dialog is open.
        Play({[&] {
            EXPECT_EQ(GetTopLevels().size(), 1u);
            if (isTicked)
                Send(FindChild(GetLast(), 123), Code::Click);
            byEnter ? display->Press(Key::Enter) : PostClose();
        }});
        // Two years before Now, so there is a warning to show each time.
        const GxAdapter::DriverInfo driver{U"Card", true, OnDay(2022, 3, 5), U"1"};
        Warn(FindGraphicsWarnings({}, driver, Now), configuration);
    }
    static void PostClose() {
        Platform::Windows::Message message;
        message.code = Platform::Windows::Code::Close;
        Platform::Windows::Post(GetLast(), std::move(message));
    }

    TemporaryFolder folder;
};

TEST_F(GraphicsWarningDialogs, ComeUntilTheUserConfirmsThatTheyShallNot) {
    // Resets the counter while reading it, so each answer covers only the Start before it.
    const auto isShown = [this] { return std::exchange(frames, 0) > 0; };
    // A ticked box doesn't count when the window is closed, nor does Enter without the tick. The
    // third dialog still comes, because it is the first to get both; only the fourth stays away.
    Start(true, false);
    EXPECT_TRUE(isShown());
    Start(false, true);
    EXPECT_TRUE(isShown());
    Start(true, true);
    EXPECT_TRUE(isShown());
    Start(true, true);
    EXPECT_FALSE(isShown());
}

TEST(AboutPageTest, FillsThePage) {
    const GxAdapter::DriverInfo unknown{U"Card", false, {}, U"1.2"};
    const GxAdapter::DriverInfo known{U"Card", true, OnDay(2023, 3, 5), U"1.2"};
    // The lone byte E9 isn't valid UTF-8 and still has to come out as é. Braces without a number
    // between them, as in style sheets, stay as they are.
    const std::string page = "{0} {1} {2} {3} {4}{5}{6}{7} p { \xE9 } {8}";
    const auto fill = [](std::string_view bytes, const GxAdapter::DriverInfo& info) {
        return FillAboutPage(AsBytes(bytes), info).ToStdString();
    };
    EXPECT_EQ(fill(page, unknown),
              "10 #16191c #e3e6ea Trelvan 2024 Quelmar 2024.0.31 p { é } Running on Card");
    EXPECT_EQ(fill("{8}", known), "Running on Card<br />Driver version: 1.2<br />Driver date: 2023-03-05");
    // UTF-16 with a byte order mark: A9 03 is Ω, and the rest is {0}, which becomes 10. The length
    // is given because the text contains zero bytes; "\0000" is one of them and then the digit 0.
    EXPECT_EQ(fill(std::string_view("\xFF\xFE\xA9\x03{\0000\0}\0", 10), unknown), "Ω10");
}
