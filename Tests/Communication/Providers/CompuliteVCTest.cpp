#include "Communication/Providers/Levels/CompuliteVC.h"

#include "ProviderFixture.h"

namespace Communication::Providers {
namespace {

class CompuliteVCTest : public ProviderFixture<CompuliteVC> {
protected:
    CompuliteVCTest() : ProviderFixture("1\nc Provider Compulite VC\nx UniverseCount=01000000\n#\n") {}
};

TEST_F(CompuliteVCTest, DecodesBothForms) {
    const struct {
        const char* packet;
        std::vector<int> levels;
    } cases[] = {
        {"00x5 00 03 00 00x16 0a 14 1e", {10, 20, 30}},
        {"00x5 01 03 00 00x16 fe 02 c8", {10, 20, 200}},
        {"00x5 01 04 00 00x16 fe ff fe 00", {254, 20, 200}},
        {"00x5 01 02 00 00x16 05 fe", {5, 20, 200}},          // An item without its end,
        {"00x5 01 03 00 00x16 06 fe 01", {6, 20, 200}},       // and another one.
        {"00x5 01 02 00 00x16 09 09 09", {6, 20, 200}},       // More than it says.
        {"00x4 01 00 01 00 00x16 09", {6, 20, 200}},          // Of another kind.
        {"00x5 02 01 00 00x16 09", {6, 20, 200}},             // In another form.
        {"00x5 01 05 00 00x16 fe 01 fe fe 03", {6, 20, 200}}, // To channel 512, and nothing there.
        {"00x5 00 58 02 00x16 01x600", {1, 1, 1}},            // More than there is room for.
    };
    char mark = 0;
    for (const auto& [packet, levels] : cases) {
        Send(FromHex(packet));
        Send(FromHex("00x5 01 03 00 00x16 fe 63") + ++mark); // To channel 100, when all before it is done.
        std::vector<int> shown;
        ASSERT_TRUE(HappensSoon([&] {
            shown = Read(U"CompuliteVC/0").value_or(Channels()).live;
            return shown.size() > 99 && shown[99] == mark;
        }));
        shown.resize(levels.size());
        EXPECT_EQ(shown, levels) << packet;
    }
    EXPECT_TRUE(provider_.IsReceiving());
    provider_.Cleanup();
    EXPECT_FALSE(Read(U"CompuliteVC/0"));
    EXPECT_EQ(provider_.GetStatus(), Base::Provider::Status::NotInitialized);
    ASSERT_TRUE(provider_.Initialize());
    Send(FromHex("00x5 00 01 00 00x16 0a"));
    EXPECT_TRUE(Shows(U"CompuliteVC/0", {10}));
}

TEST_F(CompuliteVCTest, DamagedPacketsDoNoHarm) {
    SendDamaged({FromHex("00x5 00 03 00 00x16 0a 14 1e"), FromHex("00x5 01 06 00 00x16 fe ff fe 01 ff 07")},
                U"CompuliteVC/0");
}

} // namespace
} // namespace Communication::Providers
