#pragma once

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Windows/WindowHandle.h"

#include <cstdint>
#include <vector>

/// Asks the user for a file. Each call waits for the answer, and counts as one modal interaction.
namespace Core::Windows::Dialogs::FileRequest {

struct FileFormat : Destructable {
    FileFormat(Types::String description, Types::String extensions)
        : description(std::move(description)), extensions(std::move(extensions)) {}

    Types::String description;
    Types::String extensions; ///< "*.jpg;*.jpeg"
};

/// A file that exists and can be read. The filter has two parts for each format, each ended by "#": what is
/// shown, and the patterns: "Pictures (*.exr)#*.exr#All files (*.*)#*.*#".
///
/// The path is where the dialog begins, and gets the user's choice. False: it is as it was.
bool RequestOpenFile(const WindowHandle& owner, const Types::String& title, const Types::String& filter,
                     Types::String* path);

/// A name to save under. The user has agreed to replace a file that is there already. The index is that of
/// the format; it may be null.
bool RequestSaveFile(const WindowHandle& owner, const Types::String& title, const Types::String& formatLabel,
                     const std::vector<FileFormat>& formats, Types::String* path, uint32_t* formatIndex);

} // namespace Core::Windows::Dialogs::FileRequest
