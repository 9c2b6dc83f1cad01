/*
 * Checks that an adapter logs and keeps only the first error it is given, and stays unhealthy from
 * then on.
 */
#include "Core/Windows/Direct3D11/Adapter.h"

#include "LogLines.h"

#include <gtest/gtest.h>

using Core::Types::String;
using Core::Windows::Direct3D11::Adapter;

TEST(GxAdapter, KeepsTheFirstError) {
    LogLines log;
    const auto adapter = Adapter::Create({});
    ASSERT_TRUE(adapter);
    EXPECT_TRUE(adapter->IsHealthy());
    EXPECT_TRUE(adapter->GetLastError().IsNull());

    EXPECT_EQ(adapter->HandleError(0x887A0005), 0x887A0005);
    // A second error is handed back like the first, but changes neither the log nor the last
    // error.
    EXPECT_EQ(adapter->HandleError(0x887A0020), 0x887A0020);
    EXPECT_EQ(log.lines, std::vector<std::string>{"5 Core::Windows::Direct3D11::Adapter::HandleError: Error "
                                                  "DXGI_ERROR_DEVICE_REMOVED caught."});
    EXPECT_FALSE(adapter->IsHealthy());
    EXPECT_EQ(adapter->GetLastError(), String(U"DXGI_ERROR_DEVICE_REMOVED"));

    const auto other = Adapter::Create({});
    // A code without a known name is kept as hexadecimal text.
    other->HandleError(0x887A0025);
    EXPECT_EQ(other->GetLastError(), String(U"0x887A0025"));
}
