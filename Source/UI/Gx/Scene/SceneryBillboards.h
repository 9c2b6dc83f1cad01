#pragma once

namespace Model::Base {
class Camera;
class EnvironmentImage;
class FocusPlane;
class Group;
class ReflectionPlane;
class ReportItem;
class Smoke;
} // namespace Model::Base

namespace UI::Gx {

class BillboardCanvas;

// What stands for objects without a body: an icon, and the space that they take up when they are selected.

void DrawCamera(BillboardCanvas& canvas, Model::Base::Camera& camera);
void DrawEnvironmentImage(BillboardCanvas& canvas, Model::Base::EnvironmentImage& image);
void DrawFocusPlane(BillboardCanvas& canvas, Model::Base::FocusPlane& plane);
void DrawGroup(BillboardCanvas& canvas, Model::Base::Group& group);
void DrawReflectionPlane(BillboardCanvas& canvas, Model::Base::ReflectionPlane& plane);
void DrawReportItem(BillboardCanvas& canvas, Model::Base::ReportItem& item);
void DrawSmoke(BillboardCanvas& canvas, Model::Base::Smoke& smoke);

} // namespace UI::Gx
