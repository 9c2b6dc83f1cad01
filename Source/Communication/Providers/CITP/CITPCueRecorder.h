#pragma once

#include "Communication/Base/CueRecorder.h"
#include "Communication/Providers/CITP/QVEXMessages.h"

#include <mutex>

namespace Communication::Providers {

class CITPSession;

/// What a console offers to record. Others find it as long as it offers anything.
class CITPCueRecorder : public Base::CueRecorder {
public:
    explicit CITPCueRecorder(CITPSession& session) : session_(session) {}

    void RecordCue(const std::vector<RecordingValue>& values) override;
    void ClearRecorder() override;
    String GetName() const override;
    bool CanRecord() const override;
    std::vector<RecordingOption> GetOptions() const override;
    bool CanClear() const override;
    bool IsClearingEnabled() const override;

    // On the console's thread

    void Handle(const CITPProtocol::QVEX_SetCueRecordingCapabilities& message);
    void Handle(const CITPProtocol::QVEX_SetClearRecorderCapability& message);
    /// The console has gone.
    void Withdraw();

private:
    void UpdateRegistration();

    CITPSession& session_;
    bool isRegistered_ = false; ///< for the console's thread

    mutable std::mutex mutex_; ///< Guards what follows.
    bool canRecord_ = false;
    std::vector<RecordingOption> options_;
    uint8_t clearing_ = CITPProtocol::QVEX_SetClearRecorderCapability::CannotClear;
};

} // namespace Communication::Providers
