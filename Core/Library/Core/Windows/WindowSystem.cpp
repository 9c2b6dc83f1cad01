#include "Core/Windows/WindowSystem.h"

#include "Core/MainThread.h"
#include "Core/Phrases.h"
#include "Core/Process.h"
#include "Core/Resource.h"
#include "Core/Windows/Window.h"
#include "Platform/Drawing/Fonts.h"
#include "Platform/Windows/MessageBox.h"

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::Code;

namespace {

std::span<const uint8_t> GetBytes(const char* name) {
    const Resource::Item* const item = Resource::Find(name);
    return item ? item->Bytes() : std::span<const uint8_t>();
}

/// Empty without a translator; then the box has its own.
std::string GetCaption(Native::Answer answer) {
    switch (answer) {
    case Native::AnswerOk:
        return GetPhrase(U"Common", U"Ok").ToStdString();
    case Native::AnswerCancel:
        return GetPhrase(U"Common", U"Cancel").ToStdString();
    case Native::AnswerYes:
        return GetPhrase(U"Common", U"Yes").ToStdString();
    case Native::AnswerNo:
        return GetPhrase(U"Common", U"No").ToStdString();
    case Native::AnswerNone:
        break;
    }
    return {};
}

/// The wheel turns what is under the pointer, which then has the focus. Controls leave the focus alone.
void RedirectWheel(Message& message) {
    if (message.code != Code::Wheel || Native::GetPlaceOnScreen(message.window).Contains(message.screen))
        return;
    const WindowHandle under = Native::GetWindowAt(message.screen);
    if (!under.Exists())
        return;
    if (GetWindowObject(under))
        under.SetFocus();
    message.window = under.GetHandle();
    message.point = Native::ToClient(message.window, message.screen);
}

bool TranslateDialogKey(const Message& message) {
    const Native::Handle root = message.code == Code::KeyDown ? Native::GetRoot(message.window) : 0;
    const Window* const window = GetWindowObject(root);
    return window && window->GetFlags() & WindowFlags::DialogKeys &&
           Native::TranslateDialogKey(root, message);
}

} // namespace

WindowSystem::WindowSystem(std::unique_ptr<Native::Display> display) {
    Platform::Drawing::SetFonts(GetBytes("Fonts/NotoSans-Regular.ttf"), GetBytes("Fonts/NotoSans-Bold.ttf"));
    Native::SetAnswerCaptions(GetCaption);
    Native::Start(std::move(display));
    Native::SetLoopFrame(RunFrame);
    SetMainThreadService(Native::RunWaitingCalls);
}

WindowSystem::~WindowSystem() {
    SetMainThreadService(nullptr);
    Native::SetLoopFrame(nullptr);
    Native::Stop();
}

std::optional<int> RunMainLoopStep() {
    Message message;
    while (Native::NextMessage(message)) {
        if (message.code == Code::Quit)
            return static_cast<int>(message.id);
        RedirectWheel(message);
        if (!TranslateDialogKey(message))
            Native::Dispatch(message);
    }
    RunFrame();
    return {};
}

void RunFrame() {
    const Process* const process = Process::GetCurrent();
    const std::function<void()> handler = process ? process->GetFrameHandler() : nullptr;
    if (handler)
        handler();
}

} // namespace Core::Windows
