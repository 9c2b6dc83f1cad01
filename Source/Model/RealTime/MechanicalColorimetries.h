#pragma once

#include "Core/CriticalSection.h"
#include "Core/Types/Ref.h"
#include "Model/RealTime/MechanicalColorimetry.h"

#include <vector>

namespace Model::RealTime {

/// Makes each colorimetry once, however many fixtures have such emitters. One that nobody uses any longer
/// stays until another one is made.
class MechanicalColorimetries {
public:
    using Handle = Core::Types::Ref<const MechanicalColorimetry>;

    /// On the main thread: it may wait for the workers, and no job may ask for a handle.
    Handle GetHandle(MechanicalColorimetry::EmitterDefinition emitters);

    size_t GetCount() const { return entries_.size(); }

private:
    Core::CriticalSection lock_;
    std::vector<Handle> entries_;
};

} // namespace Model::RealTime
