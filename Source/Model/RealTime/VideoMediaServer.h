#pragma once

#include "Communication/Base/MediaServer.h"

namespace Model::RealTime {

/// What plays in this program itself, among the media servers that people choose from.
class VideoMediaServer final : public Communication::Base::MediaServer {
public:
    explicit VideoMediaServer(Communication::Base::CommunicationManager& manager) : MediaServer(manager) {
        Register();
    }
    ~VideoMediaServer() override { Unregister(); }

    String GetName() const override { return U"Video Players"; }
    Entry CreateEntry() const override { return {GetIdentity(), GetName(), U"(in-process)"}; }
};

} // namespace Model::RealTime
