#pragma once

#include "Core/Comparer.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <vector>

namespace Communication::Base {

/// A console that records what the stage shows as a cue.
class CueRecorder {
public:
    using String = Core::Types::String;

    /// What the console wants to know about a cue.
    struct RecordingOption {
        String name;
        String choices; ///< with tabs between them; empty for free text
        String description;
    };
    struct RecordingValue {
        String option; ///< its name
        String value;
    };

    struct Entry;
    class EntryNameComparer;

    const Core::Types::Uuid& GetIdentity() const { return identity_; }

    virtual void RecordCue(const std::vector<RecordingValue>& values) = 0;
    virtual void ClearRecorder() = 0;
    virtual String GetName() const = 0;
    virtual bool CanRecord() const = 0;
    virtual std::vector<RecordingOption> GetOptions() const = 0;
    virtual bool CanClear() const = 0;
    virtual bool IsClearingEnabled() const = 0; ///< At present.
    Entry CreateEntry() const;

protected:
    ~CueRecorder() = default;

private:
    const Core::Types::Uuid identity_ = Core::Types::Uuid::Create();
};

/// A row in a list of recorders.
struct CueRecorder::Entry {
    Core::Types::Uuid identity;
    String name;
    bool canRecord = false;
    std::vector<RecordingOption> options;
    bool canClear = false;
    bool isClearingEnabled = false;
};

class CueRecorder::EntryNameComparer : public Core::Comparer<Entry> {
public:
    int Compare(const Entry& a, const Entry& b) const override { return a.name.Compare(b.name); }
};

inline CueRecorder::Entry CueRecorder::CreateEntry() const {
    return {identity_, GetName(), CanRecord(), GetOptions(), CanClear(), IsClearingEnabled()};
}

} // namespace Communication::Base
