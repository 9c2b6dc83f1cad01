#include "Core/Windows/Direct3D11/Adapter.h"

#include <gtest/gtest.h>

#include "Core/Log.h"

using Core::Types::String;
using Core::Windows::Direct3D11::Adapter;

namespace {

struct Lines : Core::LogSink {
    void Write(int level, const String& source, const String& message) override {
        text += std::to_string(level) + " " + source.ToStdString() + " " + message.ToStdString() + "\n";
    }

    std::string text;
};

} // namespace

TEST(GxAdapter, KeepsTheFirstError) {
    Lines lines;
    Core::OpenLog(&lines);
    const auto adapter = Adapter::Create({});
    ASSERT_TRUE(adapter);
    EXPECT_TRUE(adapter->IsHealthy());
    EXPECT_TRUE(adapter->GetLastError().IsNull());

    EXPECT_EQ(adapter->HandleError(0x887A0005), 0x887A0005);
    EXPECT_EQ(adapter->HandleError(0x887A0020), 0x887A0020);
    Core::CloseLog();
    EXPECT_EQ(lines.text,
              "5 Core::Windows::Direct3D11::Adapter::HandleError Error DXGI_ERROR_DEVICE_REMOVED caught.\n");
    EXPECT_FALSE(adapter->IsHealthy());
    EXPECT_EQ(adapter->GetLastError(), String(U"DXGI_ERROR_DEVICE_REMOVED"));

    const auto other = Adapter::Create({});
    other->HandleError(0x887A0025);
    EXPECT_EQ(other->GetLastError(), String(U"0x887A0025"));
}
