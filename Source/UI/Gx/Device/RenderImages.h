/*
 * Loads a fixed set of pictures, one for each member, when a RenderImages is built, and keeps them
 * unchanged as long as the object lives. The initialisers run in the order of the declarations and
 * go through Load, which turns a name into a counted image. RenderResources holds one as a member,
 * so the pictures are there before the body of its constructor runs.
 */
#pragma once

#include "Core/Imaging/Image.h"

namespace UI::Gx {

/// The pictures of the widgets and icons in views. One that the asset pack lacks is null, and nothing is
/// drawn.
struct RenderImages {
    using Image = Core::Types::Ref<Core::Imaging::Image>;

    // The names have to match the assets exactly. One that is misspelt still compiles and shows up
    // only as a null member.
    const Image liveInformationIcons = Load("Images/LiveInformationIcons.png");
    const Image cameraWidget = Load("Images/CameraWidget.png");
    const Image reportItemWidget = Load("Images/ReportItemWidget.png");
    const Image smokeWidget = Load("Images/SmokeWidget.png");
    const Image environmentImageWidget = Load("Images/EnvironmentImageWidget.png");
    const Image focusPlaneWidget = Load("Images/FocusPlaneWidget.png");
    const Image reflectionPlaneWidget = Load("Images/ReflectionPlaneWidget.png");
    // RenderResources::Create copies its texels into a texture and returns nothing when this is
    // null, so it can't be missing as an icon can.
    const Image blueNoise = Load("Gx/LDR_LLL1_0.png");
    const Image dot = Load("Images/Dot.png");
    const Image roundPlate = Load("Images/RoundPlate.png");
    const Image semiRoundLeftPlate = Load("Images/SemiRoundLeftPlate.png");
    const Image semiRoundRightPlate = Load("Images/SemiRoundRightPlate.png");
    const Image key = Load("Images/Key.png");
    const Image paperOn = Load("Images/PaperOn.png");
    const Image paperOff = Load("Images/PaperOff.png");
    const Image focusPlaneOff = Load("Images/FocusPlaneOff.png");
    const Image focusPlaneGrid = Load("Images/FocusPlaneGrid.png");
    const Image focusPlaneSolid = Load("Images/FocusPlaneSolid.png");
    const Image focusPlaneHeatmap = Load("Images/FocusPlaneHeatmap.png");
    const Image selectionInsertionPoint = Load("Images/SelectionInsertionPoint.png");
    const Image selectionInformation = Load("Images/SelectionInformation.png");
    const Image selectionExit = Load("Images/SelectionExit.png");
    const Image selectionDrag = Load("Images/SelectionDrag.png");
    const Image selectionControl = Load("Images/SelectionControl.png");
    const Image selectionModify = Load("Images/SelectionModify.png");
    const Image navigationZoom = Load("Images/NavigationZoom.png");
    const Image navigationOrtho = Load("Images/NavigationOrtho.png");
    const Image navigationPan = Load("Images/NavigationPan.png");
    const Image selectionChange = Load("Images/SelectionChange.png");
    const Image viewOptions = Load("Images/ViewOptions.png");
    const Image viewRecord = Load("Images/ViewRecord.png");
    const Image snapMagnetBend = Load("Images/SnapMagnetBend.png");
    const Image snapMagnetEdges = Load("Images/SnapMagnetEdges.png"); ///< of its poles, with their own colour
    const Image snapFlash = Load("Images/SnapFlash.png");

    // Uses nothing of the object, which is only partly built while the initialisers above call
    // this.
    static Image Load(const char* name) { return Core::Imaging::Image::LoadFromPack(name); }
};

} // namespace UI::Gx
