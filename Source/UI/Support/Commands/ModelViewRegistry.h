#pragma once

#include "Core/Windows/WindowHandle.h"

#include <map>

namespace Model::Base {
class DocumentNode;
}

namespace UI::Support {

/// Which window shows a part of the project, so that each part has one window at most. The main window has
/// it; the windows enter and remove themselves.
class ModelViewRegistry {
public:
    using Node = Model::Base::DocumentNode;
    using WindowHandle = Core::Windows::WindowHandle;

    void Add(const Node& node, const WindowHandle& window) { windows_[&node] = window; }
    void Remove(const Node& node) { windows_.erase(&node); }

    /// False when no window shows it yet.
    bool BringToTop(const Node& node) const {
        const auto found = windows_.find(&node);
        if (found == windows_.end())
            return false;
        found->second.BringToTop();
        return true;
    }

private:
    std::map<const Node*, WindowHandle> windows_;
};

} // namespace UI::Support
