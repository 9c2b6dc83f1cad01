#include "Application/GraphicsWarnings.h"

#include "Application/AboutPage.h"
#include "AsBytes.h"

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

const DateTime Now = OnDay(2024, 3, 5, 12);

} // namespace

TEST(GraphicsWarningsTest, DriversOlderThanAYear) {
    const auto isOld = [](const DateTime& date, bool isKnown = true) {
        return !FindGraphicsWarnings({}, {U"Card", isKnown, date, U"1"}, Now).empty();
    };
    EXPECT_FALSE(isOld(OnDay(2023, 3, 5)));
    EXPECT_TRUE(isOld(OnDay(2023, 3, 4, 23)));
    EXPECT_FALSE(isOld(OnDay(2001, 1, 1), false));
}

TEST(GraphicsWarningsTest, ChangedTimeouts) {
    const auto isChanged = [](const GraphicsTimeouts& timeouts) {
        return FindGraphicsWarnings(timeouts, {}, Now) == std::vector{GraphicsWarning::ChangedTimeouts};
    };
    EXPECT_FALSE(isChanged({}));
    EXPECT_FALSE(isChanged({3, 2}));
    EXPECT_TRUE(isChanged({{}, 8}));
    EXPECT_TRUE(isChanged({0, 2}));
}

TEST(AboutPageTest, FillsThePage) {
    const GxAdapter::DriverInfo unknown{U"Card", false, {}, U"1.2"};
    const GxAdapter::DriverInfo known{U"Card", true, OnDay(2023, 3, 5), U"1.2"};
    const std::string page = "{0} {1} {2} {3} {4}{5}{6}{7} p { \xE9 } {8}";
    const auto fill = [](std::string_view bytes, const GxAdapter::DriverInfo& info) {
        return FillAboutPage(AsBytes(bytes), info).ToStdString();
    };
    EXPECT_EQ(fill(page, unknown), "10 white black Trelvan 2024 Quelmar 2024.0.31 p { é } Running on Card");
    EXPECT_EQ(fill("{8}", known), "Running on Card<br />Driver version: 1.2<br />Driver date: 2023-03-05");
    EXPECT_EQ(fill(std::string_view("\xFF\xFE\xA9\x03{\0000\0}\0", 10), unknown), "Ω10");
}
