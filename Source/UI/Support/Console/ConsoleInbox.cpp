/*
 * Queues console messages for a later reader and bounds the memory they take. Selections wait
 * apart from the other messages, so that a newer one can drop those it outdates, and the running
 * number of each entry lets Take merge both queues back into the order of arrival. The byte count
 * covers both queues. A message is added and subtracted by its GetSize, which therefore must not
 * change while it waits.
 */
#include "UI/Support/Console/ConsoleInbox.h"

namespace UI::Support {

using Kind = ConsoleMessage::Kind;

namespace {

size_t GetSize(const Core::Types::String& text) {
    return text.GetLength() * sizeof(char32_t);
}

size_t GetSize(const Communication::Base::FixtureData& fixture) {
    size_t size = sizeof fixture;
    for (const auto* const text :
         {&fixture.make, &fixture.name, &fixture.modeName, &fixture.unit, &fixture.circuit, &fixture.note})
        size += GetSize(*text);
    return size;
}

} // namespace

size_t ConsoleMessage::GetSize() const {
    size_t size = sizeof *this + UI::Support::GetSize(showName) + channels.size() * sizeof channels[0] +
                  identifiers.size() * sizeof identifiers[0] + statuses.size() * sizeof statuses[0] +
                  identifications.size() * sizeof identifications[0];
    for (const auto& fixture : fixtures)
        size += UI::Support::GetSize(fixture);
    for (const auto& modification : modifications)
        size += UI::Support::GetSize(modification.fixture);
    return size;
}

void ConsoleInbox::Add(ConsoleMessage message) {
    const std::lock_guard lock(mutex_);
    DropSelectionsBefore(message.kind);
    const size_t size = message.GetSize();
    // As bytes_ never exceeds MostBytes, the subtraction can't wrap. With 1,000 bytes left, a
    // message of 1,000 still fits.
    if (size > MostBytes - bytes_)
        return;
    bytes_ += size;
    (message.IsSelection() ? selections_ : others_).push_back({++lastNumber_, std::move(message)});
}

/// Selections by identifiers say it for all fixtures, so only the first one that waits can be such.
void ConsoleInbox::DropSelectionsBefore(Kind kind) {
    if (kind == Kind::SelectIdentifiers) {
        Drop(selections_.begin(), selections_.end());
    } else if (kind == Kind::SelectOnly) {
        const bool isFirstByIdentifiers =
            !selections_.empty() && selections_.front().message.kind == Kind::SelectIdentifiers;
        // The bool counts as 0 or 1. Of SelectIdentifiers, Select, Deselect the first one stays,
        // since SelectOnly doesn't reach fixtures that the console doesn't drive.
        Drop(selections_.begin() + isFirstByIdentifiers, selections_.end());
    }
}

void ConsoleInbox::Drop(Queue::iterator first, Queue::iterator last) {
    for (auto entry = first; entry != last; ++entry)
        bytes_ -= entry->message.GetSize();
    selections_.erase(first, last);
}

std::optional<ConsoleMessage> ConsoleInbox::Take() {
    const std::lock_guard lock(mutex_);
    if (selections_.empty() && others_.empty())
        return std::nullopt;
    const bool isSelectionNext =
        others_.empty() || (!selections_.empty() && selections_.front().number < others_.front().number);
    Queue& queue = isSelectionNext ? selections_ : others_;
    ConsoleMessage message = std::move(queue.front().message);
    queue.pop_front();
    // Measured on the message taken out, since the one in the queue has been moved from.
    bytes_ -= message.GetSize();
    return message;
}

} // namespace UI::Support
