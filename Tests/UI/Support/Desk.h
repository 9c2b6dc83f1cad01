/*
 * Registers a session with the communication manager, passes selections on to the session's
 * handler, and turns what the manager sends back into one line of text. Calls go out through
 * Select and SelectIdentifiers; answers arrive through the Send overrides, which append to a
 * shared log. Take hands that log over and empties it, so a test acts first and then compares the
 * text.
 */
#pragma once

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/FixtureData.h"

#include <string>
#include <vector>

namespace UI::Support {

using Communication::Base::UserSession;

// Puts a space before a number once there is text, so {1, 2, 7} gives "1 2 7" and an empty list
// gives "".
template <typename Number>
std::string Join(const std::vector<Number>& numbers) {
    std::string text;
    for (const Number number : numbers)
        text += (text.empty() ? "" : " ") + std::to_string(number);
    return text;
}

/// A console that drives one universe, and writes down what it is told.
class Desk : public UserSession {
public:
    // The manager is kept by reference and called again in the destructor, so it must outlive the
    // desk.
    explicit Desk(Communication::Base::CommunicationManager& manager, const Core::Types::Uuid& universe = {},
                  Type type = Type::Console)
        : manager_(manager), universe_(universe), type_(type) {
        // Comes last, when the members are set, because the manager gets the desk itself and may
        // call its overrides from here on.
        manager_.RegisterUserSession(*this);
    }
    ~Desk() override {
        // The handler goes while the desk is still registered and whole; after this body its
        // members are destroyed.
        DismissHandler();
        manager_.UnregisterUserSession(*this);
    }

    using UserSession::Dispatch;
    void Select(const Channels& channels, bool isComplete = true) {
        // HandleFixtureSelection is overloaded, so the template arguments spell out which
        // signature is meant.
        Dispatch<const Channels&, bool>(&Communication::Base::UserSessionHandler::HandleFixtureSelection,
                                        channels, isComplete);
    }
    void SelectIdentifiers(const Identifiers& identifiers) {
        Dispatch<const Identifiers&>(&Communication::Base::UserSessionHandler::HandleFixtureSelection,
                                     identifiers);
    }
    // Leaves the log empty, so the next call returns only what was noted since.
    std::string Take() { return std::exchange(told_, {}); }

    String GetName() const override { return U"Desk"; }
    Type GetType() const override { return type_; }
    String GetShowName() const override { return {}; }
    std::optional<uint8_t> FindUniverseIndex(const Core::Types::Uuid& universe) const override {
        // A desk made without a universe holds a nil one, which matches nothing, not even another
        // nil. Otherwise the index is always 3.
        return universe == universe_ && !universe.IsNil() ? std::optional<uint8_t>(3) : std::nullopt;
    }
    void SendChannelParameters(const std::vector<ChannelParameters>& parameters) override {
        for (const ChannelParameters& each : parameters)
            Note("point " + Join(std::vector{each.channel, each.pan, each.tilt}));
    }
    bool SupportsPatching() const override { return true; }
    void SendChannelLevels(const Core::Types::Uuid&, const std::vector<ChannelLevel>& levels) override {
        for (const ChannelLevel& level : levels)
            Note("level " + Join(std::vector<int>{level.channel, level.level}));
    }
    void RequestFixtureList() override { Note("list?"); }
    void SendFixtureList(const std::vector<Communication::Base::FixtureData>& sent, FixtureListKind kind,
                         uint16_t request) override {
        // Replaced whatever the kind, before NameFixtures reads it for the note.
        fixtures = sent;
        if (kind == FixtureListKind::Answer)
            Note("list " + std::to_string(request));
        else
            Note((kind == FixtureListKind::NewFixtures ? "new" : "exchanged") + NameFixtures());
    }
    /// Which ones, and what has changed of the last of them.
    void
    SendFixtureModify(const std::vector<Communication::Base::FixtureModificationData>& changes) override {
        fixtures.clear();
        for (const auto& change : changes)
            fixtures.push_back(change.fixture);
        // Reads the last change, so the list must not be empty. Channels 4 and 5, the last with
        // changes 2, give "modified 4 5: 2; ".
        Note("modified" + NameFixtures() + ": " + std::to_string(changes.back().changes));
    }
    void SendFixtureRemove(const Channels& channels, const Identifiers& identifiers) override {
        // An empty list leaves its place blank, so no channels and identifier 7 read "removed
        // identifiers 7; " with two spaces.
        Note("removed " + Join(channels) + " identifiers " + Join(identifiers));
    }
    void SendFixtureSelection(const Channels& selected, const Channels& newlySelected,
                              const Channels& deselected, const Identifiers& identifiers) override {
        Note("selected " + Join(selected) + " new " + Join(newlySelected) + " old " + Join(deselected) +
             " identifiers " + Join(identifiers));
    }

    std::vector<Communication::Base::FixtureData> fixtures;

private:
    void SendShowState(bool isLinked, const String& showName) override {
        Note(isLinked ? "show " + showName.ToStdString() : "no show");
    }
    std::string NameFixtures() const {
        std::string names;
        for (const auto& fixture : fixtures)
            names += " " + std::to_string(fixture.channel);
        return names;
    }
    void Note(const std::string& text) { told_ += text + "; "; }

    Communication::Base::CommunicationManager& manager_;
    const Core::Types::Uuid universe_;
    const Type type_;
    std::string told_;
};

} // namespace UI::Support
