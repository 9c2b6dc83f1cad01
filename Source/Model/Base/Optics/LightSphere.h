#pragma once

#include "Core/CriticalSection.h"
#include "Core/ReferenceCounted.h"
#include "Model/Base/Optics/LightSphereRealTimeParameters.h"

namespace Model::Base {

/// A ball that shines to all sides, as the renderer sees it. The fixture writes its state when it changes,
/// and the renderer copies it in each frame. Any thread may come.
class LightSphere : public Core::ReferenceCounted {
public:
    struct RealTimeState {
        bool throwsLight = true;
        LightSphereRealTimeParameters parameters{};
    };

    /// Calls the function with the state, which nobody else reads or writes meanwhile.
    template <typename Function>
    void UpdateState(Function function) {
        const Core::CriticalSectionGuard guard(lock_);
        function(state_);
    }
    RealTimeState CopyRealTimeState() const {
        const Core::CriticalSectionGuard guard(lock_);
        return state_;
    }

private:
    mutable Core::CriticalSection lock_;
    RealTimeState state_;
};

} // namespace Model::Base
