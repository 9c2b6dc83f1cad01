#pragma once

#include "Core/Windows/WindowHandle.h"
#include "Model/Base/Document/DocumentNode.h"

#include <map>

namespace UI::Support {

/// Which window shows a part of the project, so that each part has one window at most. The main window has
/// it, and whoever opens a window enters it.
class ModelViewRegistry {
public:
    using Node = Model::Base::DocumentNode;
    using WindowHandle = Core::Windows::WindowHandle;

    void Add(const Node& node, const WindowHandle& window) { windows_[node.GetIdentity()] = window; }

    /// With the keyboard. False when no window shows it.
    bool BringToTop(const Node& node) const {
        const auto found = windows_.find(node.GetIdentity());
        if (found == windows_.end() || !found->second.Exists())
            return false;
        found->second.BringToForeground();
        return true;
    }

private:
    std::map<Core::Types::Uuid, WindowHandle> windows_; ///< Also those that are closed.
};

} // namespace UI::Support
