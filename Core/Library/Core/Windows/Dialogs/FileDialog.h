#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Dialogs/FileFilter.h"
#include "Core/Windows/Dialogs/FolderContents.h"
#include "Core/Windows/MessageBox.h"

#include <vector>

namespace Core::Windows::Dialogs {

/// The window of both file dialogs: places at the left, the contents of a folder, the name, and the formats.
class FileDialog : public Window, private Controls::ComboBoxHandler {
public:
    enum class Purpose : uint8_t { Open, Save };

    struct Request {
        Purpose purpose = Purpose::Open;
        Types::String formatLabel; ///< beside the formats; may be empty
        std::vector<FileFilter> filters;
        uint32_t filter = 0; ///< in: the first choice; out: the user's
        Types::String path;  ///< in: where to begin; out: the user's file
        bool isAnswered = false;
    };

    /// Waits for the answer.
    static void Run(const WindowHandle& owner, const Types::String& title, Request& request);

    explicit FileDialog(Request& request) : request_(request) {}

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;
    intptr_t DefaultProcedure(const Message& message) override;

private:
    void AddControls();
    void AddFolderControls();
    void AddNameControls();
    void AddColumns();
    void PlaceColumns();
    void BeginAtPath();

    void OnSelectionChanged(Controls::ComboBox& box) override;
    void UsePlace();
    void UseList(uint32_t notification);

    void OpenFolder(const Types::String& path); ///< or says why not
    bool EnterFolder(const Types::String& path);
    void ListFolder();
    const FolderItem* GetSelectedItem() const;
    const FileFilter* GetFilter() const;

    void Confirm();
    void ConfirmOpen(const Types::String& path);
    void ConfirmSave(Types::String path);
    void Answer(const Types::String& path);
    void Warn(const Types::String& phrase, const Types::String& path);
    uint32_t Ask(const Types::String& phrase, const Types::String& name, uint32_t answers, MessageIcon icon);

    void DrawItem(PaintContext& context, const Message& row) const;
    void DrawPlace(PaintContext& context, const Message& row) const;

    Request& request_;
    Types::String folder_;
    std::vector<FolderItem> items_;
    std::vector<FolderPlace> places_;

    BoxLayout layout_{Orientation::Vertical};
    WindowHandle placeList_;
    WindowHandle itemList_;
    Controls::EditBox* folderBox_ = nullptr;
    Controls::EditBox* nameBox_ = nullptr;
    Controls::ComboBox* filterBox_ = nullptr;
};

} // namespace Core::Windows::Dialogs
