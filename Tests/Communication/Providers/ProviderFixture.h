#pragma once

#include "FreePort.h"
#include "LiveSources.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <functional>
#include <random>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

namespace Communication::Providers {

/// Two hexadecimal digits for each byte; "00x64" stands for 64 zeros.
inline std::string FromHex(const std::string& text) {
    std::string bytes;
    std::istringstream words(text);
    for (std::string word; words >> word;)
        bytes.append(word.size() > 3 ? std::stoul(word.substr(3)) : 1,
                     static_cast<char>(std::stoul(word.substr(0, 2), nullptr, 16)));
    return bytes;
}

/// One provider on a port that nobody else has, and what it hears on loopback.
template <typename T>
class ProviderFixture : public testing::Test {
protected:
    static constexpr uint32_t Loopback = 0x7F000001;

    explicit ProviderFixture(std::string_view settings = {}) : manager_(std::array{Create}, settings) {}
    ~ProviderFixture() override {
        for (const int socket : senders_)
            Platform::CloseSocket(socket);
    }

    void Send(const std::string& bytes, uint32_t address = Loopback, size_t sender = 0,
              uint16_t port = port_) {
        ASSERT_EQ(Platform::SendDatagram(senders_[sender], {address, port}, bytes.data(),
                                         static_cast<uint32_t>(bytes.size()),
                                         {1, Loopback + static_cast<uint32_t>(sender)}),
                  Platform::SendResult::Sent);
    }

    struct Channels {
        std::vector<int> live;
        std::vector<int> blind;
        friend bool operator==(const Channels&, const Channels&) = default;
    };
    /// What a universe shows at present, up to the last level that isn't 0; nothing when it isn't there.
    std::optional<Channels> Read(const Core::Types::String& key) {
        struct Reader : Base::UniverseHandler {
            void OnUniverseGone(Base::Universe&) override {}
            void OnLevels(Base::Universe&, const Base::Levels& live, const Base::Levels& blind, uint32_t,
                          uint8_t) override {
                channels = {Trim(live), Trim(blind)};
            }
            static std::vector<int> Trim(const Base::Levels& levels) {
                std::vector<int> result(levels.begin(), levels.end());
                while (!result.empty() && result.back() == 0)
                    result.pop_back();
                return result;
            }
            Channels channels;
        } reader;
        const Core::Types::Uuid universe = manager_->FindUniverseByPathKey(key);
        if (!manager_->AddUniverseHandler(universe, reader))
            return std::nullopt;
        manager_->RemoveUniverseHandler(universe, reader);
        return reader.channels;
    }
    bool Shows(const Core::Types::String& key, const std::vector<int>& live,
               const std::vector<int>& blind = {}) {
        return HappensSoon([&] { return Read(key) == Channels{live, blind}; });
    }

    /// Sends them cut and with changed bytes, while the project comes and goes. For the sanitizers;
    /// `--gtest_repeat` makes it longer.
    void SendDamaged(const std::vector<std::string>& packets, const Core::Types::String& key) {
        SendDamaged(packets, [&] { Read(key); });
    }
    void SendDamaged(const std::vector<std::string>& packets, const std::function<void()>& read) {
        std::atomic<bool> done = false;
        std::thread project([&] {
            while (!done)
                read();
        });
        std::minstd_rand random(std::random_device{}());
        const uint64_t end = Platform::Milliseconds() + 200;
        while (Platform::Milliseconds() < end) {
            std::string packet = packets[random() % packets.size()];
            for (size_t i = random() % 4; i > 0; --i)
                packet[random() % packet.size()] = static_cast<char>(random());
            Send(packet.substr(0, random() % 2 ? packet.size() : random() % packet.size()));
        }
        done = true;
        project.join();
    }

    static inline uint16_t port_ = 0;
    LiveManager manager_;
    Base::Provider& provider_ = *manager_->GetProviders().front();
    /// With the addresses 127.0.0.1 and 127.0.0.2.
    const std::array<int, 2> senders_{Platform::OpenDatagramSocket({Loopback, 0}),
                                      Platform::OpenDatagramSocket({Loopback + 1, 0})};

private:
    static std::unique_ptr<Base::Provider> Create(Base::CommunicationManager& manager) {
        port_ = FindFreePort();
        return std::make_unique<T>(manager, port_);
    }
};

} // namespace Communication::Providers
