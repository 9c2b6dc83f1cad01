/*
 * Talks OSC with the console over TCP: it exchanges the selection of channels in both directions,
 * sends pan and tilt, and mirrors universes of other links as the console's own. `Connect` has to
 * succeed before anything is sent, and `End` takes back the timer, the socket and all
 * registrations. `selection_` is the state that both directions share: it keeps echoes from being
 * reported as news and lets the timer restore a selection. `mutex_` guards it together with the
 * times and the sending, `universesMutex_` guards the universes, and handlers are called under
 * neither.
 */
#include "Communication/Providers/Consoles/ETCEosSession.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/Consoles/ETCEos.h"
#include "Core/Clock.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>

namespace Communication::Providers {

using Base::OscMessage;
using Core::GetMilliseconds;
using Core::Types::Format;
using Core::Types::Ref;
using Core::Types::String;

namespace {

constexpr char32_t ActiveChannelsAddress[] = U"/eos/out/active/chan";

constexpr int SelectionTimer = 101;
constexpr uint32_t SelectionPeriod = 200; ///< In milliseconds, as what follows.
constexpr uint32_t ConnectTime = 50;
/// For so long after new parameters, the console may report that nothing is selected.
constexpr uint32_t ParametersTime = 500;

/// "1-3,7" are 1, 2, 3 and 7. Anything but a comma ends the list. Ascending, and each channel once, however
/// often the text names it.
std::vector<uint16_t> ParseChannels(const String& text) {
    constexpr size_t ChannelCount = 65536;
    // How many ranges begin at a channel, less those that have ended before it.
    std::vector<int32_t> changes(ChannelCount + 1);
    uint16_t first = 0;
    uint16_t number = 0;
    const std::u32string_view characters = text.GetView();
    // Goes one step past the text, where the null character closes the last number just as a comma
    // would.
    for (size_t i = 0; i <= characters.size(); ++i) {
        const char32_t character = i < characters.size() ? characters[i] : U'\0';
        if (character >= U'0' && character <= U'9') {
            number = static_cast<uint16_t>(number * 10 + (character - U'0'));
            continue;
        }
        if (character == U'-') {
            // `number` starts again at 0 to take the end of the range.
            first = std::exchange(number, uint16_t{0});
            continue;
        }
        // A single number is a range from itself to itself. 0 stands for "not given" and so never
        // becomes a channel.
        if (first == 0)
            first = number;
        // "1-3,7" adds 1 at 1 and 7 and takes 1 away at 4 and 8. A range that runs backwards, such
        // as "7-3", is left out.
        if (first != 0 && first <= number) {
            ++changes[first];
            --changes[number + 1U];
        }
        first = number = 0;
        if (character != U',')
            break;
    }
    std::vector<uint16_t> channels;
    int32_t count = 0;
    // The running sum is above 0 inside any range, however many overlap. The counter has to be
    // wider than 16 bits, or it would never reach the limit.
    for (size_t channel = 0; channel < ChannelCount; ++channel) {
        count += changes[channel];
        if (count > 0)
            channels.push_back(static_cast<uint16_t>(channel));
    }
    return channels;
}

} // namespace

bool ETCEosSession::Connect(uint32_t address, uint16_t port) {
    if (!socket_.Connect(eventManager_, this, address, port, ConnectTime))
        return false;
    isConnected_ = true;
    eventManager_.AddTimer(this, SelectionTimer, SelectionPeriod);
    return true;
}

void ETCEosSession::End() {
    {
        // `Send` checks the flag under the same lock, so once this block is done no sending is
        // under way and none begins.
        const std::lock_guard lock(mutex_);
        isConnected_ = false;
    }
    eventManager_.RemoveTimer(this, SelectionTimer);
    socket_.Close();
    DismissHandler();
    Base::CommunicationManager& manager = provider_.GetManager();
    manager.UnregisterUserSession(*this);
    for (const Ref<ETCEosUniverse>& universe : universes_)
        manager.UnregisterUniverse(*universe);
}

String ETCEosSession::GetName() const {
    return provider_.GetName();
}

void ETCEosSession::MirrorUniverse(const Base::Universe& source, uint16_t index, uint8_t rank,
                                   uint8_t flags) {
    Ref<ETCEosUniverse> universe;
    bool isNew = false;
    {
        // Finding and adding are one step, so two links that bring the same index at once can't
        // create two universes for it.
        const std::lock_guard lock(universesMutex_);
        const auto found =
            std::ranges::find(universes_, index, [](const auto& each) { return each->GetIndex(); });
        isNew = found == universes_.end();
        universe = isNew ? universes_.emplace_back(new ETCEosUniverse(provider_, index)) : *found;
        if (!universe->Follows(source, rank))
            return;
    }
    universe->CopyLevelsFrom(source, flags); // Who finds it is to begin with its levels.
    if (!isNew)
        return;
    provider_.GetManager().RegisterUniverse(*universe);
    Dispatch(&Base::UserSessionHandler::HandleSessionUniversesChanged);
}

std::optional<uint8_t> ETCEosSession::FindUniverseIndex(const Core::Types::Uuid& universe) const {
    const std::lock_guard lock(universesMutex_);
    const auto found =
        std::ranges::find(universes_, universe, [](const auto& each) { return each->GetIdentity(); });
    // This is the place in the list, in the order of arrival, and not `GetIndex()`: if the first
    // universe to arrive has index 4, it is found as 0. Places don't shift, as universes are only
    // appended.
    const auto index = found - universes_.begin();
    if (found == universes_.end() || index > UINT8_MAX)
        return std::nullopt;
    return static_cast<uint8_t>(index);
}

void ETCEosSession::OnReceive(Core::Networking::TCPSocket&, Core::IO::Buffer& received) {
    const auto isWanted = [](const String& address) { return address == ActiveChannelsAddress; };
    // `Decode` works on a copy, which is written back before each handler runs, because an answer
    // is encoded with `framing_`.
    Base::OscFraming framing = framing_;
    while (const std::optional<OscMessage> message = OscMessage::Decode(framing, received, isWanted)) {
        framing_ = framing; // Handlers may answer.
        if (message->arguments.size() == 1 && message->arguments[0].type == 's')
            HandleActiveChannels(message->arguments[0].text);
    }
    framing_ = framing;
}

void ETCEosSession::OnClose(Core::Networking::TCPSocket&) {
    // The provider destroys this session in there, so nothing may touch a member afterwards.
    provider_.EndSession();
}

void ETCEosSession::HandleActiveChannels(const String& text) {
    const Channels channels = ParseChannels(text);
    {
        const std::lock_guard lock(mutex_);
        const uint32_t now = GetMilliseconds();
        // An empty selection soon after parameters isn't believed: `selection_` stays, and the
        // timer is to send it again. With parameters at 1000 and the report at 1200, that is due
        // at 1700. The unsigned difference stays right when the clock wraps.
        if (channels.empty() && parametersSentAt_ && now - *parametersSentAt_ < ParametersTime) {
            selectionDueAt_ = now + ParametersTime;
            return;
        }
        // Both sides store channels sorted and without duplicates, so a plain comparison
        // recognises the echo of our own command.
        if (channels == selection_)
            return;
        selection_ = channels;
    }
    Dispatch<const Channels&, bool>(&Base::UserSessionHandler::HandleFixtureSelection, channels, true);
}

/// What was selected before isn't reported again.
void ETCEosSession::SendShowState(bool isLinked, const String&) {
    Channels channels;
    {
        const std::lock_guard lock(mutex_);
        channels = selection_;
    }
    if (isLinked && !channels.empty())
        Dispatch<const Channels&, bool>(&Base::UserSessionHandler::HandleFixtureSelection, channels, true);
}

void ETCEosSession::OnTimer(int) {
    Channels channels;
    {
        const std::lock_guard lock(mutex_);
        // The signed difference tells before from after even across a wrap of the clock, which
        // comparing the times directly wouldn't.
        if (!selectionDueAt_ || static_cast<int32_t>(GetMilliseconds() - *selectionDueAt_) < 0)
            return;
        selectionDueAt_.reset();
        channels = selection_;
    }
    SendSelectionCommand(channels);
}

void ETCEosSession::SendFixtureSelection(const Channels& selected, const Channels&, const Channels&,
                                         const Identifiers&) {
    // The same form as `ParseChannels` gives. The command below still uses the order in which the
    // channels were selected.
    Channels sorted = selected;
    std::ranges::sort(sorted);
    sorted.erase(std::ranges::unique(sorted).begin(), sorted.end());
    {
        // First, so that the console's answer is no news.
        const std::lock_guard lock(mutex_);
        selection_ = std::move(sorted);
    }
    SendSelectionCommand(selected);
}

/// "Chan 5 + Chan 7 Enter". Thousands may be selected, and a `String` copies itself with each word.
void ETCEosSession::SendSelectionCommand(const Channels& channels) {
    std::u32string command;
    // Without channels the loop adds nothing, and the command is just "Enter".
    for (const uint16_t channel : channels)
        command += Format(command.empty() ? String(U"Chan {0} ") : U"+ Chan {0} ", channel).GetView();
    command += U"Enter";
    Core::IO::Buffer bytes;
    const String text = String::FromUtf32(command.data(), static_cast<int32_t>(command.size()));
    if (OscMessage{U"/eos/newcmd", {{.type = 's', .text = text}}}.Encode(framing_, bytes))
        Send(bytes);
}

void ETCEosSession::SendChannelParameters(const std::vector<ChannelParameters>& parameters) {
    Core::IO::Buffer bytes;
    for (const ChannelParameters& each : parameters) {
        // Values are held in 16 bits. Without 16-bit channels the upper byte is sent: 0x8000
        // becomes 128 instead of 32768.
        const int shift = each.is16Bit ? 0 : 8;
        const OscMessage message{
            Format(U"/eos/chan/{0}/param/pan/tilt/dmx", each.channel),
            {{.type = 'i', .integer = each.pan >> shift}, {.type = 'i', .integer = each.tilt >> shift}}};
        if (!message.Encode(framing_, bytes))
            break;
    }
    {
        const std::lock_guard lock(mutex_);
        // Noted before sending, so that even an immediate answer from the console finds the time
        // set.
        parametersSentAt_ = GetMilliseconds();
        // A pending selection moves on with each new set of parameters, so it goes out only after
        // they have paused for 500 ms.
        if (selectionDueAt_)
            selectionDueAt_ = *parametersSentAt_ + ParametersTime;
    }
    Send(bytes);
}

void ETCEosSession::Send(const Core::IO::Buffer& bytes) {
    // Also keeps messages of several threads from mixing in the stream.
    const std::lock_guard lock(mutex_);
    // A connection that has failed is reported as closed.
    if (isConnected_ && bytes.GetLength() > 0)
        static_cast<void>(socket_.Send(bytes.GetData(), bytes.GetLength()));
}

} // namespace Communication::Providers
