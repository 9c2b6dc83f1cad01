#pragma once

#include "Communication/Base/FixtureData.h"
#include "Communication/Base/UserSessionHandler.h"

#include <deque>
#include <mutex>
#include <optional>
#include <vector>

namespace UI::Support {

/// What a console has said, in the form of `UserSessionHandler`.
struct ConsoleMessage {
    enum class Kind : uint8_t {
        ShowEntered,
        ShowLeft,
        FixtureListRequest, ///< for these channels; none stands for all
        Status,

        // The patch

        FixtureList,
        Identify,
        Modify,
        Remove, ///< these identifiers

        // Selections

        Select,     ///< these channels, too
        SelectOnly, ///< these channels
        Deselect,   ///< these channels; none stands for all
        SelectIdentifiers,
    };

    bool IsSelection() const { return kind >= Kind::Select; }
    size_t GetSize() const;

    Core::Types::Uuid session;
    Kind kind;
    Core::Types::String showName = {};
    uint16_t request = 0;
    std::vector<uint16_t> channels = {};
    std::vector<uint32_t> identifiers = {};
    std::vector<Communication::Base::FixtureStatus> statuses = {};
    Communication::Base::UserSessionHandler::FixtureListKind listKind = {};
    std::vector<Communication::Base::FixtureData> fixtures = {};
    std::vector<Communication::Base::FixtureIdentificationData> identifications = {};
    std::vector<Communication::Base::FixtureModificationData> modifications = {};
};

/// Holds messages of consoles until the main thread has time for them. However many come, it stays small, and
/// nobody waits.
class ConsoleInbox {
public:
    static constexpr size_t MostBytes = 16 << 20; ///< Beyond it, messages are dropped.

    // From any thread

    /// A selection takes the place of those that wait and make no difference after it.
    void Add(ConsoleMessage message);
    /// The oldest one. Nothing when there is none.
    std::optional<ConsoleMessage> Take();

private:
    struct Entry {
        uint64_t number;
        ConsoleMessage message;
    };
    using Queue = std::deque<Entry>;

    void DropSelectionsBefore(ConsoleMessage::Kind kind);
    void Drop(Queue::iterator first, Queue::iterator last);

    std::mutex mutex_; ///< Nothing is called under it.
    uint64_t lastNumber_ = 0;
    size_t bytes_ = 0;
    Queue selections_;
    Queue others_;
};

} // namespace UI::Support
