/*
 * Checks the manifest of shader programs and the programs that it lists. A line of the manifest
 * can stand for several variants, one for each combination of its options, and each fragment
 * variant needs a vertex variant as partner. Two tests work on the parsed text alone. The others
 * create programs with a renderer, to set every pair together on the device and to draw with one
 * pair.
 */
#include "Shaders/Manifest.h"
#include "UI/Gx/ProductFixture.h"

#include <fstream>

using namespace UI::Gx;

namespace {

/// The list of programs, from the build folder or the source folder.
std::string ReadPrograms() {
    // A stream that couldn't open its file counts as false, so the next folder is tried.
    for (const char* folder : {"../../", ""}) {
        std::ifstream file(std::string(folder) + "Resources/Gx/Programs.txt");
        if (file)
            return {std::istreambuf_iterator<char>(file), {}};
    }
    // This marks the test as failed but doesn't end it; the caller goes on with an empty text.
    ADD_FAILURE() << "run the tests from the build folder";
    return {};
}

class GxPrograms : public ProductFixture {
protected:
    // The descriptor only points to the name and the defines, so the local vector must live until
    // CreateProgram returns. A program without defines passes null instead of an empty list.
    Ref<ProgramHandle> Create(const Manifest::Program& program) {
        const std::vector<const char*> defines = program.GetDefines();
        return renderer->CreateProgram({.kind = program.kind,
                                        .name = program.name.c_str(),
                                        .instancedName = nullptr,
                                        .defines = defines.empty() ? nullptr : &defines});
    }
};

} // namespace

TEST(GxManifest, KnowsEveryVariantThatIsAskedFor) {
    std::string text = ReadPrograms();
    // Takes the mark off lines that begin with it, so that their variants are counted as well;
    // FitTogether parses the text with the marks in place. Each replacement shortens the text by
    // three characters, so searching from the start again comes to an end.
    for (size_t mark = text.find("\n#: "); mark != std::string::npos; mark = text.find("\n#: "))
        text.replace(mark, 4, "\n");
    const Manifest manifest(text);
    std::map<std::string, int> counts;
    std::set<std::string> items;
    for (const Manifest::Program& program : manifest.GetPrograms()) {
        ++counts[program.name];
        // The insertion fails for an item that is there already, so no variant may be listed
        // twice.
        EXPECT_TRUE(items.insert(program.GetItem()).second) << program.GetTitle();
        EXPECT_TRUE(program.kind == ProgramKind::Vertex || manifest.FindVertexProgram(program))
            << program.GetTitle();
    }
    // The names with more than one variant. Groups of options multiply, two groups of two giving
    // four, so a new option in the manifest needs a new number here.
    const std::map<std::string, int> several = {{"ScreenFaceVS", 2},
                                                {"ViewportSelectionVS", 2},
                                                {"ViewportColorLineVS", 2},
                                                {"ViewportColorVS", 2},
                                                {"ShadowMapVS", 4},
                                                {"ShadowMapInstancedVS", 4},
                                                {"DeferredGBufferVS", 8},
                                                {"DeferredGBufferInstancedVS", 8},
                                                {"TransparentShadingVS", 8},
                                                {"DeferredGBufferFS", 20},
                                                {"ApertureGBufferFS", 2},
                                                {"ApertureTubeEmissiveVS", 2},
                                                {"ApertureTubeEmissiveFS", 2},
                                                {"ApertureEmissiveArrayFS", 4},
                                                {"JetFS", 2},
                                                {"JetBeamLightFS", 4},
                                                {"JetOmniLightFS", 4},
                                                {"ShadowMomentsFS", 4},
                                                {"PostExposureFS", 2},
                                                {"GlareBlurFS", 2},
                                                {"DeferredBeamLightShadingFS", 16},
                                                {"DeferredOmniLightShadingFS", 4},
                                                {"DeferredLaserShadingFS", 2},
                                                {"DeferredReflectionsFS", 2},
                                                {"HeatmapBeamShadingFS", 4},
                                                {"HeatmapOmniShadingFS", 4},
                                                {"VolumetricBeamLightingFS", 384},
                                                {"VolumetricOmniLightingFS", 8},
                                                {"VolumetricLaserLightingFS", 8},
                                                {"VolumetricFillLightingFS", 8},
                                                {"VolumetricBlurFS", 2},
                                                {"TransparentDepthFS", 4},
                                                {"TransparentObscuringFS", 4},
                                                {"TransparentShadingBasePassFS", 4},
                                                {"TransparentBeamShadingFS", 16},
                                                {"TransparentOmniShadingFS", 16}};
    // A name that isn't in the table must have exactly one variant.
    for (const auto& [name, count] : counts)
        EXPECT_EQ(count, several.contains(name) ? several.at(name) : 1) << name;
    // The loop above goes over the names in the manifest, so it can't notice an entry of the table
    // that the manifest lacks.
    for (const auto& [name, count] : several)
        EXPECT_TRUE(counts.contains(name)) << name;
}

TEST(GxManifest, FindsTheVertexProgramOfAVariant) {
    // The last group changes fastest. The vertex line gives programs 0 to 3 with A C, A D, B C and
    // B D; the fragment line follows with X D at 4 and X C at 5.
    const Manifest manifest("vertex V v.glsl (A | B) (C | D)\n"
                            "fragment F f.glsl V (X | Y) (D | C)\n");
    const auto find = [&](size_t index) {
        return manifest.FindVertexProgram(manifest.GetPrograms()[index])->GetTitle();
    };
    // The partner has the same choice from the group that both lines share, although they list C
    // and D in a different order. The fragment line says nothing of A or B, so the first of them
    // is taken.
    EXPECT_EQ(find(4), "V A D");
    EXPECT_EQ(find(5), "V A C");
}

TEST_F(GxPrograms, FitTogether) {
    const Manifest manifest(ReadPrograms());
    Platform::Gx::DrawContext& draws = renderer->GetAdapter().GetDevice().GetDraws();
    int pairs = 0;
    for (const Manifest::Program& program : manifest.GetPrograms()) {
        // Vertex programs are tried as partners of fragment programs; one that no fragment program
        // asks for isn't created here.
        if (program.kind == ProgramKind::Vertex)
            continue;
        const Manifest::Program* partner = manifest.FindVertexProgram(program);
        // Must end the test on failure, since the partner is dereferenced next.
        ASSERT_TRUE(partner) << program.GetTitle();
        const auto vertex = Create(*partner);
        const auto fragment = Create(program);
        ASSERT_TRUE(vertex && fragment) << program.GetTitle();
        std::string message;
        EXPECT_TRUE(draws.SetPrograms(vertex->vertex.get(), fragment->fragment.get(), &message))
            << partner->GetTitle() << " and " << program.GetTitle() << ": " << message;
        ++pairs;
    }
    // With an empty manifest the loop would check nothing and the test would pass.
    EXPECT_GT(pairs, 0);
}

TEST_F(GxPrograms, CopyTheUsedAreaOfASource) {
    const auto vertex = renderer->CreateProgram({.name = "ScreenspaceVS"});
    const auto fragment =
        renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "BilinearInterpolationFS"});
    ASSERT_TRUE(vertex && fragment);
    // Each texel holds its own index, so a copy that is shifted or scaled shows in the values.
    std::vector<float> texels(8 * 8);
    for (size_t i = 0; i < texels.size(); ++i)
        texels[i] = static_cast<float>(i);
    const TextureDescriptor descriptor{.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                       .format = TextureFormat::R32F,
                                       .width = 8,
                                       .height = 8};
    const auto source = renderer->CreateTexture(
        descriptor, {reinterpret_cast<const uint8_t*>(texels.data()), texels.size() * 4});
    const auto target = renderer->CreateTexture(descriptor, {});
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    {
        RenderPassDescriptor pass;
        pass.colors[0].texture = target;
        RenderCommandEncoder encoder(buffer, pass);
        // The source must not be squeezed into the viewport: pixel (3, 5) gets texel 5 * 8 + 3 =
        // 43. Outside the 4 * 6 pixels the target must hold 0.
        encoder.SetViewport(0, 0, 4, 6);
        encoder.state.vertexProgram = vertex;
        encoder.state.fragmentProgram = fragment;
        encoder.state.textures[0] = source;
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
    buffer.Commit();
    std::vector<float> copy(texels.size());
    ASSERT_TRUE(renderer->ReadTexture(*target, {reinterpret_cast<uint8_t*>(copy.data()), copy.size() * 4}, 0,
                                      0, 8, 8));
    for (size_t i = 0; i < texels.size(); ++i)
        EXPECT_EQ(copy[i], i % 8 < 4 && i / 8 < 6 ? texels[i] : 0) << i;
}
