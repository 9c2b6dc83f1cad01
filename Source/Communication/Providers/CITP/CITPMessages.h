#pragma once

#include "Communication/Providers/CITP/CITPProtocol.h"

/// The layers that all CITP programs share. Fixtures are called by their channel numbers on the console.
namespace Communication::Providers::CITPProtocol {

// Peers

struct PINF_PeerName {
    static constexpr MessageKind Kind{PINF, Tag("PNam")};

    String name;

    void ListFields(auto& fields) { fields.Text(name); }
};

/// Goes to all peers, again and again.
struct PINF_PeerLocation {
    static constexpr MessageKind Kind{PINF, Tag("PLoc")};

    uint16_t listeningPort = 0; ///< 0: nobody can connect.
    String type;
    String name;
    String state;

    void ListFields(auto& fields) {
        fields(listeningPort);
        fields.Text(type, name, state);
    }
};

// Levels

struct SDMX_Capabilities {
    static constexpr MessageKind Kind{SDMX, Tag("Capa")};
    static constexpr uint16_t ChannelList = 1; ///< The peer takes lists of single channels.

    std::vector<uint16_t> capabilities;

    void ListFields(auto& fields) { fields.List16(capabilities); }
};

struct SDMX_UniverseName {
    static constexpr MessageKind Kind{SDMX, Tag("UNam")};

    uint8_t universe = 0;
    String name;

    void ListFields(auto& fields) {
        fields(universe);
        fields.Text(name);
    }
};

/// All levels that follow are encrypted as this maker does it.
struct SDMX_EncryptionIdentifier {
    static constexpr MessageKind Kind{SDMX, Tag("EnId")};

    String identifier;

    void ListFields(auto& fields) { fields.Text(identifier); }
};

struct SDMX_ChannelBlock {
    static constexpr MessageKind Kind{SDMX, Tag("ChBk")};

    bool isBlind = false;
    uint8_t universe = 0;
    uint16_t firstChannel = 0; ///< from 0
    std::vector<uint8_t> levels;

    void ListFields(auto& fields) {
        fields(isBlind, universe, firstChannel);
        fields.List16(levels);
    }
};

struct SDMX_ChannelList {
    static constexpr MessageKind Kind{SDMX, Tag("ChLs")};

    struct ChannelLevel {
        uint8_t universe = 0;
        uint16_t channel = 0; ///< from 0
        uint8_t level = 0;

        void ListFields(auto& fields) { fields(universe, channel, level); }
    };

    std::vector<ChannelLevel> levels;

    void ListFields(auto& fields) { fields.List16(levels); }
};

/// The console's levels come by another protocol. "ArtNet/0/0/1" names the universe that is its first one.
struct SDMX_SetExternalSource {
    static constexpr MessageKind Kind{SDMX, Tag("SXSr")};

    String connection;

    void ListFields(auto& fields) { fields.Text(connection); }
};

/// The same for a single universe.
struct SDMX_SetExternalUniverseSource {
    static constexpr MessageKind Kind{SDMX, Tag("SXUS")};

    uint8_t universe = 0;
    String connection;

    void ListFields(auto& fields) {
        fields(universe);
        fields.Text(connection);
    }
};

// The patch

struct FPTC_Patch {
    static constexpr MessageKind Kind{FPTC, Tag("Ptch")};

    uint16_t fixture = 0;
    uint8_t universe = 0;
    uint8_t reserved = 0;
    uint16_t channel = 0;
    uint16_t channelCount = 0;
    String make;
    String name;

    void ListFields(auto& fields) {
        fields(fixture, universe, reserved, channel, channelCount);
        fields.Text(make, name);
    }
};

struct FPTC_Unpatch {
    static constexpr MessageKind Kind{FPTC, Tag("UPtc")};

    std::vector<uint16_t> fixtures;

    void ListFields(auto& fields) { fields.List16(fixtures); }
};

/// Asks for the patch of these fixtures; without any, for all.
struct FPTC_SendPatch {
    static constexpr MessageKind Kind{FPTC, Tag("SPtc")};

    std::vector<uint16_t> fixtures;

    void ListFields(auto& fields) { fields.List16(fixtures); }
};

// The selection

struct FSEL_Select {
    static constexpr MessageKind Kind{FSEL, Tag("Sele")};

    bool isComplete = false; ///< Whatever else is selected no longer is.
    uint8_t reserved = 0;
    std::vector<uint16_t> fixtures;

    void ListFields(auto& fields) {
        fields(isComplete, reserved);
        fields.List16(fixtures);
    }
};

struct FSEL_Deselect {
    static constexpr MessageKind Kind{FSEL, Tag("DeSe")};

    std::vector<uint16_t> fixtures;

    void ListFields(auto& fields) { fields.List16(fixtures); }
};

// Media servers. Each message has a version of this layer: 0x0102 is 1.2. Formats are tags, as "JPEG".

struct MSEX_ClientInformation {
    static constexpr MessageKind Kind{MSEX, Tag("CInf")};
    static constexpr uint16_t version = 0x0102;

    std::vector<uint16_t> supportedVersions;

    void ListFields(auto& fields) { fields.List8(supportedVersions); }
};

/// What controls a layer of the server: "ArtNet/0/0/1".
struct MSEX_LayerSource {
    String connection;

    void ListFields(auto& fields) { fields.Text(connection); }
};

struct MSEX_ServerInformation {
    static constexpr MessageKind Kind{MSEX, Tag("SInf")};

    String productName;
    uint8_t productVersionMajor = 0;
    uint8_t productVersionMinor = 0;
    std::vector<MSEX_LayerSource> layers;
    uint16_t version = 0x0101; ///< or 1.0

    void ListFields(auto& fields) {
        fields.WideText(productName);
        fields(productVersionMajor, productVersionMinor);
        fields.List8(layers);
    }
};

struct MSEX_ServerInformation2 {
    static constexpr MessageKind Kind{MSEX, Tag("SInf")};
    static constexpr uint16_t version = 0x0102;

    Core::Types::Uuid uuid;
    String productName;
    uint8_t productVersionMajor = 0;
    uint8_t productVersionMinor = 0;
    uint8_t productVersionBugfix = 0;
    std::vector<uint16_t> supportedVersions;
    uint16_t supportedLibraryTypes = 0;
    std::vector<uint32_t> thumbnailFormats;
    std::vector<uint32_t> streamFormats;
    std::vector<MSEX_LayerSource> layers;

    void ListFields(auto& fields) {
        fields.UuidText(uuid);
        fields.WideText(productName);
        fields(productVersionMajor, productVersionMinor, productVersionBugfix);
        fields.List8(supportedVersions);
        fields(supportedLibraryTypes);
        fields.List8(thumbnailFormats);
        fields.List8(streamFormats);
        fields.List8(layers);
    }
};

struct MSEX_Nack {
    static constexpr MessageKind Kind{MSEX, Tag("Nack")};
    static constexpr uint16_t version = 0x0102;

    uint32_t receivedCode = 0; ///< of the message that is refused

    void ListFields(auto& fields) { fields(receivedCode); }
};

struct MSEX_GetVideoSources {
    static constexpr MessageKind Kind{MSEX, Tag("GVSr")};

    uint16_t version = 0x0102; ///< the server's

    void ListFields(auto&) {}
};

struct MSEX_VideoSources {
    static constexpr MessageKind Kind{MSEX, Tag("VSrc")};
    static constexpr uint16_t version = 0x0102; ///< or an older one

    struct Source {
        uint16_t identifier = 0;
        String name;
        uint8_t physicalOutput = 0;
        uint8_t layer = 0;
        uint16_t flags = 0;
        uint16_t width = 0;
        uint16_t height = 0;

        friend bool operator==(const Source&, const Source&) = default;

        void ListFields(auto& fields) {
            fields(identifier);
            fields.WideText(name);
            fields(physicalOutput, layer, flags, width, height);
        }
    };

    std::vector<Source> sources;

    void ListFields(auto& fields) { fields.List16(sources); }
};

/// The server sends frames of this source for so many seconds.
struct MSEX_RequestStream {
    static constexpr MessageKind Kind{MSEX, Tag("RqSt")};

    uint16_t version = 0x0102; ///< the server's
    uint16_t source = 0;
    uint32_t format = 0;
    uint16_t width = 0;
    uint16_t height = 0;
    uint8_t framesPerSecond = 0;
    uint8_t timeout = 0;

    void ListFields(auto& fields) { fields(source, format, width, height, framesPerSecond, timeout); }
};

struct MSEX_StreamFrame {
    static constexpr MessageKind Kind{MSEX, Tag("StFr")};

    uint16_t source = 0;
    uint32_t format = 0;
    uint16_t width = 0;
    uint16_t height = 0;
    std::vector<uint8_t> data;
    uint16_t version = 0x0101; ///< or 1.0

    void ListFields(auto& fields) {
        fields(source, format, width, height);
        fields.List16(data);
    }
};

/// Goes to all peers, so it says whose it is.
struct MSEX_StreamFrame2 {
    static constexpr MessageKind Kind{MSEX, Tag("StFr")};
    static constexpr uint16_t version = 0x0102;

    Core::Types::Uuid mediaServer;
    MSEX_StreamFrame frame;

    void ListFields(auto& fields) {
        fields.UuidText(mediaServer);
        fields(frame);
    }
};

} // namespace Communication::Providers::CITPProtocol
