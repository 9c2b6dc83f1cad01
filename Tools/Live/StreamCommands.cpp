/*
 * Fetches what a media stream shows at the moment: an image to save as a file, or the points of a
 * laser frame to print. Both commands attach a consumer for a short time, run frames until there
 * is content, and detach again before they use it.
 */
#include "Live/Command.h"
#include "Live/Program.h"

#include <stdexcept>

namespace Live {

using namespace Communication::Base;
using Core::Types::Ref;
using Core::Types::String;

namespace {

/// Servers send only what somebody watches, and some are asked every two seconds.
template <typename T>
Ref<T> WaitFor(Program& program, const std::string& key, Ref<T> (MediaConduit::*get)() const) {
    // It has nothing to do when the stream goes; being attached is what counts. The content is
    // polled below.
    struct Consumer : MediaStreamConsumer {
        void HandleMediaStreamGone() override {}
    } consumer;
    // Only the key is given. The identity needed for detaching is read from this same binding
    // afterwards.
    LiveBinding binding{{}, String::FromUtf8(key), {}};
    const Ref<MediaConduit> conduit = program.GetManager().AttachMediaStreamConsumer(binding, consumer);
    if (!conduit)
        throw std::runtime_error("no such stream");
    Ref<T> content;
    // Asks first and waits after, so content that is there already costs no time. The limit is 500
    // times 10 ms, about 5 seconds.
    for (int i = 0; i < 500 && !(content = ((*conduit).*get)()); ++i)
        program.Wait(10);
    // Detached before the check, so that the local consumer isn't left attached when the throw
    // below ends its life.
    program.GetManager().DetachMediaStreamConsumer(binding.identity, consumer);
    if (!content)
        throw std::runtime_error("it shows nothing");
    return content;
}

const AddCommand stream{{"stream", "KEY FILE.png", 2, [](Program& program, const Arguments& arguments) {
                             const auto image = WaitFor(program, arguments[0], &MediaConduit::GetImage);
                             if (!image->SaveToFile(String::FromUtf8(arguments[1])))
                                 throw std::runtime_error("the file can't be written");
                         }}};

const AddCommand laser{{"laser", "KEY", 1, [](Program& program, const Arguments& arguments) {
                            const auto frame = WaitFor(program, arguments[0], &MediaConduit::GetFrame);
                            // Held until the last point is printed, so the points can't change
                            // halfway.
                            const Core::CriticalSectionGuard guard(frame->GetLock());
                            for (const LaserImage::Point& point : frame->GetPoints()) {
                                char line[80];
                                std::snprintf(line, sizeof line, "%.3f %.3f  %d %d %d", point.x, point.y,
                                              point.red, point.green, point.blue);
                                Print(line);
                            }
                        }}};

} // namespace

} // namespace Live
