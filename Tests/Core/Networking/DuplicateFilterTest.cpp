#include "Core/Networking/DuplicateFilter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>

using namespace Core::Networking;

namespace {

class DuplicateFilterTest : public testing::Test {
protected:
    bool Counts(uint32_t interfaceIndex, const std::string& text, uint32_t now) {
        datagram_->interfaceIndex = interfaceIndex;
        datagram_->length = static_cast<uint32_t>(text.size());
        std::ranges::copy(text, datagram_->data);
        return !filter_.IsDuplicate(*datagram_, 5568, now);
    }

    const std::unique_ptr<Platform::Datagram> datagram_ = std::make_unique<Platform::Datagram>();
    DuplicateFilter filter_;
};

} // namespace

TEST_F(DuplicateFilterTest, WhatHasCountedOverOneNetworkDoesNotCountOverAnother) {
    constexpr uint32_t Cable = 2;
    constexpr uint32_t WiFi = 3;
    const struct {
        uint32_t time;
        uint32_t network;
        std::string text;
        bool counts;
    } cases[] = {
        // The desk stands still, and Wi-Fi was there first.
        {10000, WiFi, "a", true},
        {10025, WiFi, "a", true},
        {10030, Cable, "a", false},
        {10050, WiFi, "a", true},
        // Something new comes by cable, and later over Wi-Fi.
        {10055, Cable, "b", true},
        {10075, WiFi, "a", false},
        {10080, Cable, "a", true},
        {10115, WiFi, "b", false},
        {10140, WiFi, "a", false},
        // The cable loses something.
        {10200, WiFi, "c", true},
        {10210, Cable, "d", true},
        {10270, WiFi, "d", false},
        // The cable is pulled, or the desk pauses. The latest levels may come again, but no older ones.
        {10709, WiFi, "d", false},
        {10710, WiFi, "d", true},
        {11459, WiFi, "b", false},
        {11460, WiFi, "d", true},
        {11485, WiFi, "d", true},
        // The desk fades on, and Wi-Fi is 2 s late.
        {11500, Cable, "e", true},
        {12500, Cable, "f", true},
        {13500, Cable, "g", true},
        {13501, WiFi, "e", false},
    };
    for (const auto& [time, network, text, counts] : cases)
        EXPECT_EQ(Counts(network, text, time), counts) << time;

    // From another sender, or to another destination, it is something else.
    datagram_->from.address = 1;
    EXPECT_TRUE(Counts(WiFi, "g", 13510));
    datagram_->to = 1;
    EXPECT_TRUE(Counts(Cable, "g", 13510));
}

/// 512 universes at 44 frames a second, each late by 250 ms.
TEST_F(DuplicateFilterTest, RemembersALargeShow) {
    constexpr int Universes = 512;
    int late = 0;
    for (int frame = 0; frame < 44; ++frame) {
        const auto now = static_cast<uint32_t>(10000 + frame * 1000 / 44);
        for (int universe = 0; universe < Universes; ++universe) {
            datagram_->to = static_cast<uint32_t>(universe);
            EXPECT_TRUE(Counts(2, std::to_string(frame), now));
            late += frame >= 11 && Counts(3, std::to_string(frame - 11), now);
        }
    }
    EXPECT_EQ(late, 0);
}
