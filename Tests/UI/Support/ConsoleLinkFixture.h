/*
 * Sets up what tests of the console link share: a live manager with one universe, the demo
 * project, and a map from channel to lamp. The constructor collects the lamps with a visitor and
 * then reconnects the universes. The project owns the lamps, so the pointers in the map last no
 * longer than it does.
 */
#pragma once

#include "DemoProject/DemoProjects.h"
#include "Desk.h"
#include "LiveSources.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "UI/Support/Console/ProjectCoordinator.h"

#include <gtest/gtest.h>

#include <array>
#include <map>

namespace UI::Support {

/// The demo project, whose lamps have the channels 1 to 4 and 11 to 14. Lamp 3 has an identifier.
class ConsoleLinkFixture : public testing::Test {
protected:
    ConsoleLinkFixture() {
        struct Visitor : Model::Base::ProjectVisitor {
            void VisitFixture(Model::Base::Fixture& fixture) override {
                // 0 stands for no channel. Of two fixtures with the same channel, emplace would
                // keep the first.
                if (fixture.channel.Get() != 0)
                    lamps.emplace(fixture.channel.Get(), &fixture);
            }
            std::map<uint32_t, Model::Base::Fixture*> lamps;
        } visitor;
        project_->Accept(visitor);
        lamps_ = visitor.lamps;
        lamps_.at(3)->consoleIdentifier.Store(32);
        project_->ReconnectUniverses();
    }
    // Left to the order of the members, the coordinator would be gone before the project.
    ~ConsoleLinkFixture() override { project_ = nullptr; }

    const LiveManager manager_{std::array{TestProvider::Create}};
    TestUniverse universe_{*manager_->GetProviders().front(), 1};
    std::unique_ptr<Model::Base::Project> project_ = DemoProjects::CreateDemo();
    ProjectCoordinator coordinator_;
    std::map<uint32_t, Model::Base::Fixture*> lamps_; ///< by channel
};

} // namespace UI::Support
