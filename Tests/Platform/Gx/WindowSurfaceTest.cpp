/*
 * Tests how pictures get from textures into X windows, by reading the pixels back from a virtual
 * screen. The fixture opens a display, a device and a top window; tests put child windows into it,
 * fill a texture with a known colour and present it through a presenter or a WindowSurface. Some
 * tests use shared memory or an EGL surface explicitly, another pretends that a card can't reach
 * the window. Teardown also fails a test whose device has recorded faults.
 */
#include "Platform/Gx/WindowSurface.h"

#include "GxFixture.h"
#include "Platform/Gx/OpenGl.h"
#include "Platform/Gx/SharedMemoryPresenter.h"
#include "Platform/Gx/SurfacePresenter.h"
#include "PretendedCard.h"
#include "VirtualScreen.h"
#include "Waiting.h"

#include <X11/Xlib.h> // last: its macros have common names
#include <X11/Xutil.h>

using namespace Platform::Gx;

namespace {

constexpr int Side = 40;

class GxWindowSurface : public testing::Test {
protected:
    void SetUp() override {
        display = XOpenDisplay(screen.GetName().c_str());
        ASSERT_TRUE(display);
        device = Device::Create({.display = display, .debug = true});
        ASSERT_TRUE(device);
        top = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 2 * Side, Side, 0, 0, 0);
        XMapWindow(display, top);
    }

    void TearDown() override {
        // The faults have to be read while the device exists, and the device has to go before the
        // connection that it was created with.
        EXPECT_EQ(device->GetFaults(), std::vector<std::string>());
        device = nullptr;
        XCloseDisplay(display);
        pretendedCard = PretendedCard::Absent;
    }

    /// None on a card that the display doesn't know.
    bool HasSurfaces() const { return device->GetInfo().software || device->GetInfo().visual != 0; }

    ::Window Open(int x, int width, int height) {
        // The position is relative to the top window, so windows at 0 and Side lie next to each
        // other in it.
        const ::Window window = XCreateSimpleWindow(display, top, x, 0, static_cast<unsigned>(width),
                                                    static_cast<unsigned>(height), 0, 0, 0);
        XMapWindow(display, window);
        XSync(display, False);
        return window;
    }

    /// One colour, and a white strip of two rows along the top.
    void Fill(Texture& texture, std::array<float, 4> color) {
        Pass pass;
        pass.colors[0] = {.texture = &texture, .clear = true, .clearColor = color};
        device->BeginPass(pass);
        const TextureDescriptor& descriptor = texture.GetDescriptor();
        // Four bytes for each pixel of two rows: 320 for a width of 40. All are 255, which is
        // white whatever the order of the channels.
        const std::vector<uint8_t> white(descriptor.width * 2 * 4, 255);
        auto strip = device->CreateTexture(
            {.format = Format::Bgra8Srgb, .width = descriptor.width, .height = 2}, white);
        device->GetTransfers().CopyRegion(*strip, {0, 0, descriptor.width, 2}, texture, 0, 0);
    }

    unsigned long GetPixel(int x, int y) {
        // An image of the top window includes what its children show, so the coordinates are those
        // of the top window. The mask keeps red, green and blue and drops what may stand above
        // them.
        XImage* image = XGetImage(display, top, x, y, 1, 1, AllPlanes, ZPixmap);
        const unsigned long pixel = XGetPixel(image, 0, 0) & 0xFFFFFF;
        XDestroyImage(image);
        return pixel;
    }

    /// A graphics card may take a moment to show a picture.
    void ExpectPixel(int x, int y, unsigned long color) {
        // The message reads the pixel again, so it can name a later colour than the one that was
        // compared last.
        EXPECT_TRUE(HappensSoon([&] { return GetPixel(x, y) == color; }))
            << x << ',' << y << " is " << std::hex << GetPixel(x, y) << ", not " << color;
    }

    const VirtualScreen screen;
    ::Display* display = nullptr;
    std::unique_ptr<Device> device;
    ::Window top = 0;
};

} // namespace

TEST_F(GxWindowSurface, ShowsTwoWindowsTheRightWayUp) {
    if (!HasSurfaces())
        GTEST_SKIP() << "The graphics card can't reach windows.";
    const ::Window windows[] = {Open(0, Side, Side), Open(Side, Side, Side)};
    const auto createShared = [&](::Window window) -> std::unique_ptr<WindowPresenter> {
        return SharedMemoryPresenter::Create(*device, window);
    };
    const auto createSurface = [&](::Window window) -> std::unique_ptr<WindowPresenter> {
        return SurfacePresenter::Create(*device, window);
    };
    const auto texture = [&] {
        return device->CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                      .format = Format::Bgra8Srgb,
                                      .width = Side,
                                      .height = Side});
    };
    const std::shared_ptr<Texture> textures[] = {texture(), texture()};
    // Both ways have to give the same pixels from the same two textures.
    for (const auto& create : {std::function(createShared), std::function(createSurface)}) {
        // Together with the clearing of the other window at the end of the round, this removes the
        // pictures of the first presenters. Otherwise the second ones could pass without showing
        // anything.
        XClearWindow(display, windows[0]);
        // Both exist before either presents, so a presenter that drew to whichever window came
        // last would be noticed.
        const std::unique_ptr<WindowPresenter> presenters[] = {create(windows[0]), create(windows[1])};
        ASSERT_TRUE(presenters[0] && presenters[1]);
        // Clear colours are linear and the texture is sRGB: 0.5 becomes 1.055 * 0.5^(1/2.4) -
        // 0.055 = 0.735, and times 255 that is 188, or 0xBC.
        Fill(*textures[0], {0.5, 0, 0, 1});
        Fill(*textures[1], {0, 0, 0.5, 1});
        EXPECT_TRUE(presenters[0]->Present(*textures[0]));
        EXPECT_TRUE(presenters[1]->Present(*textures[1]));
        // These are the outer columns of each window. Row 1 is the last of the white strip and row
        // 2 the first below it, so a picture that is upside down or shifted by one pixel fails.
        for (const int x : {0, Side - 1, Side, 2 * Side - 1}) {
            ExpectPixel(x, 1, 0xFFFFFF);
            ExpectPixel(x, 2, x < Side ? 0xBC0000 : 0x0000BC);
            ExpectPixel(x, Side - 1, x < Side ? 0xBC0000 : 0x0000BC);
        }
        XClearWindow(display, windows[1]);
    }
}

/// Drivers differ in whether a context that began without a window has a draw buffer when one comes.
TEST_F(GxWindowSurface, ShowsPicturesWithoutADrawBuffer) {
    if (!HasSurfaces())
        GTEST_SKIP() << "The graphics card can't reach windows.";
    const ::Window window = Open(0, Side, Side);
    WindowSurface surface(*device, SurfacePresenter::Create(*device, window));
    surface.Resize(Side, Side);
    ASSERT_TRUE(surface.Present());
    // Zero is the framebuffer of the window. With no draw buffer, whatever is drawn there is
    // dropped, so the green arrives only if presenting doesn't rely on this state.
    glNamedFramebufferDrawBuffer(0, GL_NONE);
    Fill(*surface.GetColor(), {0, 1, 0, 1});
    EXPECT_TRUE(surface.Present());
    ExpectPixel(1, 5, 0x00FF00);
}

TEST_F(GxWindowSurface, ShowsWhatIsDrawnByACardThatCannotReachIt) {
    unsetenv("LIBGL_ALWAYS_SOFTWARE"); // It keeps the program from looking for cards.
    for (const PretendedCard card : {PretendedCard::Hidden, PretendedCard::Refusing}) {
        // The old device goes before the pretence changes, so that it never sees answers of two
        // kinds.
        device = nullptr;
        pretendedCard = card;
        device = Device::Create({.display = display, .debug = true});
        ASSERT_TRUE(device);
        EXPECT_EQ(device->GetInfo().renderer, "Pretended card");
        EXPECT_FALSE(device->GetInfo().software);
        const ::Window window = Open(0, Side, Side);
        {
            // The surface ends with the block, before the pixel is read and the window destroyed.
            // The picture must therefore stay in the window without it.
            WindowSurface surface(*device, window, false);
            ASSERT_TRUE(surface.CanPresent());
            surface.Resize(Side, Side);
            Fill(*surface.GetColor(), {0, 1, 0, 1});
            EXPECT_TRUE(surface.Present());
        }
        ExpectPixel(1, 5, 0x00FF00);
        XDestroyWindow(display, window);
    }
}

TEST_F(GxWindowSurface, ShowsNothingBeforeItWasDrawn) {
    const ::Window window = Open(0, Side, Side);
    // No picture here has this colour. XClearWindow paints it, so if it is still there afterwards,
    // PresentAgain has drawn nothing.
    XSetWindowBackground(display, window, 0x123456);
    WindowSurface surface(*device, window, false);
    for (int i = 0; i < 2; ++i) {
        // In the second round the size is the same as before, yet Resize must make the surface
        // forget the green picture of the first.
        surface.Resize(Side, Side);
        XClearWindow(display, window);
        surface.PresentAgain();
        XSync(display, False);
        EXPECT_EQ(GetPixel(1, 5), 0x123456U);

        Fill(*surface.GetColor(), {0, 1, 0, 1});
        EXPECT_TRUE(surface.Present());
        XClearWindow(display, window);
        surface.PresentAgain();
        ExpectPixel(1, 5, 0x00FF00);
    }
}

TEST_F(GxWindowSurface, FollowsTheWindowsSize) {
    // The children grow up to 300 pixels each way, and what lies outside the top window couldn't
    // be read.
    XResizeWindow(display, top, 300, 300);
    const ::Window window = Open(0, 8, 8);
    WindowSurface surface(*device, window, true);
    // A fixed start gives the same sizes in each run, so a failure can be repeated.
    uint32_t random = 1;
    for (int i = 0; i < 200; ++i) {
        random = random * 1664525 + 1013904223;
        // Every tenth width is 0, others are 1 to 300. The first round has random = 1015568748:
        // shifted by 8 it leaves 165 and by 20 it leaves 68, so the window is 166 by 69.
        const uint32_t width = i % 10 == 9 ? 0 : 1 + (random >> 8) % 300;
        const uint32_t height = 1 + (random >> 20) % 300;
        // X refuses windows without width, so the window keeps its last size while only the
        // surface becomes empty.
        if (width != 0)
            XResizeWindow(display, window, width, height);
        ASSERT_TRUE(surface.Resize(width, height));
        if (width == 0) {
            EXPECT_FALSE(surface.GetColor() || surface.GetDepth());
            // Having nothing to show counts as success, here and after Close.
            EXPECT_TRUE(surface.Present());
            continue;
        }
        EXPECT_EQ(surface.GetDepth()->GetDescriptor().width, width);
        EXPECT_EQ(surface.GetDepth()->GetDescriptor().height, height);
        Fill(*surface.GetColor(), {0, 1, 0, 1});
        ASSERT_TRUE(surface.Present());
        // The white strip covers a picture of one or two rows completely, so there is no green to
        // find.
        if (height > 2)
            ExpectPixel(static_cast<int>(width) - 1, static_cast<int>(height) - 1, 0x00FF00);
    }
    surface.Close();
    EXPECT_TRUE(surface.Present());
}

TEST_F(GxWindowSurface, APictureMayWaitWhileTheNextOneIsDrawn) {
    const ::Window window = Open(0, Side, Side);
    WindowSurface surface(*device, SharedMemoryPresenter::Create(*device, window));
    surface.Resize(Side, Side);
    // Reads just once, without ExpectPixel's patience: some checks want the old colour to be still
    // there, and waiting could hide a picture that comes too early.
    const auto getColor = [&] {
        XSync(display, False);
        return GetPixel(1, 5);
    };
    Fill(*surface.GetColor(), {1, 0, 0, 1});
    EXPECT_TRUE(surface.Present());
    EXPECT_EQ(getColor(), 0xFF0000U);

    Fill(*surface.GetColor(), {0, 1, 0, 1});
    // Green is only set aside, so the window stays red. Blue is then drawn before green is shown,
    // which works only if the two don't share a texture.
    EXPECT_TRUE(surface.PresentLater());
    EXPECT_EQ(getColor(), 0xFF0000U);
    Fill(*surface.GetColor(), {0, 0, 1, 1});
    EXPECT_TRUE(surface.ShowWaiting());
    EXPECT_EQ(getColor(), 0x00FF00U) << "not the one that is being drawn";

    EXPECT_TRUE(surface.PresentLater());
    Fill(*surface.GetColor(), {1, 1, 1, 1});
    // Blue still waits when white is handed over, so this call shows blue and lets white wait.
    EXPECT_TRUE(surface.PresentLater());
    EXPECT_EQ(getColor(), 0x0000FFU) << "none is left out";
    XClearWindow(display, window);
    surface.PresentAgain();
    EXPECT_EQ(getColor(), 0xFFFFFFU) << "a covered window gets the last one";
}
