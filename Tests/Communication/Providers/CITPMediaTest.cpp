/*
 * Feeds video and laser messages to CITP sessions and looks at what reaches the watchers. Most
 * tests hand messages straight to a session without a network, so a result is there as soon as the
 * call returns; the last one plays a whole server over sockets. The common path is to describe a
 * server or list feeds, watch a stream by its key, show a frame and take what is new from the
 * conduit. Taking empties the conduit, which is how the tests tell a refused frame from an
 * accepted one.
 */
#include "CITPFixture.h"
#include "Communication/Providers/CITP/QVEXMessages.h"
#include "Core/Imaging/Jpeg.h"
#include "Core/Imaging/Pictures.h"
#include "Core/Imaging/Png.h"

#include <cstdlib>
#include <cstring>
#include <random>
#include <thread>

namespace Communication::Providers {
namespace {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;

const Core::Types::Uuid ServerId = Core::Types::Uuid::Create();

MSEX_ServerInformation2 Describe(const std::vector<uint32_t>& formats = {Tag("JPEG"), Tag("fJPG")}) {
    return {ServerId, U"Player", 1, 2, 3, {0x0102}, 0, {}, formats, {}};
}

/// White, white, red and green, in the corners.
const std::string FourPoints = FromHex("00 00 00 FF FF FF 00 0F FF FF FF FF FF 1F 00 00 FF F0 E0 07");

std::string MakeJpeg(uint32_t width = 40, uint32_t height = 30) {
    Core::Imaging::ImageData::Bytes bytes;
    EXPECT_TRUE(Core::Imaging::EncodeJpeg(*MakePattern(width, height), bytes));
    return {bytes.begin(), bytes.end()};
}

std::vector<uint8_t> ToBytes(const std::string& text) {
    return {text.begin(), text.end()};
}

struct Piece {
    size_t offset;
    size_t length;
};

// Puts the header of a fragment before a part of the file. A piece may reach past the end and is
// cut there; one that starts past the end comes out empty.
std::vector<uint8_t> Cut(uint32_t picture, uint16_t count, const std::string& file, Piece piece) {
    std::string bytes(12, 0);
    const auto offset = static_cast<uint32_t>(piece.offset);
    std::memcpy(bytes.data(), &picture, 4);
    std::memcpy(bytes.data() + 4, &count, 2);
    std::memcpy(bytes.data() + 8, &offset, 4);
    return ToBytes(bytes + file.substr(std::min(piece.offset, file.size()), piece.length));
}

class Consumer : public Base::MediaStreamConsumer {
public:
    using MediaStreamConsumer::MediaStreamConsumer;
    void HandleMediaStreamGone() override { isGone = true; }

    // Set from other threads while the test waits for it.
    std::atomic<bool> isGone = false;
};

class CITPMediaTest : public ProviderFixture<CITP> {
protected:
    CITPMediaTest() : ProviderFixture("1\nc Provider CITP\nx MulticastInterface=74A0B613\n#\n") {}

    /// How long those go on that are for the sanitizers. SECONDS=60 makes them longer.
    static uint64_t GetEnd() {
        const char* const seconds = std::getenv("SECONDS");
        return Platform::Milliseconds() + (seconds ? std::stoul(seconds) * 1000 : 200);
    }

    std::vector<std::string> ListStreams() {
        std::vector<std::string> names;
        for (const Base::MediaStream::Entry& entry : manager_->GetMediaStreams())
            names.push_back(entry.pathKey.ToStdString() + " " + entry.displayName.ToStdString() + " " +
                            std::to_string(entry.width) + "x" + std::to_string(entry.height));
        return names;
    }
    // The conduit is null if there is no such stream. The manager keeps hold of the consumer,
    // which must last until it is detached or its stream has gone.
    Ref<Base::MediaConduit> Watch(const String& key, Consumer& consumer) {
        Base::LiveBinding binding{{}, key, {}};
        return manager_->AttachMediaStreamConsumer(binding, consumer);
    }
};

/// Of a server without a network.
class CITPPictureTest : public CITPMediaTest {
protected:
    CITPPictureTest() {
        Handle(Describe());
        Handle(MSEX_VideoSources{{{1, U"Out", 0, 0, 0, 1920, 1080}}});
        conduit_ = Watch(U"CITP/Test/1", consumer_);
    }
    // Members go in reverse order, the consumer before the session, so the session has to let go
    // of its streams first.
    ~CITPPictureTest() override { session_.End(); }

    void Handle(const auto& message) { session_.HandleCITPMessage(AsBytes(Bytes(message))); }
    // Goes past the decoding of messages, straight to the media server. The array of five takes
    // four letters and the closing zero.
    void Show(const char (&format)[5], uint16_t width, uint16_t height, std::vector<uint8_t> data,
              uint16_t version = 0x0101) {
        uint32_t tag = 0;
        std::memcpy(&tag, format, 4);
        session_.GetMediaServer().Handle(MSEX_StreamFrame{1, tag, width, height, std::move(data), version});
    }
    /// What is new in the conduit.
    Pixels Take() {
        const Ref<Image> image = conduit_->GetImage();
        // Without this, a picture shown before would look like the answer to the next frame.
        conduit_->SetImage(nullptr);
        return GetPixels(image);
    }

    CITPSession session_{static_cast<CITP&>(provider_), U"Test", Loopback};
    Consumer consumer_;
    Ref<Base::MediaConduit> conduit_;
};

TEST_F(CITPPictureTest, PicturesComeOutAsTheyWentIn) {
    const std::string file = MakeJpeg();
    // Decoded by the same decoder, so this checks the way to the conduit and not the decoder
    // itself.
    const Pixels pixels = GetPixels(Core::Imaging::DecodeJpeg({}, AsBytes(file)));
    Show("JPEG", 40, 30, ToBytes(file));
    const Ref<Image> first = conduit_->GetImage();
    EXPECT_EQ(Take(), pixels);
    // The first zero is the filter byte that starts a PNG row; two pixels of three bytes follow.
    Show("PNG ", 2, 1, ToBytes(MakePng(2, 1, 8, 2, false, "", FromHex("00 01 02 03 04 05 06"))));
    const Ref<Image> second = conduit_->GetImage();
    EXPECT_EQ(Take(), (Pixels{0xFF010203, 0xFF040506}));
    // Emptying the conduit doesn't start a new image: the next picture keeps the identity and
    // counts on by one.
    EXPECT_EQ(second->GetId(), first->GetId());
    EXPECT_EQ(second->GetChangeCounter(), first->GetChangeCounter() + 1);
    Show("RGB8", 1, 2, {1, 2, 3, 4, 5, 6});
    EXPECT_EQ(Take(), (Pixels{0xFF010203, 0xFF040506}));
    // In version 1.0 the bytes of a pixel come blue first, so 1, 2, 3 turns into 030201.
    Show("RGB8", 1, 2, {1, 2, 3, 4, 5, 6}, 0x0100);
    EXPECT_EQ(Take(), (Pixels{0xFF030201, 0xFF060504}));
}

TEST_F(CITPPictureTest, FragmentsMayComeInAnyOrder) {
    const std::string file = MakeJpeg();
    const Pixels pixels = GetPixels(Core::Imaging::DecodeJpeg({}, AsBytes(file)));
    // The length of c is more than is left, and Cut ends it with the file.
    const Piece a{0, 200}, b{200, 200}, c{400, file.size()};
    const struct {
        const char* what;
        uint32_t picture;
        std::vector<Piece> pieces;
        bool isShown;
    } cases[] = {
        {"in order", 20, {a, b, c}, true},
        {"the last one first", 21, {c, a, b}, true},
        {"one twice, and one missing", 22, {a, a, c}, false},
        {"a picture too late", 21, {a, b, c}, false},
        {"the missing one", 22, {b}, true},
        {"sixteen pictures too late", 6, {a, b, c}, false},
        {"the server counts anew", 5, {a, b, c}, true},
        {"forged", UINT32_MAX - 20, {a}, false},
        {"after that", 6, {a, c, b}, true},
    };
    for (const auto& [what, picture, pieces, isShown] : cases) {
        for (const Piece piece : pieces)
            Show("fJPG", 40, 30, Cut(picture, 3, file, piece));
        EXPECT_EQ(Take(), isShown ? pixels : Pixels()) << what;
    }
}

TEST_F(CITPPictureTest, WhatAPictureClaimsIsNotBelieved) {
    std::string large = MakeJpeg();
    const size_t frameHeader = large.find("\xFF\xC0");
    // Behind the marker come two bytes of length and one of precision, so height and width are the
    // four bytes from 5 on.
    large.replace(frameHeader + 5, 4, FromHex("FF DC FF DC")); // 65500 x 65500
    const std::string file = MakeJpeg();
    // 62571 * 45761 * 3 is 8589934593, which is 2 * 2^32 + 1.
    Show("RGB8", 62571, 45761, {1}); // In 32 bits, that is a byte.
    // 4 x 2 pixels need 24 bytes, one more than there are.
    Show("RGB8", 4, 2, std::vector<uint8_t>(23));
    // No pixels and no bytes agree with each other, but still make no picture.
    Show("RGB8", 0, 2, {});
    // Here the message and the file agree on the size, which is too much all the same. In the next
    // one they differ.
    Show("JPEG", 65500, 65500, ToBytes(large));
    Show("JPEG", 40, 30, ToBytes(large));
    Show("JPEG", 40, 31, ToBytes(file));
    Show("JPEG", 40, 30, ToBytes(file.substr(0, file.size() / 2)));
    Show("PNG ", 40, 30, ToBytes(file));
    // Complete with its one fragment, which has nothing in it.
    Show("fJPG", 40, 30, Cut(1, 1, file, {0, 0}));
    std::vector<uint8_t> wrapping = Cut(1, 1, file, {0, 100});
    // The offset becomes 2^32 - 1. With 100 bytes behind it, the end would wrap round to 99 in 32
    // bits.
    std::memset(&wrapping[8], 0xFF, 4);
    Show("fJPG", 40, 30, wrapping);
    EXPECT_EQ(Take(), Pixels());
    // After all that, a proper picture still gets through.
    Show("JPEG", 40, 30, ToBytes(file));
    EXPECT_EQ(Take().size(), 1200U);
}

TEST_F(CITPPictureTest, DamagedPicturesDoNoHarm) {
    const std::vector<uint8_t> jpeg = ToBytes(MakeJpeg());
    const std::vector<uint8_t> png = ToBytes(MakePng(2, 1, 8, 2, false, "", FromHex("00 01 02 03 04 05 06")));
    const std::string messages[] = {
        Bytes(MSEX_StreamFrame{1, Tag("JPEG"), 40, 30, jpeg}),
        Bytes(MSEX_StreamFrame{1, Tag("fJPG"), 40, 30, Cut(0, 1, MakeJpeg(), {0, jpeg.size()})}),
        Bytes(MSEX_StreamFrame{1, Tag("PNG "), 2, 1, png}),
        Bytes(MSEX_StreamFrame{1, Tag("RGB8"), 2, 1, {1, 2, 3, 4, 5, 6}}),
        Bytes(QVEX_LaserFeedList{7, {{U"Left"}}}),
        Bytes(QVEX_LaserFeedFrame{7, 0, 1, 4, ToBytes(FourPoints)}),
    };
    // The seed differs from run to run, so longer and repeated runs try new damage.
    std::minstd_rand random(std::random_device{}());
    for (const uint64_t end = GetEnd(); Platform::Milliseconds() < end;) {
        std::string message = messages[random() % std::size(messages)];
        // Changes up to three bytes, so about one message in four stays whole and keeps the state
        // moving. The first 24 bytes are left alone, and the damage falls on what comes after
        // them.
        for (size_t i = random() % 4; i > 0; --i)
            message[24 + random() % (message.size() - 24)] = static_cast<char>(random());
        session_.HandleCITPMessage(AsBytes(message));
    }
    Show("JPEG", 40, 30, jpeg);
    EXPECT_EQ(Take().size(), 1200U);
}

TEST_F(CITPPictureTest, AsksForNoMoreThanIsNeeded) {
    const std::vector<uint32_t> fragments{Tag("RGB8"), Tag("JPEG"), Tag("fJPG")};
    const std::vector<uint32_t> jpeg{Tag("JPEG")};
    const std::vector<uint32_t> raw{Tag("RGB8")};
    const struct {
        int32_t setting;
        std::vector<uint32_t> formats;
        std::pair<uint16_t, uint16_t> source;
        bool isPreview;
        MSEX_RequestStream request;
    } cases[] = {
        {4, fragments, {1920, 1080}, false, {0, 7, Tag("fJPG"), 720, 405, 25, 0}},
        {4, jpeg, {1080, 1920}, false, {0, 7, Tag("JPEG"), 405, 720, 25, 0}},
        {4, raw, {1920, 1080}, false, {0, 7, Tag("RGB8"), 120, 68, 25, 0}},
        {4, fragments, {1920, 1080}, true, {0, 7, Tag("fJPG"), 240, 135, 10, 0}},
        {0, fragments, {1920, 1080}, true, {0, 7, Tag("RGB8"), 120, 68, 10, 0}},
        {5, jpeg, {0, 0}, false, {0, 7, Tag("JPEG"), 1080, 1080, 25, 0}},
        {5, jpeg, {65535, 0}, false, {0, 7, Tag("JPEG"), 1080, 1, 25, 0}},
    };
    for (const auto& [setting, formats, source, isPreview, request] : cases) {
        const auto stream = Core::Types::MakeRef<CITPVideoStream>(
            session_.GetMediaServer(), session_,
            MSEX_VideoSources::Source{7, U"Seven", 0, 0, 0, source.first, source.second});
        stream->Register();
        Consumer consumer(isPreview);
        // Comes before the request, which depends on whether its watchers want a preview.
        Watch(U"CITP/Test/7", consumer);
        MSEX_RequestStream created = stream->CreateRequest(setting, formats);
        // The version is not what this test is about, so it is set to the zero of the table.
        created.version = 0;
        EXPECT_EQ(Bytes(created), Bytes(request)) << setting << " " << source.first;
        stream->Unregister();
        EXPECT_TRUE(consumer.isGone);
    }
}

TEST_F(CITPPictureTest, AServerChangesItsSources) {
    // Source 2 comes twice and the first entry wins. The list comes out by number, and source 1
    // stays the same stream under a new name and size, so its watcher is kept.
    Handle(MSEX_VideoSources{{{2, U"B", 0, 0, 0, 3, 4}, {1, U"A", 0, 0, 0, 1, 2}, {2, U"C", 0, 0, 0, 3, 4}}});
    EXPECT_EQ(ListStreams(), (std::vector<std::string>{"CITP/Test/1 A 1x2", "CITP/Test/2 B 3x4"}));
    EXPECT_FALSE(consumer_.isGone);
    MSEX_VideoSources many;
    // These are 998 sources, of which 256 are taken. Number 1 is no longer among them, so its
    // watcher is told.
    for (uint16_t i = 2; i < 1000; ++i)
        many.sources.push_back({i, U"Out", 0, 0, 0, 1, 1});
    Handle(many);
    EXPECT_EQ(ListStreams().size(), 256U);
    EXPECT_TRUE(consumer_.isGone);
}

/// Of a laser controller without a network.
class CITPLaserTest : public CITPMediaTest {
protected:
    CITPLaserTest() {
        List({U"Left"});
        conduit_ = Watch(U"CITP/Lasers/0", consumer_);
    }
    // As with the pictures, the session must let go of the consumer before that is destroyed.
    ~CITPLaserTest() override { session_.End(); }

    void List(const std::vector<String>& names) {
        QVEX_LaserFeedList list;
        for (const String& name : names)
            list.feeds.push_back({name});
        session_.Handle(list);
    }
    void Show(uint32_t number, uint16_t pointCount, const std::string& points) {
        QVEX_LaserFeedFrame frame{0, 0, number, pointCount, ToBytes(points)};
        session_.Handle(frame);
    }
    /// What is new: "x y red green blue" of each point.
    std::vector<std::string> Take() {
        std::vector<std::string> points;
        if (const Ref<Base::LaserImage> frame = conduit_->GetFrame()) {
            for (const Base::LaserImage::Point& point : frame->GetPoints())
                points.push_back(std::to_string(point.x) + " " + std::to_string(point.y) + " " +
                                 std::to_string(point.red) + " " + std::to_string(point.green) + " " +
                                 std::to_string(point.blue));
        }
        conduit_->SetFrame(nullptr);
        return points;
    }

    using Lines = std::vector<std::string>;

    CITPSession session_{static_cast<CITP&>(provider_), U"Lasers", Loopback};
    Consumer consumer_;
    Ref<Base::MediaConduit> conduit_;
};

TEST_F(CITPLaserTest, ReadsPlainAndEncryptedFrames) {
    // The largest coordinate is 0xFFF, or 4095, and comes out slightly above 1: 4095 / 4093 is
    // 1.000489.
    const Lines expected{"0.000000 0.000000 255 255 255", "1.000489 0.000000 255 255 255",
                         "1.000489 1.000489 255 0 0", "0.000000 1.000489 0 255 0"};
    Show(1, 4, FourPoints);
    EXPECT_EQ(Take(), expected);
    // The count claims far more than the 24 bytes hold. Four points of five bytes are whole, and
    // the four bytes left over are dropped.
    Show(2, 65535, FourPoints + FromHex("00 00 00 00")); // The last one is cut.
    EXPECT_EQ(Take(), expected);

    const CITPLaserController::Key key =
        CITPLaserController::CreateKey(std::array<uint8_t, 16>(), 50000, 12, 24);
    // 50000 is C350, low byte first, followed by 24 as 18 and 12 as 0C, four times over.
    EXPECT_EQ(std::string(key.begin(), key.end()),
              FromHex("50 C3 18 0C 50 C3 18 0C 50 C3 18 0C 50 C3 18 0C"));
    session_.GetLaserController().SetKey(key);
    // The last four bytes are those of the plain frame: 16 of the 20 are encrypted and the rest
    // stays as it is.
    Show(3, 4, FromHex("38 90 89 2D FF 43 59 34 33 D3 4E AB 5D EB BB D6 FF F0 E0 07"));
    EXPECT_EQ(Take(), expected);
    // From here on the key set before doesn't help, and frames are left out until the controller
    // says that it doesn't encrypt.
    session_.Handle(QVEX_LaserFeedEncryption{U"REALTIME"}); // The user doesn't have the key.
    Show(4, 4, FourPoints);
    EXPECT_EQ(Take(), Lines());
    session_.Handle(QVEX_LaserFeedEncryption{U"none"});
    Show(5, 4, FourPoints);
    EXPECT_EQ(Take(), expected);
}

TEST_F(CITPLaserTest, LeavesOutFramesThatWereOvertaken) {
    // One step back or the same number again is a late or doubled frame. A jump ahead is fine, and
    // the fall from 100 to 1 counts as a new start.
    const std::pair<uint32_t, bool> frames[] = {{5, true},  {4, false},  {6, true},
                                                {6, false}, {100, true}, {1, true}};
    for (const auto& [number, isShown] : frames) {
        Show(number, 4, FourPoints);
        EXPECT_EQ(!Take().empty(), isShown) << number;
    }
}

TEST_F(CITPLaserTest, AControllerChangesItsFeeds) {
    List({U"A", U"B", U"C"});
    EXPECT_EQ(ListStreams(), (Lines{"CITP/Lasers/0 A 0x0", "CITP/Lasers/1 B 0x0", "CITP/Lasers/2 C 0x0"}));
    // Feeds are known by their place in the list: the second is now D under the key of B, and the
    // third is gone. The watched first one stays.
    List({U"A", U"D"});
    EXPECT_EQ(ListStreams(), (Lines{"CITP/Lasers/0 A 0x0", "CITP/Lasers/1 D 0x0"}));
    EXPECT_FALSE(consumer_.isGone);
    List({});
    EXPECT_TRUE(consumer_.isGone);
}

TEST_F(CITPMediaTest, ServersStreamsAndConsumersComeAndGo) {
    const uint64_t end = GetEnd();
    // Plays a server that comes, changes its streams at random and goes again after up to five
    // seconds. Each thread has its own random numbers, since a generator can't be shared without a
    // lock.
    const auto serve = [&](const String& name) {
        std::minstd_rand random(std::random_device{}());
        while (Platform::Milliseconds() < end) {
            CITPSession session(static_cast<CITP&>(provider_), name, Loopback);
            session.HandleCITPMessage(AsBytes(Bytes(Describe())));
            const uint64_t sessionEnd = Platform::Milliseconds() + random() % 5000;
            while (Platform::Milliseconds() < std::min(end, sessionEnd)) {
                MSEX_VideoSources sources;
                for (size_t i = random() % 4; i > 0; --i)
                    sources.sources.push_back({static_cast<uint16_t>(i), U"Out", 0, 0, 0, 16, 9});
                session.GetMediaServer().Handle(sources);
                QVEX_LaserFeedList feeds{7, {}};
                feeds.feeds.resize(random() % 4);
                session.Handle(feeds);
                // Laser frames come from a second thread while this one delivers pictures to the
                // same session. It is joined before the lists change again.
                std::thread datagrams([&] {
                    for (uint32_t i = 1; i < 20; ++i) {
                        QVEX_LaserFeedFrame frame{7, 0, i, 4, ToBytes(FourPoints)};
                        session.Handle(frame);
                    }
                });
                for (int i = 0; i < 20; ++i) {
                    // Each picture has a single colour, so a watcher can tell if it ever sees
                    // parts of two.
                    const std::vector<uint8_t> pixels(64 * 64 * 3, static_cast<uint8_t>(random()));
                    session.GetMediaServer().Handle(MSEX_StreamFrame{1, Tag("RGB8"), 64, 64, pixels});
                }
                datagrams.join();
            }
            session.End();
        }
    };
    const auto watch = [&](const String& key) {
        while (Platform::Milliseconds() < end) {
            Consumer consumer;
            Base::LiveBinding binding{{}, key, {}};
            const Ref<Base::MediaConduit> conduit = manager_->AttachMediaStreamConsumer(binding, consumer);
            manager_->GetMediaServers();
            manager_->GetMediaStreams();
            // The conduit is null while the server or its source is away, and the next round tries
            // again.
            for (int i = 0; i < 100 && conduit; ++i) {
                const Pixels pixels = GetPixels(conduit->GetImage()); // Also of a stream that has gone.
                // All pixels have to equal the first. An empty picture counts no matches among no
                // pixels, which agrees too.
                ASSERT_EQ(std::ranges::count(pixels, pixels.empty() ? 0 : pixels[0]),
                          static_cast<ptrdiff_t>(pixels.size()));
            }
            // The consumer ends with this round, so it is detached even if its stream has gone
            // already.
            manager_->DetachMediaStreamConsumer(binding.identity, consumer);
        }
    };
    std::vector<std::thread> threads;
    for (const String& name : {String(U"A"), String(U"B")}) {
        threads.emplace_back(serve, name);
        threads.emplace_back(watch, Core::Types::Format(U"CITP/{0}/1", name));
        threads.emplace_back(watch, Core::Types::Format(U"CITP/{0}/1", name));
    }
    for (std::thread& thread : threads)
        thread.join();
    // Both servers have ended their sessions by now, and nothing may be left of them.
    EXPECT_TRUE(manager_->GetMediaServers().empty());
}

class CITPServerTest : public CITPMediaTest {
protected:
    // Tells the program where to connect. The sender matters, as later datagrams are judged by
    // where they come from.
    void Announce(const Listener& listener, size_t sender = 0) {
        Send(Bytes(PINF_PeerLocation{listener.GetPort(), U"Media Server", U"Test", U"Running"}), Loopback,
             sender);
    }
    bool Shows(const Ref<Base::MediaConduit>& conduit, const Pixels& pixels) {
        return HappensSoon([&] { return GetPixels(conduit->GetImage()) == pixels; });
    }
};

TEST_F(CITPServerTest, PicturesCountOnlyFromTheirOwnServer) {
    const Listener listener;
    Announce(listener);
    Peer server(listener);
    // The program speaks first: its name and the versions it knows, before the server has sent
    // anything.
    EXPECT_TRUE(server.Receives(Bytes(PINF_PeerName{static_cast<CITP&>(provider_).GetPeerName()}) +
                                Bytes(MSEX_ClientInformation{{0x0100, 0x0101, 0x0102}})));
    server.Send(Bytes(PINF_PeerName{U"Test"}) + Bytes(Describe(), 3));
    EXPECT_TRUE(server.Receives(Bytes(MSEX_GetVideoSources())));
    server.Send(Bytes(MSEX_VideoSources{{{1, U"Out", 0, 0, 0, 1920, 1080}}}));
    EXPECT_TRUE(HappensSoon([&] { return !ListStreams().empty(); }));
    // A media server is not a console, so it must not show up as a user session.
    EXPECT_TRUE(manager_->GetUserSessions().empty());
    const Base::MediaServer::Entry entry = manager_->GetMediaServers().at(0);
    EXPECT_EQ(entry.name, U"Test (127.0.0.1), Player 1.2");
    EXPECT_EQ(entry.address, U"127.0.0.1");

    Consumer consumer;
    const Ref<Base::MediaConduit> conduit = Watch(U"CITP/Test/1", consumer);
    // Sent because somebody watches now. The format is the better one of the two offered, in the
    // version the server named, and 360 * 1080 / 1920 = 202.5 is rounded up to 203.
    EXPECT_TRUE(server.Receives(Bytes(MSEX_RequestStream{0x0102, 1, Tag("fJPG"), 360, 203, 25, 3})));
    const auto makePicture = [](const Core::Types::Uuid& id, uint8_t blue) {
        return Bytes(MSEX_StreamFrame2{id, {1, Tag("RGB8"), 1, 1, {0, 0, blue}}});
    };
    Send(makePicture(ServerId, 1));
    EXPECT_TRUE(Shows(conduit, {0xFF000001}));
    // Four that must not count: the right id from another sender, an empty id, a foreign id, and a
    // picture that lacks its last byte. Each has its own blue, so a wrong one could be recognised.
    Send(makePicture(ServerId, 2), Loopback, 1);
    Send(makePicture({}, 3));
    Send(makePicture(Core::Types::Uuid::Create(), 4));
    const std::string whole = makePicture(ServerId, 5);
    Send(whole.substr(0, whole.size() - 1));
    // What the server sends to all in an older form is its own, too.
    Send(Bytes(MSEX_StreamFrame{1, Tag("RGB8"), 1, 1, {6, 0, 0}, 0x0100}));
    // Waits for any change and not for the 6, so that a wrong picture would be caught when it is
    // the first to show.
    EXPECT_TRUE(HappensSoon([&] { return GetPixels(conduit->GetImage()) != Pixels{0xFF000001}; }));
    EXPECT_EQ(GetPixels(conduit->GetImage()), Pixels{0xFF000006});

    server.Close();
    EXPECT_TRUE(HappensSoon([&] { return consumer.isGone && manager_->GetMediaServers().empty(); }));
    // The watcher's conduit outlives the stream and keeps the last picture.
    EXPECT_EQ(GetPixels(conduit->GetImage()), Pixels{0xFF000006});
    EXPECT_TRUE(provider_.IsReceiving()); // It still announces itself.
    provider_.Cleanup();
    EXPECT_FALSE(provider_.IsReceiving());
}

} // namespace
} // namespace Communication::Providers
