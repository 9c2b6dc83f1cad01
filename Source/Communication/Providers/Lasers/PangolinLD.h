#pragma once

#include "Communication/Providers/Lasers/LaserProvider.h"
#include "Core/Types/IntProperty.h"

#include <bitset>

namespace Communication::Providers {

/// Pangolin's laser software. Each projector sends to groups of its own, and most of them are joined when it
/// is heard for the first time.
class PangolinLD : public LaserProvider {
public:
    explicit PangolinLD(Base::CommunicationManager& manager, uint16_t port = Port);
    ~PangolinLD() override { Cleanup(); }

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;
    std::vector<Core::Types::Property*> GetSettingsProperties() override;

private:
    static constexpr uint32_t PointsPerPacket = 233;

    void CopySettings() override;
    bool ListenToGroups() override;
    void HandlePacket(const uint8_t* data, uint32_t length, uint32_t sender) override;
    void ListenToProjector(uint8_t projector);

    Core::Types::IntProperty projectorCount_;
    int32_t countInUse_ = 0;         ///< a copy
    std::bitset<256> isListeningTo_; ///< to all groups of a projector
};

} // namespace Communication::Providers
