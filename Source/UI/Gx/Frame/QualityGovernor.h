#pragma once

#include <array>
#include <cstdint>

namespace UI::Gx {

/// Chooses how large a live view is drawn, so that frames come in time. It goes down quickly, when the scene
/// has suddenly become expensive or frames take too long, and up slowly.
///
/// `GetLines` says how many lines a scale stands for.
class QualityGovernor {
public:
    struct Frame {
        int quality = 2;           ///< 0 to 4
        uint32_t width = 0;        ///< of what was drawn, in pixels
        uint32_t lightingLoad = 0; ///< what the lights cost when they were last counted
        double time = 0;           ///< the longest of the last frames on the device, in seconds
        float nativeScale = 1;     ///< at which the view has all of its pixels
        double share = 1;          ///< of all pixels that are drawn live
    };

    /// One step for each frame. True: the scene has suddenly become expensive, so its lights should be
    /// counted anew.
    bool Update(const Frame& frame);
    /// For the next frame.
    float GetScale() const { return scale_; }
    /// For views without light: when it comes back, the view starts small.
    void LimitScale() { scale_ = scale_ < StartScale ? scale_ : StartScale; }

private:
    static constexpr float StartScale = 0.25f;

    /// How many times as expensive as it was the scene has become.
    float CompareCost(const Frame& frame);
    void Reduce(float jump, int quality);
    /// False: the times suit the scale.
    bool FollowTime(const Frame& frame);

    float scale_ = StartScale;
    std::array<float, 64> costs_ = MakeHistory();
    uint32_t nextCost_ = 0;
    int pause_ = 8; ///< frames in which nothing changes, unless one takes far too long

    static constexpr std::array<float, 64> MakeHistory() {
        std::array<float, 64> costs{};
        costs.fill(1);
        return costs;
    }
};

} // namespace UI::Gx
