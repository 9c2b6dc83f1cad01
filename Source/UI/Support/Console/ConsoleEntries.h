#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <vector>

namespace UI::Support {

/// Entries of a console's list, each of which is for one fixture.
template <typename Entry>
class ConsoleEntries {
public:
    static constexpr size_t None = SIZE_MAX;

    explicit ConsoleEntries(std::span<const Entry> entries) : entries_(entries), isTaken_(entries.size()) {}

    const Entry& Take(size_t index) {
        isTaken_[index] = true;
        return entries_[index];
    }
    std::vector<Entry> GetRest() const {
        std::vector<Entry> rest;
        for (size_t i = 0; i < entries_.size(); ++i) {
            if (!isTaken_[i])
                rest.push_back(entries_[i]);
        }
        return rest;
    }

    /// Finds them by something that they say.
    template <typename Key>
    class Index {
    public:
        /// Entries for which the function gives nothing aren't found.
        Index(const ConsoleEntries& entries, const std::function<std::optional<Key>(const Entry&)>& getKey)
            : entries_(entries) {
            for (size_t i = 0; i < entries.entries_.size(); ++i) {
                if (const std::optional<Key> key = getKey(entries.entries_[i]))
                    positions_.emplace(*key, i);
            }
        }

        /// The first one that isn't taken yet.
        size_t Find(const Key& key) {
            auto position = positions_.lower_bound(key);
            while (position != positions_.end() && position->first == key) {
                if (!entries_.isTaken_[position->second])
                    return position->second;
                position = positions_.erase(position);
            }
            return None;
        }

    private:
        const ConsoleEntries& entries_;
        std::multimap<Key, size_t> positions_;
    };

private:
    const std::span<const Entry> entries_;
    std::vector<bool> isTaken_;
};

} // namespace UI::Support
