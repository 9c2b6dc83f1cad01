#pragma once

#include "Gallery/Page.h"
#include "Platform/Drawing/Geometry.h"

namespace Gallery {

/// A kind of control, to be shown in every state.
struct Sample {
    std::string title;
    Platform::Drawing::Size size; ///< for 96 DPI
    std::function<Handle(Handle parent)> create;
};

/// Adds a table: a row for each sample, a column for each state. In a window all of them are alive; it is
/// PoseStates that brings each one into its state and keeps the picture. The corner is for 96 DPI.
void AddStates(Handle page, Platform::Drawing::Point corner, const std::vector<Sample>& samples);

/// The size of the table, for 96 DPI.
Platform::Drawing::Size MeasureStates(const std::vector<Sample>& samples);

/// For Page::pose: shows the page with all states.
void PoseStates(const std::function<void()>& shoot);

bool IsStill(Handle window); ///< only a picture of a control, which lies below it

} // namespace Gallery
