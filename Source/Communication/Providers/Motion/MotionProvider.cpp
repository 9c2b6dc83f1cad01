/*
 * Keeps the constructs that packets bring, publishes them every 10 ms and looks every 500 ms for
 * silent ones to drop. The user edits `group_` and `port_`, while `ListenToGroups` reads the
 * copies that `CopySettings` made, so a later attempt doesn't see a value under edit.
 * `isReceiving_` tells whether there are constructs; it is atomic, so other threads can ask
 * without touching the list.
 */
#include "Communication/Providers/Motion/MotionProvider.h"

#include "Core/Clock.h"
#include "Core/Phrases.h"

namespace Communication::Providers {

using Core::GetPhrase;

namespace {

constexpr int ExpiryTimer = 100;
constexpr int PublishingTimer = 101;
constexpr uint32_t ExpiryPeriod = 500; ///< In milliseconds, as what follows.
constexpr uint32_t PublishingPeriod = 10; // A picture takes 16.
constexpr uint32_t LongestSilence = 1000;

constexpr char32_t GroupKey[] = U"IPAddress";
constexpr char32_t PortKey[] = U"PortNumber";

} // namespace

MotionProvider::MotionProvider(Base::CommunicationManager& manager, String name, uint32_t group,
                               uint16_t port, PortChoice portChoice)
    : MulticastProvider(manager, std::move(name),
                        {{ExpiryTimer, ExpiryPeriod}, {PublishingTimer, PublishingPeriod}}),
      group_(GetPhrase(U"Communication", U"MulticastIPAddress"), group),
      port_(GetPhrase(U"Communication", U"MulticastPortNumber"), port, 1, 65535), portChoice_(portChoice) {}

void MotionProvider::LoadSettings(const Core::Preferences& preferences) {
    MulticastProvider::LoadSettings(preferences);
    group_.LoadFrom(preferences, GroupKey);
    // With a fixed port, the constructor's value stays: the setting is neither loaded, saved nor
    // shown.
    if (portChoice_ == PortChoice::User)
        port_.LoadFrom(preferences, PortKey);
}

void MotionProvider::SaveSettings(Core::Preferences& preferences) const {
    MulticastProvider::SaveSettings(preferences);
    group_.SaveTo(preferences, GroupKey);
    if (portChoice_ == PortChoice::User)
        port_.SaveTo(preferences, PortKey);
}

std::vector<Core::Types::Property*> MotionProvider::GetSettingsProperties() {
    std::vector<Core::Types::Property*> properties = MulticastProvider::GetSettingsProperties();
    properties.push_back(&group_);
    if (portChoice_ == PortChoice::User)
        properties.push_back(&port_);
    return properties;
}

void MotionProvider::CopySettings() {
    MulticastProvider::CopySettings();
    groupInUse_ = group_.GetValue();
    portInUse_ = static_cast<uint16_t>(port_.GetValue());
}

bool MotionProvider::ListenToGroups() {
    return Listen(groupInUse_, portInUse_, Unicasts::Taken);
}

void MotionProvider::Add(std::unique_ptr<MovingConstruct> construct) {
    // Comes before the list takes it over, so the list holds registered constructs only.
    construct->Register();
    constructs_.push_back(std::move(construct));
    isReceiving_ = true;
}

void MotionProvider::DropSources() {
    // Destroying a construct also unregisters it, as its destructor calls `Unregister`.
    constructs_.clear();
    isReceiving_ = false;
}

void MotionProvider::HandleTimer(int id) {
    const uint32_t now = Core::GetMilliseconds();
    if (id == ExpiryTimer)
        DropSilentConstructs(now);
    else
        for (const auto& construct : constructs_)
            construct->Publish(now);
}

void MotionProvider::DropSilentConstructs(uint32_t now) {
    // Unsigned subtraction keeps the age right when the clock wraps around. A construct last seen
    // at 5000 stays at 6000 and goes at the first check from 6001 on, which may be half a second
    // later.
    std::erase_if(constructs_,
                  [=](const auto& construct) { return now - construct->lastSeen > LongestSilence; });
    isReceiving_ = !constructs_.empty();
}

} // namespace Communication::Providers
