#pragma once

#include <optional>

namespace UI::Support::ControlPane {

/// What all agree on that have a value.
template <typename T>
class CommonValue {
public:
    void Add(const std::optional<T>& value) {
        isMixed_ = isMixed_ || (value && first_ && *value != *first_);
        first_ = first_ ? first_ : value;
    }

    /// Nothing when they differ, and when there is none.
    std::optional<T> Get() const { return isMixed_ ? std::nullopt : first_; }
    std::optional<T> GetFirst() const { return first_; }
    bool IsMixed() const { return isMixed_; }

private:
    std::optional<T> first_;
    bool isMixed_ = false;
};

} // namespace UI::Support::ControlPane
