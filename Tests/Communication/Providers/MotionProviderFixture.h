#pragma once

#include "ProviderFixture.h"

#include <cmath>

namespace Communication::Providers {

/// A link to something that moves.
template <typename T>
class MotionProviderFixture : public ProviderFixture<T> {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using String = Core::Types::String;

    /// The interface is loopback.
    explicit MotionProviderFixture(const std::string& provider)
        : ProviderFixture<T>("1\nc Provider " + provider + "\nx MulticastInterface=74A0B613\n#\n") {}

    /// Where a construct is at present. Nothing when it isn't there, or nobody has told yet.
    std::optional<Matrix4f> ReadPlace(const String& key) {
        struct Reader : Base::MotionConstructHandler {
            void HandleMotionConstructGone() override {}
            void HandleTransformationChanged(const Matrix4f& transformation, bool) override {
                place = transformation;
            }
            std::optional<Matrix4f> place;
        } reader;
        Base::LiveBinding binding{{}, key, {}};
        if (this->manager_->AttachMotionConstructHandler(binding, reader))
            this->manager_->DetachMotionConstructHandler(binding.identity, reader);
        return reader.place;
    }
    bool IsAt(const String& key, const Vector3f& position) {
        return HappensSoon([&] {
            const std::optional<Matrix4f> place = ReadPlace(key);
            return place && place->GetTranslation() == position;
        });
    }
    bool IsGone(const String& key) {
        return std::ranges::none_of(this->manager_->GetMotionConstructs(),
                                    [&](const Base::LiveBinding& each) { return each.pathKey == key; });
    }

    /// Whatever arrives, only finite numbers come out.
    void SendDamagedMotion(const std::vector<std::string>& packets) {
        this->SendDamaged(packets, [this] {
            for (const Base::LiveBinding& construct : this->manager_->GetMotionConstructs()) {
                const std::optional<Matrix4f> place = ReadPlace(construct.pathKey);
                EXPECT_TRUE(std::ranges::all_of(place.value_or(Matrix4f()).m,
                                                [](float number) { return std::isfinite(number); }));
            }
        });
    }
};

} // namespace Communication::Providers
