/*
 * Watches the list of links change while the dialog is open and one of them fails and recovers.
 * The steps given to Play run inside the dialog's Run, so what they capture by reference has to
 * live until that returns, and the last step presses Escape to end it. The status of FirstLink is
 * shared by the tests; those that change it set it back to Working.
 */
#include "UI/Dialogs/ConnectivityStatusDialog.h"

#include "Core/Windows/WindowFixture.h"
#include "LiveSources.h"

namespace {

using Communication::Base::CommunicationManager;
using Communication::Base::Provider;
using Core::Windows::WindowHandle;

/// The first of the list. The test brings it into trouble.
struct FirstLink : TestProvider {
    using TestProvider::TestProvider;
    static std::unique_ptr<Provider> Create(CommunicationManager& manager) {
        return std::make_unique<FirstLink>(manager, U"A link");
    }
    Status GetStatus() const override { return status; }
    // Static, because the manager makes the links from bare functions and the test doesn't get to
    // see the object.
    static inline Status status = Status::Working;
};

class ConnectivityStatusDialogTest : public Core::Windows::WindowFixture {
protected:
    /// The list is in the first child of the dialog.
    static WindowHandle GetScrollWindow() { return Platform::Windows::GetChildren(GetLast()).front(); }
    static WindowHandle GetList() {
        return Platform::Windows::GetChildren(GetScrollWindow().GetHandle()).front();
    }
    /// When the second after the change has passed.
    static int GetRange(Provider::Status status) {
        FirstLink::status = status;
        Platform::Windows::Message timer;
        timer.code = Platform::Windows::Code::Timer;
        // Sent by hand, so that the list takes in the new status before the range is read, and no
        // real second has to pass.
        Platform::Windows::Send(GetList().GetHandle(), timer);
        return Platform::Windows::GetScroll(GetScrollWindow().GetHandle(), true).maximum;
    }
};

TEST_F(ConnectivityStatusDialogTest, ScrollsAListThatFollowsTheLinks) {
    std::vector<CommunicationManager::CreateProvider> providers(40, TestProvider::Create);
    providers.push_back(FirstLink::Create);
    const LiveManager manager(providers);
    // Set in the first step and compared in the second, so it has to live outside both.
    int top = 0;
    Play({[&] {
              top = PlaceOf(GetList()).top;
              display->PointAt(PlaceOf(GetScrollWindow()).Centre());
              display->Turn(-120);
          },
          [&] {
              // The wheel was turned in the step before, which gave the list time to move.
              EXPECT_EQ(PlaceOf(GetList()).top, top - 40);
              const int range = GetRange(Provider::Status::Working);
              // Trouble makes the list longer by more than 15, but must not change how far it is
              // scrolled.
              EXPECT_GT(GetRange(Provider::Status::Failed), range + 15);
              EXPECT_EQ(PlaceOf(GetList()).top, top - 40);
              EXPECT_EQ(GetRange(Provider::Status::Working), range);
              display->Press(Platform::Windows::Key::Escape);
          }});
    UI::Dialogs::ConnectivityStatusDialog::Run({}, *manager);
}

TEST_F(ConnectivityStatusDialogTest, HasItsButtonsOnLowScreens) {
    Begin(192);
    const LiveManager manager(std::array{TestProvider::Create});
    Play({[&] {
        // The last child of the dialog stands for its buttons.
        EXPECT_LT(PlaceOf(WindowHandle(Platform::Windows::GetChildren(GetLast()).back())).bottom, 1080);
        display->Press(Platform::Windows::Key::Escape);
    }});
    UI::Dialogs::ConnectivityStatusDialog::Run({}, *manager);
}

/// Although a short list is as high as before.
TEST_F(ConnectivityStatusDialogTest, MakesRoomForTrouble) {
    const LiveManager manager(std::array{FirstLink::Create, TestProvider::Create});
    // The lamp below the link in trouble shows what the scroll range can't: it has to move down by
    // more than 15, and back again.
    const auto findSecondLamp = [] {
        return PlaceOf(Platform::Windows::GetChildren(GetList().GetHandle())[5]);
    };
    Play({[&] {
        GetRange(Provider::Status::Working);
        const int top = findSecondLamp().top;
        GetRange(Provider::Status::Failed);
        EXPECT_GT(findSecondLamp().top, top + 15);
        GetRange(Provider::Status::Working);
        EXPECT_EQ(findSecondLamp().top, top);
        display->Press(Platform::Windows::Key::Escape);
    }});
    UI::Dialogs::ConnectivityStatusDialog::Run({}, *manager);
}

} // namespace
