#pragma once

#include "Communication/Base/LiveBinding.h"
#include "Communication/Base/MotionConstructHandler.h"

#include <atomic>

namespace Model::Base {

class MotionConstructBroker;

using MotionConstructBinding = Communication::Base::LiveBinding;

/// What a motion broker tells its owner, on the thread that moves the construct.
class MotionConstructBrokerHandler {
public:
    virtual void HandleMotion(MotionConstructBroker& broker,
                              const Core::Types::Composite::Matrix4f& transformation, bool absolute) = 0;
    /// Also on the main thread, when the owner itself changes the binding.
    virtual void HandleMotionLost(MotionConstructBroker& broker) = 0;

protected:
    ~MotionConstructBrokerHandler() = default;
};

/// Lets a motion fixture follow the live construct that its binding names.
///
/// The owner binds it while it is attached to the document, and gives it an empty binding when it is
/// detached, all on the main thread.
class MotionConstructBroker : private Communication::Base::MotionConstructHandler {
public:
    explicit MotionConstructBroker(MotionConstructBrokerHandler& owner) : owner_(owner) {}
    MotionConstructBroker(const MotionConstructBroker&) = delete;
    MotionConstructBroker& operator=(const MotionConstructBroker&) = delete;
    ~MotionConstructBroker() { Detach(); }

    /// Nothing happens for the same path key: another identity or name is no other construct.
    void SetBinding(const MotionConstructBinding& binding);
    /// For brokers that have not found their construct, or have lost it: looks for it again.
    void Connect();
    void Disconnect();
    /// With the identity and the name that the construct has now.
    const MotionConstructBinding& GetBinding() const { return binding_; }

private:
    void HandleMotionConstructGone() override;
    void HandleTransformationChanged(const Core::Types::Composite::Matrix4f& transformation,
                                     bool absolute) override;

    void Detach();

    MotionConstructBrokerHandler& owner_;

    // The main thread's alone.

    MotionConstructBinding binding_;
    /// Of the construct that the broker is attached to, though it may be gone already; nil otherwise.
    Core::Types::Uuid construct_;

    std::atomic<bool> isBound_ = false;
};

} // namespace Model::Base
