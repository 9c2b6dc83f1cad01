/*
 * Runs a renderer on small programs that are kept here as text, so that tests can tell from single
 * numbers which data reached a draw. The constructor only writes files into a temporary folder.
 * SetUp packs them, starts the resources on that pack and then creates the device, the box and the
 * programs. A test opens a pass on a target, calls ShowPixels, draws with DrawPixel or its own
 * state, and gets the numbers back with Read. TearDown asks the device for faults, and the
 * destructor shuts the resources down.
 */
#pragma once

#include "AsBytes.h"
#include "GxFixture.h"
#include "Packer/Pack.h"
#include "TemporaryFolder.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

/// A renderer without a display, on a pack of the test's own programs.
class RendererFixture : public testing::Test {
protected:
    // Nothing is compiled here. The order of the writes doesn't matter, and programs may include
    // files that are written further down. A derived fixture can add programs in its own
    // constructor, which still runs before SetUp.
    RendererFixture() {
        // Places the box of the draw, and hands on the first number of its data.
        AddProgram("BoxVS_VSMain_vs_5_0", R"(
            #include "Gx/Source/Test.glsl"
            uniform vcb1 { mat4 model; };
            uniform vcb6 { float data; };
            void main() { gl_Position = Place(model); value = data; })");
        // Takes the matrix from vertex attributes, of which a mat4 fills four, 11 to 14, and the
        // number from a buffer of integers. The bits are only read as a float, not converted:
        // 0x3F800000 comes out as 1.
        AddProgram("BoxInstancedVS_VSMain_vs_5_0", R"(
            #include "Gx/Source/Test.glsl"
            layout(location = 11) in mat4 model;
            uniform usamplerBuffer vt22_instances;
            void main() {
                gl_Position = Place(model);
                value = uintBitsToFloat(texelFetch(vt22_instances, gl_InstanceID).r);
            })");
        // A matrix takes four texels, so texels 4 to 7 are the second one in the buffer. A draw
        // that binds only one matrix, or the wrong offset, ends up in the wrong place.
        AddProgram("JointVS_VSMain_vs_5_0", R"(
            #include "Gx/Source/Test.glsl"
            uniform samplerBuffer vt6_matrices;
            uniform vcb6 { float data; };
            void main() {
                gl_Position = Place(mat4(texelFetch(vt6_matrices, 4), texelFetch(vt6_matrices, 5),
                                         texelFetch(vt6_matrices, 6), texelFetch(vt6_matrices, 7)));
                value = data;
            })");
        // The number also chooses the layer by its remainder: 2 goes to layer 0 and 3 to layer 1.
        // It still arrives whole in the pixel, so a test sees which draw landed where.
        AddProgram("LayerVS_VSMain_vs_5_0", R"(
            #include "Gx/Source/Test.glsl"
            uniform vcb1 { mat4 model; };
            uniform vcb6 { float data; };
            void main() { gl_Position = Place(model); value = data; gl_Layer = int(data) % 2; })");
        // Adds up three sources, so a constant left over from another draw changes the result.
        // With 2 as data the pixel reads 2 only if `a` and `material.x` are 0.
        AddProgram("ValueFS_FSMain_ps_5_0", R"(
            layout(location = 0) in float value;
            layout(location = 0) out vec4 color;
            uniform fcb3 { float a; };
            uniform fcb1 { vec4 material; };
            void main() { color = vec4(value + a + material.x); })");
        // Each pixel samples the very middle of the texture, so the whole draw gets one colour.
        AddProgram("TextureFS_FSMain_ps_5_0", R"(
            layout(location = 0) out vec4 color;
            uniform sampler2D t6_s2_picture;
            void main() { color = texture(t6_s2_picture, vec2(0.5)); })");
        // Writes one field of the view per column. The middle of the first column is 0.5, cut to
        // 0, which gives camera.x, and column 10 gives the frame. There are 11 values, so columns
        // from 11 on have none and mustn't be drawn.
        AddProgram("ViewFS_FSMain_ps_5_0", R"(
            #include "Gx/Source/View.glsl"
            layout(location = 0) out float color;
            uniform fcb0 { View fragmentViews[1]; };
            void main() {
                View v = fragmentViews[0];
                float values[] = float[](v.camera.x, v.camera.y, v.camera.z, v.one, v.near, v.far, v.viewport.x,
                                         v.viewport.y, v.viewportToTarget.x, v.viewportToTarget.y, float(v.frame));
                color = values[int(gl_FragCoord.x)];
            })");
        // The order of the fields is the layout in which the renderer's bytes are read, so a
        // change on one side needs the same change on the other. ViewFS makes the single fields
        // visible.
        folder.Write("Gx/Source/View.glsl", R"(
            struct View {
                mat4 view, projection, inverseProjection, inverseViewProjection;
                vec3 camera; float one;
                float near, far;
                vec2 viewport, viewportToTarget;
                uint frame;
            };)");
        // Shared by the vertex programs above. It declares `value` at location 0, where ValueFS
        // reads it. Place applies the model matrix first, then the view, then the projection.
        folder.Write("Gx/Source/Test.glsl", R"(
            #include "Gx/Source/View.glsl"
            layout(location = 0) in vec3 position;
            layout(location = 0) out float value;
            uniform vcb0 { View views[1]; };
            vec4 Place(mat4 model) { return views[0].projection * (views[0].view * (model * vec4(position, 1))); })");
    }
    // This body runs before the members are destroyed, so the bytes in pack_ are still there
    // during the shutdown.
    ~RendererFixture() override { Core::Resource::Shutdown(); }

    void SetUp() override {
        // Packs the folder as it is now. What AddProgram writes after this isn't in the pack, so a
        // derived SetUp has to add its programs before it calls this one.
        pack_ = MakePack({folder / "."});
        ASSERT_TRUE(Core::Resource::Initialize(AsBytes(pack_)));
        auto adapter = Core::Windows::Direct3D11::Adapter::Create({.debug = true});
        ASSERT_TRUE(adapter);
        renderer = std::make_unique<UI::Gx::D3D11Renderer>(std::move(adapter));
        MakeBox();
        // Names are given without the ending that the files carry: "BoxVS" stands for
        // BoxVS_VSMain_vs_5_0. The second name is the variant for instanced draws.
        boxProgram = renderer->CreateProgram({.name = "BoxVS", .instancedName = "BoxInstancedVS"});
        valueProgram = renderer->CreateProgram({.kind = UI::Gx::ProgramKind::Fragment, .name = "ValueFS"});
        ASSERT_TRUE(boxProgram && valueProgram);
    }

    void TearDown() override {
        // TearDown also runs when an assertion has ended SetUp early, and then there may be no
        // renderer to ask.
        if (renderer) {
            EXPECT_EQ(Device().GetFaults(), std::vector<std::string>());
        }
    }

    // Both folders are made on each call, which does nothing if they exist. The sources that the
    // constructor writes afterwards need the second one.
    void AddProgram(const std::string& item, const std::string& text) {
        std::filesystem::create_directories(folder / "Gx/Shaders");
        std::filesystem::create_directories(folder / "Gx/Source");
        folder.Write("Gx/Shaders/" + item + ".cso", text);
    }

    /// Two triangles that fill one unit from (0, 0) up to (1, 1).
    void MakeBox() {
        // Six corners of three floats, 72 bytes in all, which gives the stride of 12 below. The
        // triangles share the diagonal from (1, 0) to (0, 1).
        const float positions[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 1, 0, 1, 0, 0, 1, 1, 0};
        box = renderer->CreateBuffer({.size = sizeof(positions)},
                                     {reinterpret_cast<const uint8_t*>(positions), sizeof(positions)});
        UI::Gx::VertexLayoutDescriptor descriptor;
        descriptor.streams[0].elements[0] = {.components = 3};
        descriptor.streams[0].elementCount = 1;
        descriptor.streams[0].stride = 12;
        // Comes after the last change to the fields, so that the hash describes the finished
        // layout.
        descriptor.ComputeHash();
        boxLayout = renderer->CreateVertexLayout(descriptor);
    }

    Platform::Gx::Device& Device() { return renderer->GetAdapter().GetDevice(); }

    // One float per pixel, so sums, negative numbers and values above 1 come back as they were
    // written.
    UI::Gx::Ref<UI::Gx::TextureHandle> MakeTarget(uint32_t width, uint32_t height) {
        return renderer->CreateTexture(
            {.flags = UI::Gx::TextureFlags::ShaderReadable | UI::Gx::TextureFlags::Target,
             .format = UI::Gx::TextureFormat::R32F,
             .width = width,
             .height = height},
            {});
    }

    static UI::Gx::RenderPassDescriptor MakePass(const UI::Gx::Ref<UI::Gx::TextureHandle>& target) {
        UI::Gx::RenderPassDescriptor pass;
        pass.colors[0].texture = target;
        return pass;
    }

    /// One unit is one pixel, counted from the upper left corner.
    static void ShowPixels(UI::Gx::RenderCommandEncoder& encoder, float width, float height) {
        // With this projection the unit box moved to (3, 2) covers exactly the pixel in column 3
        // of row 2.
        UI::Gx::RenderCommandEncoder::View view;
        view.projection = UI::Gx::CreatePixelProjection(width, height);
        encoder.SetViews({&view, 1});
    }

    /// Fills the pixel, adding `value` to what other draws bring.
    void DrawPixel(UI::Gx::RenderCommandEncoder& encoder, float x, float y, float value) {
        encoder.state.vertexLayout = boxLayout;
        encoder.state.vertexBuffers[0] = box;
        encoder.state.vertexProgram = boxProgram;
        encoder.state.fragmentProgram = valueProgram;
        encoder.state.modelMatrix = UI::Gx::Matrix4f::CreateTranslation(x, y, 0);
        // Only the first four bytes change, which the box program reads as `data`. The rest keeps
        // what was there.
        std::memcpy(encoder.perDrawData.data(), &value, sizeof(value));
        encoder.Draw(UI::Gx::Primitive::TriangleList, 6, 0);
    }

    // For formats of four bytes per pixel, such as that of MakeTarget. The pixel at (x, y) is at y
    // * width + x.
    std::vector<float> Read(const UI::Gx::Ref<UI::Gx::TextureHandle>& texture) {
        const UI::Gx::TextureDescriptor& descriptor = texture->GetDescriptor();
        std::vector<float> values(descriptor.width * descriptor.height);
        EXPECT_TRUE(renderer->ReadTexture(*texture,
                                          {reinterpret_cast<uint8_t*>(values.data()), values.size() * 4}, 0,
                                          0, descriptor.width, descriptor.height));
        return values;
    }

    const TemporaryFolder folder;
    // Declared before the handles, so that they are released first.
    std::unique_ptr<UI::Gx::D3D11Renderer> renderer;
    UI::Gx::Ref<UI::Gx::BufferHandle> box;
    UI::Gx::Ref<UI::Gx::VertexLayoutHandle> boxLayout;
    UI::Gx::Ref<UI::Gx::ProgramHandle> boxProgram;
    UI::Gx::Ref<UI::Gx::ProgramHandle> valueProgram;

private:
    // A member, since the resources run on these bytes from SetUp until the destructor.
    std::string pack_;
};
