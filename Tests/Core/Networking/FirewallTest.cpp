/*
 * Checks how firewall profiles and rules turn into a verdict with a reason, and how a blocked
 * verdict is dropped once traffic arrives. AnalyzeFirewallProfile judges one profile against a
 * list of rules, InspectFirewall goes through several profiles and logs what it finds, and
 * FirewallMonitor starts from a verdict. Profiles and rules are built by hand, except in one call
 * without arguments. LogLines catches the log so that its exact words can be compared.
 */
#include "Core/Networking/Firewall.h"

#include "Core/Networking/FirewallMonitor.h"
#include "LogLines.h"

#include <gtest/gtest.h>

#include <functional>

using namespace Core::Networking;
using Core::Types::String;

namespace {

// Single bits, because a rule names its profiles as a mask: Private | Public is 2 | 4 = 6.
constexpr uint32_t Domain = 1, Private = 2, Public = 4;
const String Executable = U"/opt/Show/Viewer";

// Builds a rule that applies to Executable under the Private profile. The change runs last, so a
// case can override any field and spells out just what sets it apart.
FirewallRule MakeRule(const std::function<void(FirewallRule&)>& change = {}) {
    FirewallRule rule;
    rule.enabled = rule.incoming = rule.allows = true;
    rule.profiles = Private | Public;
    rule.application = U"/OPT/show/viewer"; // The case of letters doesn't count.
    rule.name = U"Viewer in";
    rule.localPorts = U"*";
    rule.interfaceTypes = U"All";
    if (change)
        change(rule);
    return rule;
}

} // namespace

TEST(Firewall, ProfilesAndRulesGiveVerdictAndReason) {
    using enum FirewallVerdict;
    // The values after the profile's bit say whether the firewall is on, whether it blocks all
    // inbound traffic and whether the default action allows. These two differ in the last, so a
    // case shows whether a rule or the default has decided.
    const FirewallProfile blocking{Private, true, false, false};
    const FirewallProfile allowing{Private, true, false, true};
    using Rule = FirewallRule;
    // The cases also fix what goes first: disabled beats the block of everything, which beats a
    // rule that allows. A rule limited to a port leaves the verdict open even beside a rule that
    // would allow by itself.
    const struct {
        FirewallProfile profile;
        std::vector<Rule> rules;
        FirewallVerdict verdict;
        String reason;
    } cases[] = {
        {{Domain, false, true, false}, {}, Allowed, U"Firewall is currently disabled"},
        {{Domain, true, true, true},
         {MakeRule()},
         BlockedForAll,
         U"ALL inbound traffic is currently blocked"},
        {blocking, {}, BlockedForApplication, U"Blocked by default action"},
        {allowing, {}, Allowed, U"Allowed by default action"},
        {blocking, {MakeRule()}, Allowed, U"Allowed by rule \"Viewer in\""},
        {allowing,
         {MakeRule([](Rule& rule) { rule.allows = false; })},
         BlockedForApplication,
         U"Blocked by rule \"Viewer in\""},
        {blocking, {MakeRule(), MakeRule()}, NotEvaluated, U"Found more than one applicable rule"},
        // None of these concerns the profile, the program or its datagrams.
        {blocking,
         {MakeRule([](Rule& rule) { rule.enabled = false; }),
          MakeRule([](Rule& rule) { rule.profiles = Domain; }),
          MakeRule([](Rule& rule) { rule.incoming = false; }),
          MakeRule([](Rule& rule) { rule.protocol = 6; }),
          MakeRule([](Rule& rule) { rule.application = nullptr; }),
          MakeRule([](Rule& rule) { rule.application = U"/opt/Show/Other"; })},
         BlockedForApplication,
         U"Blocked by default action"},
        {blocking,
         {MakeRule([](Rule& rule) { rule.interfaceTypes = U"Wireless"; })},
         NotEvaluated,
         U"Found rule with interface type(s)"},
        {blocking,
         {MakeRule([](Rule& rule) { rule.localPorts = U"6454"; }), MakeRule()},
         NotEvaluated,
         U"Found rule with local port(s)"},
        {blocking,
         {MakeRule([](Rule& rule) { rule.localAddresses = U"10.0.0.1"; })},
         NotEvaluated,
         U"Found rule with local address(es)"},
        {blocking,
         {MakeRule([](Rule& rule) { rule.remotePorts = U"1"; })},
         NotEvaluated,
         U"Found rule with remote port(s)"},
        {blocking,
         {MakeRule([](Rule& rule) { rule.remoteAddresses = U"LocalSubnet"; })},
         NotEvaluated,
         U"Found rule with remote address(es)"},
    };
    for (const auto& [profile, rules, verdict, reason] : cases) {
        const FirewallFinding finding = AnalyzeFirewallProfile(profile, rules, Executable);
        EXPECT_EQ(finding.verdict, verdict) << reason.ToStdString();
        EXPECT_EQ(finding.reason, reason) << finding.reason.ToStdString();
    }
}

TEST(Firewall, TheFirstProfileThatDoesNotBlockDecides) {
    using enum FirewallVerdict;
    const FirewallProfile off{Domain, false, false, false};
    const FirewallProfile blocking{Private, true, false, false};
    const FirewallProfile blocksAll{Public, true, true, false};
    LogLines log;
    // The disabled profile lets traffic in and ends the search, so the two blocking ones after it
    // add no line to the log.
    EXPECT_EQ(InspectFirewall({off, blocking, blocksAll}, {}, Executable), Allowed);
    EXPECT_EQ(log.lines.size(), 1u);
    // When no profile lets traffic in, the first one gives the verdict here, although the second
    // blocks more.
    EXPECT_EQ(InspectFirewall({blocking, blocksAll}, {}, Executable), BlockedForApplication);
    EXPECT_EQ(InspectFirewall({blocksAll}, {}, Executable), BlockedForAll);
    EXPECT_EQ(log.lines.back(),
              "0 Core::Networking::FirewallProfileAnalyzer::LogAndReturnStatus: The firewall's "
              "Public profile seems to block incoming traffic for all applications: ALL "
              "inbound traffic is currently blocked.");
    // No profiles are handed in, and the test expects none to be found. That gives NotEvaluated,
    // not Allowed.
    EXPECT_EQ(InspectFirewall(), NotEvaluated);
    EXPECT_EQ(log.lines.back(), "0 Core::Networking::InspectFirewall: No firewall profile is current (0).");
}

TEST(FirewallMonitor, TheFirstDatagramClearsTheVerdict) {
    LogLines log;
    FirewallMonitor monitor(FirewallVerdict::BlockedForAll);
    EXPECT_TRUE(monitor.IsBlocked());
    // The result tells whether traffic had come before: false for the first call, which clears the
    // verdict and logs, true for the second, which logs nothing more.
    EXPECT_FALSE(monitor.OnIncomingTraffic());
    EXPECT_TRUE(monitor.OnIncomingTraffic());
    EXPECT_FALSE(monitor.IsBlocked());
    ASSERT_EQ(log.lines.size(), 1u);
    EXPECT_EQ(log.lines[0], "0 Core::Networking::FirewallMonitor::OnIncomingTraffic: Incoming traffic "
                            "received; assuming firewall is no longer blocking.");
}
