/*
 * Gives classes of nodes their type values, as constants whose low 16 bits are zero. A class adds
 * small numbers there for its properties: Filter is 0x100000 and its ColorId 0x100007, so the high
 * half, 0x10, leads from the id to the class. Other code compares these values, as the visitor of
 * synchronized items does before an edit is repeated. Wizards keep numbers elsewhere, so a gap in
 * this list is no proof that a number is free.
 */
#pragma once

#include <cstdint>

/// The classes of nodes that others know by number. The number is the high half of a node's type value and of
/// the ids of its properties. Those of wizards stand in their descriptions (`WizardClass`).
namespace Model::Base::TypeValue {

constexpr uint32_t Camera = 0x10000;
constexpr uint32_t Group = 0x20000;
constexpr uint32_t LightingFixtureLightSource = 0x30000;
constexpr uint32_t Body = 0x400000;
constexpr uint32_t LightingFixture = 0x50000;
constexpr uint32_t Project = 0x60000;
constexpr uint32_t SimulatorView = 0x70000;
constexpr uint32_t Static = 0x80000;
constexpr uint32_t EffectFixture = 0x90000;
constexpr uint32_t Truss = 0xA0000;
constexpr uint32_t DmxUniverse = 0xB0000;
constexpr uint32_t Symbol = 0xC0000;
// FrameList hands this to its base class. CopyVisitor in SynchronizedItem.cpp compares it, and
// UpdateCopies then casts the copy to FrameList without a check of its own, so another
// synchronized class must not share it.
constexpr uint32_t FrameList = 0xE0000;
constexpr uint32_t Frame = 0xF0000;
// Filter.h writes its property ids out, from 0x100001 to 0x100009, so a new number here means new
// ids there.
constexpr uint32_t Filter = 0x100000;
constexpr uint32_t Gobo = 0x110000;
constexpr uint32_t LightingFixtureWheel = 0x120000;
constexpr uint32_t Layer = 0x130000;
constexpr uint32_t FilterSet = 0x140000;
constexpr uint32_t Scene = 0x150000;
constexpr uint32_t Plot = 0x160000;
constexpr uint32_t PlotImage = 0x190000;
constexpr uint32_t PlotLayerKey = 0x1A0000;
constexpr uint32_t PlotText = 0x1B0000;
constexpr uint32_t PlotView = 0x1C0000;
constexpr uint32_t PlotSymbolKey = 0x1D0000;
constexpr uint32_t Material = 0x2E0000;
constexpr uint32_t Report = 0x300000;
constexpr uint32_t PlotReport = 0x310000;
constexpr uint32_t MediaPlayer = 0x330000;
constexpr uint32_t FixtureController = 0x340000;
constexpr uint32_t LightingFixtureOptics = 0x350000;
constexpr uint32_t FilterSetRecord = 0x370000;
constexpr uint32_t PlotSymbolKeyRow = 0x380000;
constexpr uint32_t Measure = 0x390000;
constexpr uint32_t Handle = 0x3A0000;
constexpr uint32_t MotionFixture = 0x3C0000;
constexpr uint32_t MediaPlayerPlaylistEntry = 0x3D0000;
constexpr uint32_t RenderingSettings = 0x3E0000;
constexpr uint32_t Snapshot = 0x3F0000;
constexpr uint32_t LightingFixturePart = 0x410000;
constexpr uint32_t Smoke = 0x420000;
constexpr uint32_t PlotStyle = 0x430000;
constexpr uint32_t LightingShape = 0x440000;
constexpr uint32_t CameraPosition = 0x450000;
constexpr uint32_t VideoCapture = 0x460000;
constexpr uint32_t TextureGenerator = 0x470000;
constexpr uint32_t ReportItem = 0x480000;
constexpr uint32_t FixtureGroup = 0x490000;
// A comparison with either name holds for both, and a switch can't have a case for each.
constexpr uint32_t WizardPart = FixtureGroup; ///< So nobody can tell them by the number.
constexpr uint32_t FixtureGroupEntry = 0x4A0000;
constexpr uint32_t ReportTable = 0x4B0000;
constexpr uint32_t FocusPlane = 0x4C0000;
constexpr uint32_t Snapper = 0x4D0000;
constexpr uint32_t MappingRegion = 0x4E0000;
constexpr uint32_t ReflectionPlane = 0x4F0000;
constexpr uint32_t PlotFrame = 0x500000;
constexpr uint32_t ReportColumn = 0x520000;
constexpr uint32_t ReportSortingColumn = 0x530000;
constexpr uint32_t PlotSymbol = 0x540000;
constexpr uint32_t CameraPositionCatalog = 0x550000;
constexpr uint32_t EnvironmentImage = 0x560000;
constexpr uint32_t RasterImage = 0x570000;
constexpr uint32_t SceneState = 0x580000;
constexpr uint32_t TrussAnnotation = 0x590000;
constexpr uint32_t MeasureAnnotation = 0x5A0000;
constexpr uint32_t WizardAnnotation = 0x5B0000;
constexpr uint32_t SymbolAnnotation = 0x5C0000;
constexpr uint32_t StaticAnnotation = 0x5D0000;
constexpr uint32_t GroupAnnotation = 0x5E0000;
constexpr uint32_t FixtureAnnotation = 0x5F0000;
// High half 0x60, where Project, with one zero fewer, has 6.
constexpr uint32_t PlotReferenceGrid = 0x600000;

} // namespace Model::Base::TypeValue
