#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <cstdint>
#include <optional>

namespace Communication::Base {

/// A fixture as consoles and projects tell each other of it.
struct FixtureData {
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t NoConsoleIdentifier = UINT32_MAX;

    uint32_t consoleIdentifier = NoConsoleIdentifier;

    Uuid universe; ///< Nil when it isn't patched, or where the console doesn't see it.
    uint8_t universeIndex = 0;
    uint16_t patchChannel = 0; ///< from 0
    uint16_t channelCount = 0;
    bool isSingleChannel = false; ///< A lamp behind a dimmer.

    Uuid libraryIdentifier;
    Uuid modeIdentifier;
    Uuid fixtureIdentifier;

    String make;
    String name;
    String modeName;
    String unit;
    uint16_t channel = 0; ///< of the console
    String circuit;
    String note;

    Vector3f position;
    std::optional<Vector3f> rotation; ///< Only lamps have one, and the next one. Consoles give one of them.
    std::optional<Vector3f> beamAxisRotation;
};

/// What one side has changed of a fixture.
struct FixtureModificationData {
    enum Change : uint8_t {
        Patch = 1,
        Unit = 2,
        Channel = 4,
        Circuit = 8,
        Note = 0x10,
        Transformation = 0x20,
        All = 0x3F,
    };

    uint8_t changes = 0;
    FixtureData fixture; ///< As it is now. From a console, only what has changed counts.
};

/// What the console calls a fixture that it knows from here.
struct FixtureIdentificationData {
    Core::Types::Uuid fixtureIdentifier;
    uint32_t consoleIdentifier = FixtureData::NoConsoleIdentifier;
};

/// Two marks that a console sets on its fixtures.
struct FixtureStatus {
    uint32_t consoleIdentifier = 0;
    bool isFirstSet = false;
    bool isSecondSet = false;
};

} // namespace Communication::Base
