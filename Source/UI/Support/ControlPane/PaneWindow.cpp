/*
 * Keeps the columns of the pane in step with the selected fixtures, and fits the pane into the
 * lower left of its area. News from the project reaches the columns at once while the pane is
 * open; otherwise it sets isOutdated_, and SetOpen rebuilds them. RebuildFixtureWindows sorts the
 * fixtures into groups, reuses the columns that still fit and then lays everything out with
 * UpdateBounds. Commands from the options go through ApplyCommand to the coordinator, and the
 * columns notice them in the next FollowLevels.
 */
#include "UI/Support/ControlPane/PaneWindow.h"

#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "UI/Support/ControlPane/OptionsWindow.h"

#include <algorithm>
#include <map>

namespace UI::Support::ControlPane {

using Core::Types::MakeRef;
using Model::Base::Fixture;
using Model::Base::Object;

namespace {

constexpr int32_t FirstHeight = 400; ///< For 96 DPI.

// The caller must hold a read lock, as the result is plain pointers into the project.
FixtureWindow::Fixtures GetSelectedFixtures(Model::Base::Project& project) {
    FixtureWindow::Fixtures fixtures;
    Model::Base::Selection::ObjectVisitor visitor(
        [&](Object& object) {
            if (object.GetKind() == Object::Kind::Fixture)
                fixtures.push_back(static_cast<Fixture*>(&object));
        },
        Model::Base::FilterMode::Selected);
    visitor.VisitProject(project);
    return fixtures;
}

} // namespace

// Members are made in the order of the header: the options need state_ and the content of
// optionsView_, and height_ asks the options for their size. The options get this window before
// scrollView_ exists, so their constructor mustn't ask whether the fixture area is shown.
PaneWindow::PaneWindow(GxUiSpace& space, Model::Base::Project& project, ProjectCoordinator& coordinator,
                       Model::Base::Camera& camera)
    : GxUiWindow(space), state_{project, coordinator}, optionsView_(MakeRef<GxUiScrollView>(*this)),
      options_(MakeRef<OptionsWindow>(optionsView_->GetContent(), *this, state_, camera)),
      scrollView_(MakeRef<GxUiScrollView>(*this)),
      strip_(MakeRef<GxUiLayout>(space, Orientation::Horizontal)),
      height_(std::max(space.Scale(FirstHeight), options_->GetPreferredSize().y)) {
    scrollView_->GetContent().SetLayout(strip_);
    SetVisible(false);
}

// The header just declares OptionsWindow; here the type is complete when its Ref is released.
PaneWindow::~PaneWindow() = default;

void PaneWindow::SetOpen(bool isOpen) {
    SetVisible(isOpen);
    if (!isOpen)
        return;
    // Also true at the first opening, since isOutdated_ starts as true.
    if (isOutdated_)
        RebuildFixtureWindows();
    SetFixtureAreaShown(true);
}

// The project

void PaneWindow::FollowSelection() {
    isOutdated_ = true;
    if (IsOpen())
        RebuildFixtureWindows();
}

/// A column that still has fixtures stays in its place; new ones come behind it.
void PaneWindow::RebuildFixtureWindows() {
    using Fixtures = FixtureWindow::Fixtures;
    using Key = std::pair<const Fixture*, FixtureWindow::Kind>; // Without grouping, each has its own.
    // Held to the end, so that the counter, the selection and the columns belong to one state of
    // the project. FollowDeletions already holds such a lock when it calls, so the locks nest.
    const Model::Base::DocumentReadLock lock(&state_.project);
    isOutdated_ = false;
    fixtureChanges_ = state_.project.fixtureChanges;

    std::map<Key, Fixtures> groups;
    // The map sorts by key, but new columns shall follow the selection. Pointers to its entries
    // stay valid while it grows. Fixtures A1, B1, A2 of kinds A and B give A1 with A2 first, then
    // B1.
    std::vector<std::pair<const Key, Fixtures>*> order;
    for (Fixture* const fixture : GetSelectedFixtures(state_.project)) {
        const Key key{state_.isGroupedByType ? nullptr : fixture,
                      FixtureWindow::Kind(*fixture, state_.coordinator.fixtureFeatures)};
        const auto [group, isNew] = groups.try_emplace(key);
        if (isNew)
            order.push_back(&*group);
        group->second.push_back(fixture);
    }

    std::erase_if(columns_, [&](const Ref<FixtureWindow>& column) {
        const Fixtures shown = column->GetFixtures();
        // An empty column has no first fixture to look up. Without grouping, its null key matches
        // no group, so the column goes.
        const bool isShared = state_.isGroupedByType || shown.empty();
        const auto group = groups.find({isShared ? nullptr : shown.front(), column->GetKind()});
        // A group is also empty if an earlier column with the same key has taken its fixtures.
        if (group == groups.end() || group->second.empty()) {
            column->SetFixtures({}); // One of its wells may still be waiting for a dialog.
            return true;
        }
        // Taking the fixtures leaves the group empty, which tells the loop below that it has its
        // column.
        column->SetFixtures(std::exchange(group->second, {}));
        column->Update();
        return false;
    });
    for (const auto* const group : order) {
        if (group->second.empty())
            continue;
        columns_.push_back(
            MakeRef<FixtureWindow>(scrollView_->GetContent(), state_, group->first.second, group->second));
        strip_->AddWindow(*columns_.back());
    }
    EnableCommands();
    UpdateBounds();
}

void PaneWindow::UpdateWells() {
    // Once the columns are outdated, updating them is wasted, as the next opening rebuilds them
    // anyway.
    isOutdated_ = isOutdated_ || !IsOpen();
    if (isOutdated_)
        return;
    const Model::Base::DocumentReadLock lock(&state_.project);
    for (const Ref<FixtureWindow>& column : columns_)
        column->Update();
    EnableCommands();
}

void PaneWindow::RefreshWells() {
    isOutdated_ = isOutdated_ || !IsOpen();
    if (isOutdated_)
        return;
    for (const Ref<FixtureWindow>& column : columns_)
        column->UpdateEnabledState();
    EnableCommands();
}

void PaneWindow::EnableCommands() {
    // One enabled column is enough; without columns the buttons are off.
    options_->EnableCommands(std::ranges::any_of(columns_, &FixtureWindow::IsEnabled));
}

void PaneWindow::FollowLevels() {
    if (!IsOpen())
        return;
    // Comes first, so that the columns don't follow fixtures that are gone.
    FollowDeletions();
    // The sum changes with a command even if levelChanges stays the same: 7 + 2 becomes 7 + 3.
    for (const Ref<FixtureWindow>& column : columns_)
        column->FollowLevels(state_.project.levelChanges + commandCount_);
}

/// Nobody says that what is deleted isn't selected any more.
void PaneWindow::FollowDeletions() {
    const Model::Base::DocumentReadLock lock(&state_.project);
    if (fixtureChanges_ != state_.project.fixtureChanges)
        RebuildFixtureWindows();
}

void PaneWindow::ApplyCommand(PaneCommand command) {
    Model::Base::DmxUniverseFeedbackBuffer levels;
    // All columns write into one buffer, which is delivered once.
    for (const Ref<FixtureWindow>& column : columns_)
        RequestCommand(command, *column, levels);
    state_.coordinator.DeliverLevels(levels);
    ++commandCount_;
}

// Its place

void PaneWindow::SetArea(const Rectangle& area) {
    area_ = area;
    UpdateBounds();
}

void PaneWindow::SetHeight(int32_t height) {
    // The room in the view wins over the size of the options: if they need 300 and the area has
    // 250, a request for 100 becomes 300, then 250.
    height_ = std::min(std::max(height, options_->GetPreferredSize().y), area_.GetHeight());
    UpdateBounds();
}

void PaneWindow::SetFixtureAreaShown(bool isShown) {
    scrollView_->SetVisible(isShown);
    UpdateBounds();
}

void PaneWindow::SetGroupedByType(bool isGrouped) {
    state_.isGroupedByType = isGrouped;
    for (const Ref<FixtureWindow>& column : columns_) // Who stayed would keep its place.
        column->SetFixtures({});
    columns_.clear();
    RebuildFixtureWindows();
}

/// As wide as its columns, as long as the view has room.
void PaneWindow::UpdateBounds() {
    constexpr int32_t Least = 5;
    options_->ShowCollapseButton(!columns_.empty(), !IsFixtureAreaShown());
    const int32_t height = std::min(height_, area_.GetHeight());
    const Vector2i options = options_->GetPreferredSize();
    // The options never get less than their preferred height. If they need 300 and the pane has
    // 200, they are 300 high within a view of 200.
    const Rectangle place = Rectangle::FromSize({0, 0}, {options.x, std::max(options.y, height)});
    optionsView_->GetContent().SetBounds(place);
    options_->SetBounds(place);
    const int32_t optionsWidth = optionsView_->GetRequiredWidth(height);
    // Without room the pane shrinks to nothing but stays open, so it comes back when the area
    // grows.
    if (area_.GetWidth() < optionsWidth + Least || height < Least) {
        SetBounds({});
        return;
    }
    scrollView_->GetContent().SetBounds(Rectangle::FromSize({0, 0}, strip_->GetPreferredSize()));
    const int32_t fixtureWidth = IsFixtureAreaShown() ? scrollView_->GetRequiredWidth(height) : 0;
    // With options of 125, columns of 400 and an area of 500, the pane is 500 wide and the columns
    // get the remaining 375. The bounds must be set before GetWidth is used below.
    SetBounds(Rectangle::FromSize({area_.left, area_.bottom - height},
                                  {std::min(optionsWidth + fixtureWidth, area_.GetWidth()), height}));
    optionsView_->SetBounds(Rectangle::FromSize({0, 0}, {optionsWidth, height}));
    scrollView_->SetBounds(Rectangle::FromSize({optionsWidth, 0}, {GetWidth() - optionsWidth, height}));
}

/// The wheel never reaches the camera behind the pane.
bool PaneWindow::OnMouse(MouseKind kind, Vector2i, Vector2f, uint32_t) {
    return kind == MouseKind::Wheel;
}

} // namespace UI::Support::ControlPane
