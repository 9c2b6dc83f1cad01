#pragma once

#include "Core/Windows/WindowHandle.h"
#include "Gallery/Page.h"

namespace Gallery {

/// Opens a modal dialog and takes its picture.
void PoseForm(void (*open)(const Core::Windows::WindowHandle& owner), const std::function<void()>& shoot);

/// The page of a modal dialog: a button that opens it.
///
///     const AddPage about{MakeFormPage<&OpenAbout>("about")};
template <void (*Open)(const Core::Windows::WindowHandle& owner)>
Page MakeFormPage(std::string name) {
    const auto fill = [](Handle page) { AddButton(page, "Open", {12, 12, 92, 37}, [=] { Open(page); }); };
    const auto pose = [](const std::function<void()>& shoot) { PoseForm(Open, shoot); };
    return {std::move(name), {104, 49}, fill, pose};
}

} // namespace Gallery
