/*
 * Judges from profiles and rules whether incoming UDP datagrams reach an executable.
 * InspectFirewall has each current profile analyzed, logs the finding and combines the verdicts
 * until one doesn't block. The analysis commits itself only where at most one rule applies and
 * that rule has no limits; anything more intricate is "not evaluated". The overload without
 * arguments passes empty lists, so it ends at the first check.
 */
#include "Core/Networking/Firewall.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Networking {

using Types::String;

namespace {

bool IsAnyOf(const String& text, const String& wildcard) {
    return text.IsNullOrEmpty() || text == wildcard;
}

bool Concerns(const FirewallRule& rule, const FirewallProfile& profile, const String& executable) {
    // The profiles are bits: a rule with 6 belongs to the private (2) and the public (4) one. A
    // rule without an application is passed over, even though it might be meant for all programs.
    return rule.enabled && (rule.profiles & profile.type) && rule.incoming &&
           (rule.protocol == FirewallRule::Udp || rule.protocol == FirewallRule::AnyProtocol) &&
           !rule.application.IsNull() && rule.application.Compare(executable, false) == 0;
}

/// What keeps the rule from saying something about all datagrams; null when nothing does.
String FindLimit(const FirewallRule& rule) {
    // The first limit found gives the reason; further ones go unmentioned.
    if (!IsAnyOf(rule.interfaceTypes, U"All"))
        return U"Found rule with interface type(s)";
    if (!IsAnyOf(rule.localPorts, U"*"))
        return U"Found rule with local port(s)";
    if (!IsAnyOf(rule.localAddresses, U"*"))
        return U"Found rule with local address(es)";
    if (!IsAnyOf(rule.remotePorts, U"*"))
        return U"Found rule with remote port(s)";
    if (!IsAnyOf(rule.remoteAddresses, U"*"))
        return U"Found rule with remote address(es)";
    return nullptr;
}

String GetProfileName(uint32_t type) {
    switch (type) {
    case 1:
        return U"Domain";
    case 2:
        return U"Private";
    case 4:
        return U"Public";
    default:
        // Anything but a single known bit appears as its number, so 3 gives "3".
        return Types::Format(U"{0}", type);
    }
}

void LogFinding(const FirewallProfile& profile, const FirewallFinding& finding) {
    LogLevel level = LogLevel::Information;
    String message;
    switch (finding.verdict) {
    case FirewallVerdict::NotEvaluated:
        message = U"The firewall's {0} profile was not evaluated ({1}).";
        break;
    case FirewallVerdict::Allowed:
        message = U"The firewall's {0} profile seems to allow incoming traffic: {1}.";
        break;
    case FirewallVerdict::BlockedForApplication:
        // The only finding that is a warning, and so the only one that a quiet log shows.
        level = LogLevel::Warning;
        message = U"The firewall's {0} profile seems to block incoming traffic for our application: {1}.";
        break;
    case FirewallVerdict::BlockedForAll:
        message = U"The firewall's {0} profile seems to block incoming traffic for all applications: {1}.";
        break;
    }
    Log(level, U"Core::Networking::FirewallProfileAnalyzer::LogAndReturnStatus",
        Types::Format(message, GetProfileName(profile.type), finding.reason));
}

} // namespace

FirewallFinding AnalyzeFirewallProfile(const FirewallProfile& profile, const std::vector<FirewallRule>& rules,
                                       const String& executable) {
    // This has to come first: a disabled profile lets everything in, even if it is set to block
    // all.
    if (!profile.enabled)
        return {FirewallVerdict::Allowed, U"Firewall is currently disabled"};
    if (profile.blocksAll)
        return {FirewallVerdict::BlockedForAll, U"ALL inbound traffic is currently blocked"};

    const FirewallRule* found = nullptr;
    for (const FirewallRule& rule : rules) {
        if (!Concerns(rule, profile, executable))
            continue;
        // How several rules would act together isn't worked out here, so a second one ends the
        // analysis. A limit on the first ends it even earlier, with the limit as the reason.
        if (found)
            return {FirewallVerdict::NotEvaluated, U"Found more than one applicable rule"};
        found = &rule;
        if (const String limit = FindLimit(rule); !limit.IsNull())
            return {FirewallVerdict::NotEvaluated, limit};
    }

    // A rule outweighs the default action: one that blocks gives BlockedForApplication even where
    // the profile allows by default.
    const bool allowed = found ? found->allows : profile.allowsByDefault;
    const FirewallVerdict verdict =
        allowed ? FirewallVerdict::Allowed : FirewallVerdict::BlockedForApplication;
    if (!found)
        return {verdict, allowed ? U"Allowed by default action" : U"Blocked by default action"};
    return {verdict,
            Types::Format(allowed ? U"Allowed by rule \"{0}\"" : U"Blocked by rule \"{0}\"", found->name)};
}

FirewallVerdict InspectFirewall(const std::vector<FirewallProfile>& current,
                                const std::vector<FirewallRule>& rules, const String& executable) {
    if (current.empty()) {
        Log(LogLevel::Information, U"Core::Networking::InspectFirewall",
            U"No firewall profile is current (0).");
        return FirewallVerdict::NotEvaluated;
    }
    // Starts at the highest value, so that the minimum below can only lower it. This relies on the
    // order of the enumerators: BlockedForAll and BlockedForApplication together give
    // BlockedForApplication.
    FirewallVerdict verdict = FirewallVerdict::BlockedForAll;
    for (const FirewallProfile& profile : current) {
        const FirewallFinding finding = AnalyzeFirewallProfile(profile, rules, executable);
        LogFinding(profile, finding);
        // One profile that doesn't block decides for all, and the profiles after it are neither
        // analyzed nor logged.
        if (finding.verdict == FirewallVerdict::NotEvaluated || finding.verdict == FirewallVerdict::Allowed)
            return finding.verdict;
        verdict = std::min(verdict, finding.verdict);
    }
    return verdict;
}

FirewallVerdict InspectFirewall() {
    return InspectFirewall({}, {}, nullptr);
}

} // namespace Core::Networking
