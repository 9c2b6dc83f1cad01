/*
 * Reports sources as they come and go, and follows universes and motion constructs with a printer
 * for each. The manager's notifications only set a flag; PrintChanges, on the main thread,
 * compares a new list with the one shown last, and then adds and removes printers to match. The
 * printers are called by the manager directly and write their lines without waiting for
 * PrintChanges.
 */
#include "Live/Watcher.h"

#include "Live/Program.h"

namespace Live {

using namespace Communication::Base;

namespace {

// Compares identities only, so a source with a new name counts as the same one.
bool Contains(const std::vector<std::pair<Core::Types::Uuid, std::string>>& names,
              const Core::Types::Uuid& identity) {
    return std::ranges::any_of(names, [&](const auto& name) { return name.first == identity; });
}

} // namespace

/// Prints each change of levels.
class Watcher::UniversePrinter final : public UniverseHandler {
public:
    UniversePrinter(Watcher& watcher, std::string key) : watcher_(watcher), key_(std::move(key)) {}

    // Nothing to do here: FollowUniverses drops the printer once the universe is no longer listed.
    void OnUniverseGone(Universe&) override {}
    // When all flags are set, live levels are reported only if they differ from the initial ones,
    // so a universe that starts dark prints nothing. With LiveChanged alone, a change back to zero
    // is printed. Blind levels count only while their time isn't 0.
    void OnLevels(Universe&, const Levels& live, const Levels& blind, uint32_t blindTime,
                  uint8_t flags) override {
        // The first call says "changed" in any case.
        const bool isLive = flags & LiveChanged && (flags != Everything || live != Levels());
        const bool isBlind = flags & BlindChanged && blindTime != 0;
        if (watcher_.isCounting_) {
            // Adds 0, 1 or 2, since live and blind levels may change in one call.
            watcher_.levelCount_ += isLive + isBlind;
            return;
        }
        if (isLive)
            Print(key_ + " live" + Format(live));
        if (isBlind)
            Print(key_ + " blind" + Format(blind));
    }

private:
    Watcher& watcher_;
    const std::string key_;
};

/// Prints each new transformation: the images of the axes, and the place.
class Watcher::MotionPrinter final : public MotionConstructHandler {
public:
    explicit MotionPrinter(std::string key) : key_(std::move(key)) {}

    void HandleMotionConstructGone() override {}
    void HandleTransformationChanged(const Core::Types::Composite::Matrix4f& transformation, bool) override {
        std::string text = key_;
        // Rows 0 to 2 are the axes, row 3 is the place.
        for (int row = 0; row < 4; ++row) {
            const auto [x, y, z] = transformation.GetAxis(row);
            text += " (" + std::to_string(x) + " " + std::to_string(y) + " " + std::to_string(z) + ")";
        }
        Print(text);
    }

private:
    const std::string key_;
};

Watcher::Watcher(Manager& manager) : manager_(manager) {
    manager_.AddHandler(*this);
}

Watcher::~Watcher() {
    // The manager has to forget this object and the printers before the members are destroyed, as
    // it holds references to them.
    manager_.RemoveHandler(*this);
    for (const auto& [identity, printer] : universes_)
        manager_.RemoveUniverseHandler(identity, *printer);
    for (const auto& [identity, printer] : constructs_)
        manager_.DetachMotionConstructHandler(identity, *printer);
}

bool Watcher::PrintChanges() {
    // The flag is cleared before the lists are read. A change that arrives in between sets it
    // again and is handled by the next call; clearing it afterwards would lose that change. It
    // starts as true, so the first call prints all that is there already.
    if (!isChanged_.exchange(false))
        return false;
    Names sources = ListSources();
    for (const auto& [identity, name] : shown_) {
        if (!Contains(sources, identity))
            Print("- " + name);
    }
    for (const auto& [identity, name] : sources) {
        if (!Contains(shown_, identity))
            Print("+ " + name);
    }
    // Has to come before the two calls below, which drop the printers of whatever isn't in shown_.
    shown_ = std::move(sources);
    FollowUniverses();
    FollowConstructs();
    return true;
}

Watcher::Names Watcher::ListSources() const {
    Names names;
    // Gives lines such as "universe KEY (NAME)". Sessions have no key and are added without this.
    const auto add = [&names](const char* kind, const Uuid& identity, const auto& key, const auto& name) {
        names.emplace_back(identity,
                           std::string(kind) + " " + key.ToStdString() + " (" + name.ToStdString() + ")");
    };
    for (const auto& universe : manager_.GetUniverses())
        add("universe", universe->GetIdentity(), universe->GetPathKey(), universe->GetDisplayName());
    for (const UserSession::Entry& session : manager_.GetUserSessions())
        names.emplace_back(session.identity, "session " + session.name.ToStdString());
    for (const MediaStream::Entry& stream : manager_.GetMediaStreams())
        add("stream", stream.identity, stream.pathKey, stream.displayName);
    for (const LiveBinding& construct : manager_.GetMotionConstructs())
        add("construct", construct.identity, construct.pathKey, construct.displayName);
    return names;
}

void Watcher::FollowUniverses() {
    // The handler is removed inside the predicate, so before the erasure destroys the printer.
    std::erase_if(universes_, [this](const auto& entry) {
        if (Contains(shown_, entry.first))
            return false;
        manager_.RemoveUniverseHandler(entry.first, *entry.second); // It waits for a call that is under way.
        return true;
    });
    for (const auto& universe : manager_.GetUniverses()) {
        const Uuid& identity = universe->GetIdentity();
        if (universes_.contains(identity))
            continue;
        auto printer = std::make_unique<UniversePrinter>(*this, universe->GetPathKey().ToStdString());
        // Kept only if the manager took it. Otherwise the printer is dropped here, and the next
        // change of sources brings another try.
        if (manager_.AddUniverseHandler(identity, *printer))
            universes_.emplace(identity, std::move(printer));
    }
}

void Watcher::FollowConstructs() {
    std::erase_if(constructs_, [this](const auto& entry) {
        if (Contains(shown_, entry.first))
            return false;
        manager_.DetachMotionConstructHandler(entry.first, *entry.second);
        return true;
    });
    for (LiveBinding& construct : manager_.GetMotionConstructs()) {
        if (constructs_.contains(construct.identity))
            continue;
        // Takes its copy of the key before the binding loses it in the next line.
        auto printer = std::make_unique<MotionPrinter>(construct.pathKey.ToStdString());
        construct.pathKey = {}; // Once it has gone, another one with its key would be found.
        if (manager_.AttachMotionConstructHandler(construct, *printer))
            constructs_.emplace(construct.identity, std::move(printer));
    }
}

} // namespace Live
