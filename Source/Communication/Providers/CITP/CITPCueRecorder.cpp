/*
 * Presents a console's cue recorder to the program and sends commands back through the session.
 * Both Handle methods store what the console announces under the mutex, where the getters read it,
 * and then let UpdateRegistration list the recorder with the manager or take it off.
 */
#include "Communication/Providers/CITP/CITPCueRecorder.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/CITP/CITP.h"

namespace Communication::Providers {

using namespace CITPProtocol;

using Clearing = QVEX_SetClearRecorderCapability;

namespace {

// A text of 4096 stays whole, one of 4097 loses its end.
constexpr uint32_t LongestText = 4096;

String Shorten(const String& text) {
    return text.GetLength() > LongestText ? text.Substring(0, LongestText) : text;
}

} // namespace

void CITPCueRecorder::RecordCue(const std::vector<RecordingValue>& values) {
    QVEX_RecordCue message;
    for (const RecordingValue& value : values)
        message.options.push_back({value.option, value.value});
    session_.Send(std::move(message));
}

void CITPCueRecorder::ClearRecorder() {
    session_.Send(QVEX_ClearRecorder());
}

String CITPCueRecorder::GetName() const {
    return session_.GetName();
}

bool CITPCueRecorder::CanRecord() const {
    const std::lock_guard lock(mutex_);
    return canRecord_;
}

std::vector<Base::CueRecorder::RecordingOption> CITPCueRecorder::GetOptions() const {
    const std::lock_guard lock(mutex_);
    return options_;
}

bool CITPCueRecorder::CanClear() const {
    const std::lock_guard lock(mutex_);
    return clearing_ != Clearing::CannotClear;
}

bool CITPCueRecorder::IsClearingEnabled() const {
    const std::lock_guard lock(mutex_);
    return clearing_ == Clearing::CanClearNow;
}

void CITPCueRecorder::Handle(const QVEX_SetCueRecordingCapabilities& message) {
    // Built before the lock is taken, so that readers wait only for the move.
    std::vector<RecordingOption> options;
    for (const auto& option : message.options)
        options.push_back({Shorten(option.identifier), Shorten(option.name), Shorten(option.value)});
    {
        const std::lock_guard lock(mutex_);
        canRecord_ = message.mode == QVEX_SetCueRecordingCapabilities::CanRecord;
        options_ = std::move(options);
    }
    // Must stay outside the block above: CanRecord and CanClear lock the same mutex, which a
    // thread can't take twice.
    UpdateRegistration();
}

void CITPCueRecorder::Handle(const Clearing& message) {
    {
        const std::lock_guard lock(mutex_);
        clearing_ = message.capability;
    }
    UpdateRegistration();
}

void CITPCueRecorder::Withdraw() {
    // The flag is cleared as it is read, so a second call does nothing.
    if (std::exchange(isRegistered_, false))
        session_.GetProvider().GetManager().UnregisterCueRecorder(*this);
}

void CITPCueRecorder::UpdateRegistration() {
    // One ability is enough: a console that can clear but not record stays listed. Repeated
    // announcements don't register it again.
    if (!CanRecord() && !CanClear())
        Withdraw();
    else if (!std::exchange(isRegistered_, true))
        session_.GetProvider().GetManager().RegisterCueRecorder(*this);
}

} // namespace Communication::Providers
