/*
 * Gathers the colours, lengths and images that the parts of a pane draw with, as the defaults of
 * one plain struct. PaneState holds an instance, and the parts reach it through a reference to
 * that state, so a change shows wherever it is read next. The slider of the options writes the
 * opacity, and Fade applies it to a colour at the time of drawing. Lengths are stored unscaled, so
 * whoever uses them must scale them for the display.
 */
#pragma once

#include "Core/Types/Color.h"
#include "UI/Gx/Device/RenderImages.h"

namespace UI::Support::ControlPane {

/// What all parts of a pane look like. Lengths are for 96 DPI.
struct PaneStyle {
    using Color = Core::Types::Color;
    using Image = Gx::RenderImages::Image;

    /// Of the ground and all frames; the user sets it.
    float opacity = 0.75f;
    // The opacity is read at each call, so a faded colour mustn't be kept while the user moves the
    // slider.
    Color Fade(Color color) const {
        // Replaces the alpha in the top byte and keeps the other three. An opacity of 0.75 gives
        // 191.25, cut to 191 or 0xBF, so 0xFF1F2D2F becomes 0xBF1F2D2F. The opacity must stay
        // between 0 and 1, or the result no longer fits the byte.
        return (color.value & 0xFFFFFF) | static_cast<uint32_t>(opacity * 255) << 24;
    }

    // The colours are opaque as stored; they turn transparent just where they pass through Fade.
    Color backgroundColor = 0xFF1F2D2F;
    Color lightEdgeColor = 0xFF314244;
    Color darkEdgeColor = 0xFF000000;

    // At 144 DPI, these 120 become 180 pixels.
    int32_t optionsWidth = 120;
    int32_t fixtureWindowWidth = 130; ///< At least.
    int32_t margin = 5;               ///< Around what lies in a frame,
    int32_t spacing = 5;              ///< and between the parts.
    int32_t iconSize = 18;
    int32_t pictureHeight = 120; ///< Of a wheel, and of framing blades.
    int32_t mediaHeight = 68;    ///< Of the picture that a lamp shows.

    // The images are requested anew whenever a style is made with its defaults. As they are const,
    // a style can't be assigned to another.
    const Image closeButton = Gx::RenderImages::Load("ControlPane/CloseButtonImage.png");
    // The arrow points where the edge of the pane will go: the columns lie to the right of the
    // options, so it expands to the right and collapses to the left.
    const Image expandButton = Gx::RenderImages::Load("ControlPane/RightButtonImage.png");
    const Image collapseButton = Gx::RenderImages::Load("ControlPane/LeftButtonImage.png");
    const Image lightOnButton = Gx::RenderImages::Load("ControlPane/LightOnButtonImage.png");
    const Image lightOffButton = Gx::RenderImages::Load("ControlPane/LightOffButtonImage.png");
    const Image homeButton = Gx::RenderImages::Load("ControlPane/HomeButtonImage.png");
    const Image homeAllButton = Gx::RenderImages::Load("ControlPane/HomeAllButtonImage.png");
    const Image checkBoxChecked = Gx::RenderImages::Load("ControlPane/CheckBoxChecked.png");
    const Image checkBoxUnchecked = Gx::RenderImages::Load("ControlPane/CheckBoxUnchecked.png");

    // Of the wells

    const Image blinder = Gx::RenderImages::Load("ControlPane/BlinderIcon.png");
    const Image dimmer = Gx::RenderImages::Load("ControlPane/DimmerIcon.png");
    const Image shutter = Gx::RenderImages::Load("ControlPane/ShutterIcon.png");
    const Image light = Gx::RenderImages::Load("ControlPane/LightIcon.png");
    const Image colourWheel = Gx::RenderImages::Load("ControlPane/ColourWheelIcon.png");
    const Image goboWheel = Gx::RenderImages::Load("ControlPane/GoboWheelIcon.png");
    const Image disc = Gx::RenderImages::Load("ControlPane/Disc.png"); ///< Of the frames in a wheel.
    const Image cmyFlag = Gx::RenderImages::Load("ControlPane/CmyFlagIcon.png");
    const Image ctoFlag = Gx::RenderImages::Load("ControlPane/CtoFlagIcon.png");
    const Image ctbFlag = Gx::RenderImages::Load("ControlPane/CtbFlagIcon.png");
    const Image barndoors = Gx::RenderImages::Load("ControlPane/BarndoorsIcon.png");
    const Image framingShutters = Gx::RenderImages::Load("ControlPane/FramingShuttersIcon.png");
    const Image iris = Gx::RenderImages::Load("ControlPane/IrisIcon.png");
    const Image filamentAngle = Gx::RenderImages::Load("ControlPane/FilamentAngleIcon.png");
    const Image goboRotation = Gx::RenderImages::Load("ControlPane/GoboRotationIcon.png");
    const Image zoom = Gx::RenderImages::Load("ControlPane/ZoomIcon.png");
    const Image axis = Gx::RenderImages::Load("ControlPane/AxisIcon.png");
    const Image segment = Gx::RenderImages::Load("ControlPane/SegmentIcon.png");
    const Image scale = Gx::RenderImages::Load("ControlPane/ScaleIcon.png");
    const Image keystone = Gx::RenderImages::Load("ControlPane/KeystoneIcon.png");
    const Image focus = Gx::RenderImages::Load("ControlPane/FocusIcon.png");
    const Image frost = Gx::RenderImages::Load("ControlPane/FrostIcon.png");
    const Image motion = Gx::RenderImages::Load("ControlPane/MotionIcon.png");
    const Image rotation = Gx::RenderImages::Load("ControlPane/RotationIcon.png");
    const Image pump = Gx::RenderImages::Load("ControlPane/PumpIcon.png");
    const Image valve = Gx::RenderImages::Load("ControlPane/ValveIcon.png");
};

} // namespace UI::Support::ControlPane
