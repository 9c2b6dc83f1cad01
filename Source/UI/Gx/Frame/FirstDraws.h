#pragma once

#include "UI/Gx/Lighting/LightSourceGroup.h"

#include <unordered_set>

namespace UI::Gx {

/// Which groups of lamps a view has drawn already. The software renderer compiles a program with its first
/// draw, and that takes longer than a frame. So each group is drawn once when it comes, dark as it may be,
/// and not when its first lamp lights up in the show.
class FirstDraws {
public:
    bool IsDue(const LightSourceGroup& group) const { return !drawn_.contains(group.lightList.Get()); }
    void Note(const LightSourceGroup& group) { drawn_.insert(group.lightList.Get()); }

private:
    std::unordered_set<const LightListHandle*> drawn_; ///< only compared
};

} // namespace UI::Gx
