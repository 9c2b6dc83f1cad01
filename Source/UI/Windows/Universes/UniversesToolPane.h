#pragma once

#include "Communication/Base/CommunicationManagerHandler.h"
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/UserAction.h"
#include "UI/Windows/EditingLevel.h"
#include "UI/Windows/OptionsWindow.h"
#include "UI/Windows/ToolPaneWindow.h"
#include "UI/Windows/Universes/UniverseWindow.h"

#include <optional>

namespace Core::Windows::Controls {
class ListEditButtons;
}

namespace UI::Windows {

/// The universes of the project, what each of them follows, and the channels of the selected one.
class UniversesToolPane : public Core::Windows::Window,
                          private Core::Windows::Controls::PropertyTableHandler,
                          private Model::Base::DocumentTriggerHandler,
                          private Communication::Base::CommunicationManagerHandler {
public:
    using WindowHandle = Core::Windows::WindowHandle;
    using Surroundings = UniverseWindow::Surroundings;

    /// In a window of its own, of which there is one. The options are those that the pane opens.
    static void Open(const WindowHandle& mainWindow, ToolPaneSlot& slot, const Surroundings& surroundings,
                     const OptionsWindow::Subjects& options,
                     EditingLevel editingLevel = EditingLevel::Presentation);

    UniversesToolPane(const WindowHandle& mainWindow, const Surroundings& surroundings,
                      const OptionsWindow::Subjects& options, EditingLevel editingLevel);

    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnTimer(Event& event, uint32_t id) override;
    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;
    bool OnUserAction(Core::Windows::UserAction& action) override;
    void OnDestroy(Event& event) override;

private:
    using PropertyTable = Core::Windows::Controls::PropertyTable;
    using Image = Core::Imaging::Image;
    template <typename T>
    using Ref = Core::Types::Ref<T>;
    class UniverseRow;

    bool AddPreview();
    void AddTable();
    void AddButtons();
    void AddLabel(const Core::Types::String& text);

    void AddRows();
    /// After the list of universes has changed.
    void Rebuild();
    /// From this one on.
    uint32_t FindFreePatchBase(uint32_t first) const;
    /// Named by the numbers from this one on, or else by their patch bases. The last one is selected.
    void AddUniverses(int32_t count, std::optional<int32_t> firstName);
    void DeleteSelected();
    void ForEachSelected(const std::function<void(UniverseRow&)>& function);

    void SelectionChanged(PropertyTable& table) override;
    void ContextMenu(PropertyTable& table, Core::Windows::Vector2i screen) override;

    // From any thread

    void TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t value) override;
    void HandleUniversesChanged() override;

    void ShowLinkStatus();
    void LoadPreferences();
    void SavePreferences();

    const WindowHandle mainWindow_;
    const Surroundings surroundings_;
    const OptionsWindow::Subjects options_;
    const Ref<Model::Base::DocumentNodePropertiesTrigger> universesTrigger_;

    const bool canEdit_; ///< Only then universes can be added and deleted.
    Core::Windows::UserAction add_;
    Core::Windows::UserAction addMultiple_;
    Core::Windows::UserAction delete_;
    Core::Windows::UserAction resetExternalUniverse_;
    Core::Windows::UserAction resetLevels_;
    Core::Windows::UserAction connectivityOptions_;
    Core::Windows::UserAction configureMANet2_; ///< There is no such live link.

    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Vertical};
    PropertyTable* table_ = nullptr;
    std::vector<UniverseRow*> rows_; ///< Of the table.
    Core::Windows::Controls::ListEditButtons* buttons_ = nullptr;
    const Ref<Image> warning_;
    const Ref<Image> error_;
    Core::Windows::Controls::ImageBox* linkStatus_ = nullptr;
    UniverseView* preview_ = nullptr;
    Core::Windows::Controls::PushButton* edit_ = nullptr;
    UniverseViewSettingsWindow* previewSettings_ = nullptr;
};

} // namespace UI::Windows
