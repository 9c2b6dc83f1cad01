/*
 * Wraps the file dialog in two calls, one to open and one to save. Each fills a request, runs the
 * dialog and reads the same request back. The caller's path and index are written only after an
 * answer, so a dialog that ends without one leaves them alone.
 */
#include "Core/Windows/Dialogs/FileRequest.h"

#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Dialogs/FileDialog.h"

namespace Core::Windows::Dialogs::FileRequest {

using Types::String;

namespace {

constexpr uint32_t LongestFirstName = 260;

} // namespace

bool RequestOpenFile(const WindowHandle& owner, const String& title, const String& filter, String* path) {
    if (!path)
        return false;
    FileDialog::Request request;
    request.filters = FileFilter::Parse(filter);
    request.path = *path;
    FileDialog::Run(owner, title, request);
    if (request.isAnswered)
        *path = request.path;
    return request.isAnswered;
}

bool RequestSaveFile(const WindowHandle& owner, const String& title, const String& formatLabel,
                     const std::vector<FileFormat>& formats, String* path, uint32_t* formatIndex) {
    if (!path)
        return false;
    FileDialog::Request request;
    request.purpose = FileDialog::Purpose::Save;
    request.formatLabel = formatLabel;
    // One filter for each format, in the same order, so that the index means the same on both
    // sides. The title reads like "JPEG (*.jpg;*.jpeg)".
    for (const FileFormat& format : formats)
        request.filters.emplace_back(Types::Format(U"{0} ({1})", format.description, format.extensions),
                                     format.extensions);
    request.filter = formatIndex ? *formatIndex : 0;
    // Cuts the suggestion to its first 260 characters; a shorter one stays whole.
    request.path = path->Substring(0, std::min(path->GetLength(), LongestFirstName));
    FileDialog::Run(owner, title, request);
    if (!request.isAnswered)
        return false;
    *path = request.path;
    if (formatIndex)
        *formatIndex = request.filter;
    return true;
}

} // namespace Core::Windows::Dialogs::FileRequest
