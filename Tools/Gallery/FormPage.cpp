#include "Gallery/FormPage.h"

#include "Core/Process.h"

namespace Gallery {

using Core::Windows::Vector2i;
using Core::Windows::WindowHandle;

void PoseForm(OpenForm open, const std::function<void()>& shoot) {
    static Core::Process process;
    process.SetFrameHandler([=] {
        const WindowHandle dialog = Platform::Windows::GetTopLevels().back();
        dialog.Move({}, {dialog.GetRectangle().GetWidth(), dialog.GetRectangle().GetHeight()});
        shoot();
    });
    open({});
}

} // namespace Gallery
