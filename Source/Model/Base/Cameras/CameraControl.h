#pragma once

#include "Core/Types/Uuid.h"
#include "Model/Base/Cameras/CameraPose.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/UniversePatchable.h"
#include "Model/RealTime/MechanicalHandler.h"

#include <array>
#include <initializer_list>
#include <optional>
#include <vector>

namespace Model::Base {

class Camera;

/// Lets a console drive a patched camera. Its channels either place the camera, or recall the stored
/// positions of the project's catalogues. Both set targets of the mechanics, which take the camera there
/// frame by frame.
class CameraControl : public RealTime::MechanicalHandler {
public:
    explicit CameraControl(Camera& camera);

    /// From the camera's first channel on.
    void ApplyLevels(const DmxUniverse::Levels& levels);
    void Update() override;

    Core::Types::Uuid GetModeIdentifier() const;
    std::vector<UniversePatchable::Channel> GetChannels() const;

private:
    /// What the mechanics move, each from 0 to 1.
    enum Axis : uint32_t { X, Y, Z, Pan, Tilt, Pitch, FieldOfView, Ambient, Exposure, AxisCount };
    static constexpr Axis Progress = X; ///< Of a move to a stored position.
    using Axes = std::array<float, AxisCount>;

    struct Move {
        CameraPose start;
        CameraPose end;
        float startFieldOfView;
        float endFieldOfView;
        float curvature; ///< 0: straight on. 1: at an even distance from what the camera looks at.
    };

    /// Of some axes in a row.
    void SetTargets(Axis first, std::initializer_list<float> targets);
    void RecallPosition(const DmxUniverse::Levels& levels);
    void ChooseFilterSetAndScene(uint32_t filterSlot, uint32_t sceneSlot);

    void FollowMove(float progress);
    void FollowAxes(const Axes& axes);

    Camera& camera_;

    // What the levels have said last

    Axes targets_;
    uint8_t catalog_ = 0;
    uint8_t position_ = 0;
    uint32_t filterSlot_ = 0;
    uint32_t sceneSlot_ = 0;

    std::optional<Axes> followed_; ///< Where the axes were when the camera followed them last.
    std::optional<Move> move_;
    bool isMovePending_ = false; ///< The camera follows it also when the mechanics have arrived already.
};

} // namespace Model::Base
