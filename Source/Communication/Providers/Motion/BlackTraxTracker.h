/*
 * A tracker known by the name that the packets give it; its key and its display name are built
 * from this name.
 */
#pragma once

#include "Communication/Providers/Motion/Tracker.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

class BlackTraxTracker : public Tracker {
public:
    BlackTraxTracker(Base::Provider& provider, String name) : Tracker(provider), name_(std::move(name)) {}
    // Called here and not left to the base class, whose destructor runs when name_ and these
    // overrides are gone.
    ~BlackTraxTracker() override { Unregister(); }

    const String& GetKey() const { return name_; }
    String GetDisplayName() const override { return Core::Types::Format(U"BlackTrax Tracker {0}", name_); }
    String GetShortKey() const override { return Core::Types::Format(U"BlackTrax{0}", name_); }
    String GetPathKey() const override { return Core::Types::Format(U"BlackTrax/{0}", name_); }

private:
    const String name_;
};

} // namespace Communication::Providers
