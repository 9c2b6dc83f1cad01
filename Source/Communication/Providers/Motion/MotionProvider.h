#pragma once

#include "Communication/Providers/Motion/MovingConstruct.h"
#include "Communication/Providers/MulticastProvider.h"
#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"

namespace Communication::Providers {

/// A link to something that tracks or moves. A construct comes with the first packet that names it, and goes
/// when none has told of it for a second.
class MotionProvider : public MulticastProvider {
public:
    bool IsReceiving() const override { return isReceiving_; }

    void LoadSettings(const Core::Preferences& preferences) override;
    void SaveSettings(Core::Preferences& preferences) const override;
    std::vector<Core::Types::Property*> GetSettingsProperties() override;

protected:
    enum class PortChoice { User, Fixed };

    MotionProvider(Base::CommunicationManager& manager, String name, uint32_t group, uint16_t port,
                   PortChoice portChoice = PortChoice::User);

    /// By what `GetKey` of the constructs answers. Null when there are too many.
    template <typename T, typename Key>
    T* FindOrAdd(const Key& key) {
        for (const auto& construct : constructs_) {
            T& candidate = static_cast<T&>(*construct);
            if (candidate.GetKey() == key)
                return &candidate;
        }
        if (constructs_.size() == MostConstructs)
            return nullptr;
        auto construct = std::make_unique<T>(*this, key);
        T* const result = construct.get();
        Add(std::move(construct));
        return result;
    }

private:
    /// Anybody can send names.
    static constexpr size_t MostConstructs = 1024;

    void CopySettings() override;
    bool ListenToGroups() override;
    void HandleTimer(int id) override;
    void DropSources() override;

    void Add(std::unique_ptr<MovingConstruct> construct);
    void DropSilentConstructs(uint32_t now);

    Core::Types::IPAddressProperty group_;
    Core::Types::IntProperty port_;
    const PortChoice portChoice_;
    uint32_t groupInUse_ = 0; ///< A copy, as the port.
    uint16_t portInUse_ = 0;

    std::vector<std::unique_ptr<MovingConstruct>> constructs_; ///< all of one class
    std::atomic<bool> isReceiving_ = false;
};

} // namespace Communication::Providers
