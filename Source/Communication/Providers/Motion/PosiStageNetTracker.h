#pragma once

#include "Communication/Providers/Motion/Tracker.h"

#include <mutex>

namespace Communication::Providers {

class PosiStageNetTracker : public Tracker {
public:
    PosiStageNetTracker(Base::Provider& provider, uint16_t number) : Tracker(provider), number_(number) {}
    ~PosiStageNetTracker() override { Unregister(); }

    uint16_t GetKey() const { return number_; }
    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;

    /// Null for what nobody has told.
    void SetNames(const String& system, const String& name);

private:
    const uint16_t number_;

    mutable std::mutex namesMutex_; ///< Guards what follows. Nobody else is called under it.
    String system_;
    String name_;
};

} // namespace Communication::Providers
