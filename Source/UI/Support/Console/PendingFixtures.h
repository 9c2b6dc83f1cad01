#pragma once

#include "Communication/Base/FixtureData.h"

#include <map>
#include <span>
#include <tuple>
#include <vector>

namespace Library {
class Table;
class TableEntry;
} // namespace Library

namespace UI::Support {

/// A fixture of the console that the project lacks.
struct ConsoleLinkFixtureData {
    Core::Types::Uuid identity = Core::Types::Uuid::Create();
    Communication::Base::FixtureData data;
    Library::TableEntry* libraryEntry = nullptr; ///< What it would look like; null when nobody knows.
};

/// All of them. The functions say whether they have changed anything.
class PendingFixtures {
public:
    using FixtureData = Communication::Base::FixtureData;
    /// The console's identifier, or its channel where there is none.
    using Key = std::pair<uint32_t, uint16_t>;

    /// The library may be null.
    explicit PendingFixtures(const Library::Table* library) : library_(library) {}

    bool Clear();
    /// Of one fixture, the latest counts.
    bool Add(const std::vector<FixtureData>& fixtures);
    bool Modify(const Communication::Base::FixtureModificationData& change);
    bool Remove(std::span<const uint32_t> identifiers);

    const std::map<Key, ConsoleLinkFixtureData>& Get() const { return fixtures_; }

    /// By its identifier, or else by its names. Null when there is none.
    Library::TableEntry* FindLibraryEntry(const FixtureData& fixture);

private:
    using String = Core::Types::String;

    const Library::Table* const library_;
    std::map<Key, ConsoleLinkFixtureData> fixtures_;
    /// What the library has answered.
    std::map<std::tuple<Core::Types::Uuid, String, String>, Library::TableEntry*> libraryEntries_;
};

} // namespace UI::Support
