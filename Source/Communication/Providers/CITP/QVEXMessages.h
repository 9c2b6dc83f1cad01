/*
 * Describes the messages of this layer as plain structs. A message has a `Kind`, which identifies
 * it, and `ListFields`, which hands its members to a visitor in the order they have in the
 * message; parts that are nested in messages have `ListFields` alone. Changing the order, the type
 * or the number of the listed fields therefore changes the format that the other side has to
 * understand. The digits in `List8`, `List16` and `List32` are the bits of the count that precedes
 * a list, and so limit its length.
 */
#pragma once

#include "Communication/Providers/CITP/CITPProtocol.h"
#include "Core/Comparer.h"
#include "Core/Types/Composite/Vector3f.h"

/// The layer by which a console shares its show with this program, and by which lasers send their frames.
/// Fixtures are called by the console's identifiers, and all texts are wide ones.
namespace Communication::Providers::CITPProtocol {

using Core::Types::Uuid;
using Core::Types::Composite::Vector3f;

/// Refuses a message.
struct QVEX_NACK {
    static constexpr MessageKind Kind{QVEX, 0xFFFFFFFF};

    enum Reason : uint8_t { UnknownMessage = 0, DamagedMessage = 1, NoImage = 3 };

    uint8_t reason = UnknownMessage;

    void ListFields(auto& fields) { fields(reason); }
};

// What this program shows

struct QVEX_GetLiveViewStatus {
    static constexpr MessageKind Kind{QVEX, 0x00000100};

    // Nothing is listed, because the kind alone makes up the request.
    void ListFields(auto&) {}
};

struct QVEX_LiveViewStatus {
    static constexpr MessageKind Kind{QVEX, 0x00000101};

    uint8_t state = 0;
    uint16_t width = 0;
    uint16_t height = 0;
    Vector3f cameraPosition;
    Vector3f cameraRotation;

    void ListFields(auto& fields) { fields(state, width, height, cameraPosition, cameraRotation); }
};

// Size and camera have the same types and order as in `QVEX_LiveViewStatus`, so what a status has
// told can be asked for unchanged.
struct QVEX_GetLiveViewImage {
    static constexpr MessageKind Kind{QVEX, 0x00000200};

    uint8_t format = 0;
    uint16_t width = 0;
    uint16_t height = 0;
    Vector3f cameraPosition;
    Vector3f cameraRotation;

    void ListFields(auto& fields) { fields(format, width, height, cameraPosition, cameraRotation); }
};

struct QVEX_LiveViewImage {
    static constexpr MessageKind Kind{QVEX, 0x00000201};

    uint8_t format = 1;
    std::vector<uint8_t> data;

    void ListFields(auto& fields) {
        fields(format);
        // An image soon has more than the 65535 bytes that a count of 16 bits could express.
        fields.List32(data);
    }
};

// Cues

struct QVEX_SetCueRecordingCapabilities {
    static constexpr MessageKind Kind{QVEX, 0x00010100};
    // A value for `mode`, which is otherwise 0.
    static constexpr uint8_t CanRecord = 1;

    struct Option {
        String identifier;
        String name;
        String value;

        void ListFields(auto& fields) { fields.WideText(identifier, name, value); }
    };

    uint8_t mode = 0;
    std::vector<Option> options;

    void ListFields(auto& fields) {
        fields(mode);
        // The count has 8 bits, so there can be 255 options at most.
        fields.List8(options);
    }
};

struct QVEX_RecordCue {
    static constexpr MessageKind Kind{QVEX, 0x00010200};

    // Has no name, unlike the option in the capabilities: the identifier is enough to say which
    // option the value is for.
    struct Option {
        String identifier;
        String value;

        void ListFields(auto& fields) { fields.WideText(identifier, value); }
    };

    std::vector<Option> options;

    void ListFields(auto& fields) { fields.List8(options); }
};

struct QVEX_SetClearRecorderCapability {
    static constexpr MessageKind Kind{QVEX, 0x00010300};

    // Steps of one scale and not bits: 2 is sent alone, without 1.
    enum Capability : uint8_t { CannotClear = 0, CanClear = 1, CanClearNow = 2 };

    uint8_t capability = CannotClear;

    void ListFields(auto& fields) { fields(capability); }
};

struct QVEX_ClearRecorder {
    static constexpr MessageKind Kind{QVEX, 0x00010400};

    void ListFields(auto&) {}
};

// The show

struct QVEX_EnterShow {
    static constexpr MessageKind Kind{QVEX, 0x00020100};

    String showName;

    void ListFields(auto& fields) { fields.WideText(showName); }
};

// Carries no name, so it can only mean the show that was entered before.
struct QVEX_LeaveShow {
    static constexpr MessageKind Kind{QVEX, 0x00020101};

    void ListFields(auto&) {}
};

/// What the rotation of a fixture means from now on, in both directions.
struct QVEX_SetRotationMode {
    static constexpr MessageKind Kind{QVEX, 0x00020150};
    static constexpr uint8_t OfBeamAxis = 1; ///< else of the object

    uint8_t mode = 0;

    void ListFields(auto& fields) { fields(mode); }
};

// Fixtures

/// Where a fixture is patched, stands, and what is written at it.
struct QVEX_FixturePlace {
    bool isPatched = false;
    // With 8 bits, 255 is the last universe that can be expressed.
    uint8_t universe = 0;
    uint16_t address = 0;
    String unit;
    uint16_t channel = 0; ///< of the console
    String circuit;
    String note;
    Vector3f position;
    Vector3f rotation;

    // The calls alternate between plain fields and texts because `channel` stands between the
    // texts in the message. Gathering the texts in one call would move it.
    void ListFields(auto& fields) {
        fields(isPatched, universe, address);
        fields.WideText(unit);
        fields(channel);
        fields.WideText(circuit, note);
        fields(position, rotation);
    }
};

struct QVEX_FixtureListRequest {
    static constexpr MessageKind Kind{QVEX, 0x00020200};

    void ListFields(auto&) {}
};

struct QVEX_FixtureList {
    static constexpr MessageKind Kind{QVEX, 0x00020201};

    enum ListKind : uint8_t { Answer = 0, NewFixtures = 1, ExchangedFixtures = 2 };

    /// Other types exist, and are ignored.
    enum class IdentifierType : uint8_t { Library = 2, Mode = 3, Fixture = 4 };
    struct Identifier {
        // Kept as a plain number, so that a type without a name in `IdentifierType` can still be
        // held and passed over.
        uint8_t type = 0;
        // Goes with its own length, which lets a reader get past identifiers of unknown types. For
        // the known types it holds a uuid in the byte order of the message, so use `AddIdentifier`
        // and `FindIdentifier` rather than the bytes themselves.
        std::vector<uint8_t> data;

        void ListFields(auto& fields) {
            fields(type);
            fields.List16(data);
        }
    };

    struct Fixture {
        uint32_t consoleIdentifier = UINT32_MAX; ///< or none
        String make;
        String name;
        String modeName;
        uint16_t channelCount = 0;
        bool isSingleChannel = false;
        std::vector<Identifier> identifiers;
        QVEX_FixturePlace place;

        // Appends without looking for an earlier one, so a type that is added twice is also sent
        // twice. `FindIdentifier` then returns the last.
        void AddIdentifier(IdentifierType type, const Uuid& uuid);
        Uuid FindIdentifier(IdentifierType type) const; ///< Nil when there is none.

        void ListFields(auto& fields) {
            fields(consoleIdentifier);
            fields.WideText(make, name, modeName);
            fields(channelCount, isSingleChannel);
            fields.List8(identifiers);
            fields(place);
        }
    };

    /// The order in which they are sent: those without a patch, and then by their addresses.
    class FixturePatchComparer : public Core::Comparer<Fixture> {
    public:
        // Fixtures without a patch are still compared by universe and address among themselves.
        // Equal places give 0, whatever else differs.
        int Compare(const Fixture& a, const Fixture& b) const override;
    };

    uint8_t kind = Answer;
    std::vector<Fixture> fixtures;

    void ListFields(auto& fields) {
        fields(kind);
        fields.List16(fixtures);
    }
};

struct QVEX_FixtureModify {
    static constexpr MessageKind Kind{QVEX, 0x00020202};

    struct Fixture {
        // The default is no marker for a missing identifier here, unlike UINT32_MAX in
        // `QVEX_FixtureList`, so it has to be set.
        uint32_t consoleIdentifier = 0;
        uint8_t changes = 0; ///< One bit each: patch, unit, channel, circuit, note, position with rotation.
        // Sent in full even if a single bit is set in `changes`. Fields whose bit is clear mustn't
        // be taken as news.
        QVEX_FixturePlace place;

        void ListFields(auto& fields) { fields(consoleIdentifier, changes, place); }
    };

    std::vector<Fixture> fixtures;

    void ListFields(auto& fields) { fields.List16(fixtures); }
};

struct QVEX_FixtureRemove {
    static constexpr MessageKind Kind{QVEX, 0x00020203};

    std::vector<uint32_t> consoleIdentifiers;

    void ListFields(auto& fields) { fields.List16(consoleIdentifiers); }
};

/// Tells what the console calls the fixtures that it got.
struct QVEX_FixtureIdentify {
    static constexpr MessageKind Kind{QVEX, 0x00020204};

    struct Fixture {
        // The fixture's own identity. Paired with the console's number it gives the link that the
        // messages for changes, removal and selection need, since they call fixtures by that
        // number alone.
        Uuid fixture;
        uint32_t consoleIdentifier = 0;

        void ListFields(auto& fields) { fields(fixture, consoleIdentifier); }
    };

    std::vector<Fixture> fixtures;

    void ListFields(auto& fields) { fields.List16(fixtures); }
};

/// All that are selected.
struct QVEX_FixtureSelection {
    static constexpr MessageKind Kind{QVEX, 0x00020300};

    // The whole selection and not a difference, so an empty list means that nothing is selected.
    std::vector<uint32_t> consoleIdentifiers;

    void ListFields(auto& fields) { fields.List16(consoleIdentifiers); }
};

struct QVEX_FixtureConsoleStatus {
    static constexpr MessageKind Kind{QVEX, 0x00020400};

    struct Fixture {
        uint32_t consoleIdentifier = 0;
        bool isFirstSet = false;
        bool isSecondSet = false;

        void ListFields(auto& fields) { fields(consoleIdentifier, isFirstSet, isSecondSet); }
    };

    std::vector<Fixture> fixtures;

    void ListFields(auto& fields) { fields.List16(fixtures); }
};

// Lasers

struct QVEX_GetLaserFeedList {
    static constexpr MessageKind Kind{QVEX, 0x00030100};

    void ListFields(auto&) {}
};

struct QVEX_LaserFeedList {
    static constexpr MessageKind Kind{QVEX, 0x00030101};

    struct Feed {
        String name;

        void ListFields(auto& fields) { fields.WideText(name); }
    };

    // Appears again in `QVEX_LaserFeedFrame`. As frames go to all peers, it tells whose feeds they
    // belong to.
    uint32_t source = 0;
    // A feed has no number of its own, only its place in this list, which fits the 8 bits of
    // `feed` in the messages below.
    std::vector<Feed> feeds;

    void ListFields(auto& fields) {
        fields(source);
        fields.List8(feeds);
    }
};

struct QVEX_LaserFeedControl {
    static constexpr MessageKind Kind{QVEX, 0x00030102};

    uint8_t feed = 0;
    uint8_t frameRate = 0;

    void ListFields(auto& fields) { fields(feed, frameRate); }
};

/// Also goes to all peers.
struct QVEX_LaserFeedFrame {
    static constexpr MessageKind Kind{QVEX, 0x00030200};

    uint32_t source = 0;
    uint8_t feed = 0;
    uint32_t sequence = 0;
    // Counts points, not bytes; the length of `points` follows from the end of the message.
    uint16_t pointCount = 0;
    std::vector<uint8_t> points;

    void ListFields(auto& fields) {
        fields(source, feed, sequence, pointCount);
        // Takes all that remains, without a count ahead of it, so it has to stay the last field.
        fields.Rest(points);
    }
};

struct QVEX_LaserFeedEncryption {
    static constexpr MessageKind Kind{QVEX, 0x00030201};

    String identifier;

    void ListFields(auto& fields) { fields.WideText(identifier); }
};

} // namespace Communication::Providers::CITPProtocol
