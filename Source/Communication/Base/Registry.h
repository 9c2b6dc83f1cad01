#pragma once

#include "Communication/Base/LiveBinding.h"
#include "Core/CriticalSection.h"

#include <algorithm>
#include <functional>
#include <type_traits>
#include <vector>

namespace Communication::Base {

/// The live sources of one kind that are there at present, in the order of their coming. Each belongs to its
/// provider.
template <typename Source>
struct Registry {
    void Add(Source& source) {
        const Core::CriticalSectionGuard guard(lock);
        sources.push_back(&source);
    }
    void Remove(Source& source) {
        const Core::CriticalSectionGuard guard(lock);
        const auto found = std::ranges::find(sources, &source);
        if (found != sources.end())
            sources.erase(found);
    }

    /// The source stays until the function returns. False when there is none.
    bool Use(const Core::Types::Uuid& identity, const std::function<void(Source&)>& use) const {
        const Core::CriticalSectionGuard guard(lock);
        Source* const source = Find(identity);
        if (source)
            use(*source);
        return source;
    }

    /// What the function makes of each.
    template <typename Function>
    auto List(Function create) const {
        std::vector<std::invoke_result_t<Function, const Source&>> list;
        const Core::CriticalSectionGuard guard(lock);
        for (const Source* const source : sources)
            list.push_back(create(*source));
        return list;
    }

    // These need the lock, as long as you use the result. Null when there is none.

    Source* Find(const Core::Types::Uuid& identity) const {
        const auto found = std::ranges::find(sources, identity, &Source::GetIdentity);
        return found == sources.end() ? nullptr : *found;
    }
    Source* FindByPathKey(const Core::Types::String& key) const {
        const auto found = std::ranges::find(sources, key, &Source::GetPathKey);
        return found == sources.end() ? nullptr : *found;
    }
    Source* Find(const LiveBinding& binding) const {
        Source* const source = Find(binding.identity);
        return source || binding.pathKey.IsNull() ? source : FindByPathKey(binding.pathKey);
    }

    mutable Core::CriticalSection lock;
    std::vector<Source*> sources;
};

} // namespace Communication::Base
