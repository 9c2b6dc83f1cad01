#pragma once

#include "Core/Windows/WindowHandle.h"
#include "Gallery/Page.h"

namespace Gallery {

using OpenForm = void (*)(const Core::Windows::WindowHandle& owner);

/// Opens a modal dialog and takes its picture.
void PoseForm(OpenForm open, const std::function<void()>& shoot);

/// The page of a modal dialog: a button that opens it. Its picture may show another one.
///
///     const AddPage about{MakeFormPage<&OpenAbout>("about")};
template <OpenForm Open, OpenForm Pose = Open>
Page MakeFormPage(std::string name) {
    const auto fill = [](Handle page) { AddButton(page, "Open", {12, 12, 92, 37}, [=] { Open(page); }); };
    const auto pose = [](const std::function<void()>& shoot) { PoseForm(Pose, shoot); };
    return {std::move(name), {104, 49}, fill, pose};
}

} // namespace Gallery
