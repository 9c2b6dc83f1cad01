/*
 * Checks the conversion of IPv4 addresses to text and back, and compares the interfaces and
 * addresses that Network finds with those the system's "ip" tool prints. Both sides are reduced to
 * sets of strings, so the order of the lists does not matter. Where the tool is missing or fails,
 * the comparison is skipped.
 */
#include "Core/Networking/Network.h"

#include "Core/Networking/IPv4Address.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstdio>
#include <fstream>
#include <set>
#include <string>

using namespace Core::Networking;

TEST(IPv4Address, TextAndBack) {
    EXPECT_EQ(FormatIPv4Address(0xC0000205), U"192.0.2.5");
    // Parsing is lenient: empty parts are passed over, a plus sign or trailing letters are
    // accepted, and "y" counts as 0. There must still be four numbers up to 255; 4294967297 is
    // 2^32 + 1 and would pass as 1 if it wrapped.
    const struct {
        Core::Types::String text;
        // Wider than an address, so that -1 stays apart from 0xFFFFFFFF.
        int64_t address; // -1: none
    } cases[] = {
        {U"192.0.2.5", 0xC0000205},
        {U"255.255.255.255", 0xFFFFFFFF},
        {U"10..0.0.1.", 0x0A000001},
        {U" 1.+2.3x.y", 0x01020300},
        {U"1.2.3", -1},
        {U"1.2.3.4.5", -1},
        {U"1.2.3.256", -1},
        {U"1.2.3.-1", -1},
        {U"1.2.3.4294967297", -1},
        {U"", -1},
        {nullptr, -1},
    };
    for (const auto& [text, address] : cases) {
        uint32_t parsed = 0;
        EXPECT_EQ(ParseIPv4Address(text, parsed), address >= 0) << text.ToStdString();
        EXPECT_EQ(parsed, address >= 0 ? address : 0) << text.ToStdString();
    }
}

/// The tool also lists interfaces that nothing is plugged into.
static bool HasCarrier(const std::string& name) {
    // Stays '0' when the file can't be read, so such an interface counts as unplugged.
    char carrier = '0';
    std::ifstream("/sys/class/net/" + name + "/carrier") >> carrier;
    return carrier == '1';
}

/// Against what the system's own tool prints: "2: eth0    inet 192.0.2.2/24 ...".
TEST(Network, ListsWhatTheSystemLists) {
    FILE* const tool = popen("ip -4 -o addr show up 2>/dev/null", "r");
    std::set<std::string> interfaces;
    std::set<std::string> addresses;
    char name[32];
    char address[32];
    int prefix = 0;
    // Skipped fields are not counted, so a complete line yields 3. The limit of 31 leaves room for
    // the final zero.
    while (std::fscanf(tool, "%*d: %31s inet %31[0-9.]/%d%*[^\n]", name, address, &prefix) == 3) {
        if (!HasCarrier(name))
            continue;
        interfaces.insert(name);
        // The loopback interface is expected by name, but its address is not expected among the
        // host's addresses.
        if (std::string(address) != "127.0.0.1")
            addresses.insert(std::string(name) + " (" + address + ") " + std::to_string(prefix));
    }
    if (pclose(tool) != 0)
        GTEST_SKIP() << "The tool to compare with is not installed.";

    std::set<std::string> ourInterfaces;
    for (const Network::HostInterface& each : Network::GetHostInterfaces()) {
        ourInterfaces.insert(each.name.ToStdString());
        EXPECT_GT(each.index, 0u);
        EXPECT_EQ(each.displayText,
                  each.name + U" (" + FormatIPv4Address(each.addresses.front().address) + U")");
    }
    EXPECT_EQ(ourInterfaces, interfaces);
    EXPECT_TRUE(ourInterfaces.contains("lo"));

    std::set<std::string> ourAddresses;
    for (const Network::HostIPAddress& each : Network::GetHostIPAddresses())
        ourAddresses.insert(each.text.ToStdString() + " " + std::to_string(std::popcount(each.netMask)));
    EXPECT_EQ(ourAddresses, addresses);
}
