/*
 * Opens the connectivity status dialog in two ways: with the real providers, or with posed ones
 * that report a fixed state. For the posed ones, each entry of a constant table becomes a function
 * that creates a provider. The manager is created from these functions and then handed to the
 * dialog.
 */
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/Providers.h"
#include "DefaultConfiguration.h"
#include "Gallery/FormPage.h"
#include "UI/Dialogs/ConnectivityStatusDialog.h"

namespace Gallery {

using Communication::Base::CommunicationManager;
using Communication::Base::Provider;
using Core::Windows::WindowHandle;
using UI::Dialogs::ConnectivityStatusDialog;

namespace {

// An entry with nothing but a name, like the fourth below, stands for a link that works and
// receives nothing.
struct Link {
    const char32_t* name;
    Provider::Status status = Provider::Status::Working;
    bool isReceiving = false;
};

/// One in each state.
constexpr Link Links[] = {{U"sACN", Provider::Status::Working, true},
                          {U"ArtNet", Provider::Status::Working, true},
                          {U"ETC Eos", Provider::Status::Failed},
                          {U"Kinesys"},
                          {U"PangolinLD", Provider::Status::NotInitialized},
                          {U"BlackTrax", Provider::Status::MaybeBlocked}};

class PosedProvider : public Provider {
public:
    PosedProvider(CommunicationManager& manager, const Link& link)
        : Provider(manager, Core::Types::String::FromUtf32(link.name)), link_(link) {}

    // Succeeds for the failed link too, as the state shown comes from the table alone.
    bool Initialize() override { return true; }
    void Cleanup() override {}
    Status GetStatus() const override { return link_.status; }
    bool IsReceiving() const override { return link_.isReceiving; }

private:
    // Refers to an entry of Links, which lasts as long as the program; a temporary Link would be
    // gone too early.
    const Link& link_;
};

template <size_t... I>
auto MakePosedProviders(std::index_sequence<I...>) {
    return std::array<CommunicationManager::CreateProvider, sizeof...(I)>{
        [](CommunicationManager& manager) -> std::unique_ptr<Provider> {
            return std::make_unique<PosedProvider>(manager, Links[I]);
        }...};
}

void OpenReal(const WindowHandle& owner) {
    // Both are made at the first opening and used again at the next. The configuration comes
    // first, so it is also destroyed last.
    static const DefaultConfiguration configuration;
    static const auto manager =
        CommunicationManager::Create(configuration, Communication::Providers::GetProviders());
    ConnectivityStatusDialog::Run(owner, *manager);
}

void OpenPosed(const WindowHandle& owner) {
    // Made anew for each opening. The manager lasts until Run returns, and goes before the
    // configuration it was created with.
    const DefaultConfiguration configuration;
    const auto manager = CommunicationManager::Create(
        configuration, MakePosedProviders(std::make_index_sequence<std::size(Links)>()));
    ConnectivityStatusDialog::Run(owner, *manager);
}

const AddPage links{MakeFormPage<&OpenReal, &OpenPosed>("live links")};

} // namespace

} // namespace Gallery
