#pragma once

#include "Core/Destructable.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <functional>

namespace Core {

/// What belongs to the running program and not to a document. The application object derives from it; the
/// first one made is the current one until it is destroyed.
class Process : public Destructable {
public:
    Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;
    ~Process() override;

    /// Null before the application object exists.
    static Process* GetCurrent();

    virtual void Start(int showCommand, Types::String file);
    virtual void Activate();
    virtual void OpenFile(Types::String path);
    virtual void Close();
    /// Runs after the main loop has ended.
    virtual void Exit();

    /// The folder that start-up has set, else the one that holds the executable.
    Types::String GetApplicationDirectory();
    void SetApplicationDirectory(Types::String directory) { applicationDirectory_ = directory; }

    /// The rate of the main loop and of modal loops.
    uint32_t GetFramesPerSecond() const { return framesPerSecond_; }

    /// Called once in each step of the main loop and of modal loops. An empty function removes it.
    void SetFrameHandler(std::function<void()> handler) { frameHandler_ = std::move(handler); }
    const std::function<void()>& GetFrameHandler() const { return frameHandler_; }

    /// The full path of the executable, as it was when the program started.
    static Types::String GetExecutablePath();

    /// The user's home folder; null when there is none.
    static Types::String GetUserProfileDirectory();

    /// The folder `subPath` in the user's configuration folder. Null when it can't be told, or when `create`
    /// is set and the folder neither exists nor can be made.
    static Types::String GetUserDataFolder(const Types::String& subPath, bool create);

    /// A number that tells this computer from others, always the same; 0 when there is none. Projects store
    /// it.
    static uint32_t GetSystemVolumeSerialNumber();

private:
    Types::String applicationDirectory_;
    uint32_t framesPerSecond_ = 60;
    std::function<void()> frameHandler_;
};

} // namespace Core
