/*
 * Tests how copies of a material stay alike, how materials and the items around them survive being
 * stored, and how a surface places its picture. Walls hold clones that share their identity with a
 * material in the project's list, and an edit of one has to reach the others. Stored items go
 * through Write and Read, for older versions after working out what such a version can hold. Whole
 * items are compared by the bytes written from them, so a stored property that gets lost shows up
 * without a check of its own.
 */
#include "Model/Base/Resources/Material.h"

#include "ExpectNear.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Resources/VideoCapture.h"
#include "Model/Base/TestWall.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

// Builds the materials, generators and walls for the tests. What it puts into the project must
// leave no undo step, since the first test expects CanUndo to be false after one edit and one
// Undo.
class MaterialTest : public RecordTest {
protected:
    Material::Texture MakeTexture() {
        const auto image = Core::Imaging::Image::Create(Uuid::Create(), 2, 2, Core::Imaging::Alpha::Opaque,
                                                        Core::Imaging::PixelFormat::Bgra8);
        // Gives each texture of a test another first pixel, so that no two of them can pass for
        // the same image.
        image->GetPixels()[0] = ++textures_;
        return ImageStoredImageData::Create(image->GetImageData(), project->imageStore.Get());
    }
    // The project's list owns the generator. The first one of a test is at index 0, which the test
    // of removal relies on.
    TextureGenerator* AddGenerator() {
        return project->textureGenerators.AppendWithoutUndo(
            std::make_unique<TextureGenerator>(project.get(), TextureGenerator::Kind::Matrix));
    }
    /// With no value that a new one has.
    std::unique_ptr<Material> MakeMaterial() {
        // A new property of Material needs a line here with a value other than its default;
        // otherwise a record that loses it would still compare equal.
        auto material = std::make_unique<Material>(project.get());
        material->libraryOrigin = {Uuid::Create(), 3, 1, 1};
        material->name.Store(U"Velvet");
        material->width.Store(2);
        material->height.Store(3);
        material->baseColor.Store(Color(0xFF102030));
        material->image.Store(MakeTexture());
        material->alphaMode.Store(Material::AlphaMode::Mask);
        material->alphaCutoff.Store(0.25f);
        material->metallic.Store(0.125f);
        material->metallicTexture.Store(MakeTexture());
        material->roughness.Store(0.25f);
        material->roughnessTexture.Store(MakeTexture());
        material->normalTexture.Store(MakeTexture());
        material->normalScale.Store(2);
        material->normalYFlip.Store(true);
        material->occlusionTexture.Store(MakeTexture());
        material->occlusionStrength.Store(0.5f);
        material->luminance.Store(100);
        // Differs from baseColor, so that it shows when an old version takes the color of the
        // light from there.
        material->luminanceColor.Store({MaterialColor::Kind::MeasuredLab, {1, -2, 3}});
        material->luminanceTexture.Store(MakeTexture());
        material->textureGenerator.Set(AddGenerator(), false);
        material->videoStream.Store({Uuid(), U"Server/1", nullptr});
        material->fluorescence.Store(0.5f);
        material->fluorescenceTexture.Store(MakeTexture());
        material->transparency.Store(0.375f);
        material->backprojection.Store(0.25f);
        material->tint.Store(0.75f);
        material->frost.Store(0.625f);
        material->doubleSided.Store(false);
        material->forwardise.Store(false);
        return material;
    }
    TestWall& AddWall(const Material& material) {
        auto wall = std::make_unique<TestWall>(project.get());
        // Clone without its second argument keeps the identity, which is what the wall's material
        // and the given one have in common.
        wall->surface.material.Set(material.Clone(project.get()), false);
        return static_cast<TestWall&>(*project->objects.AppendWithoutUndo(std::move(wall)));
    }

private:
    uint32_t textures_ = 0;
};

// Copies

TEST_F(MaterialTest, AnEditOfOneCopyReachesAllAndOneUndoTakesItBack) {
    const Material& listed = *project->materials.AppendWithoutUndo(MakeMaterial());
    const TestWall& first = AddWall(listed);
    const TestWall& second = AddWall(listed);
    const Material* const copies[] = {&listed, first.surface.material.Get(), second.surface.material.Get()};
    const Uuid identity = listed.GetIdentity();
    const LibraryOrigin origin = listed.libraryOrigin;
    // Checks the three copies together, so that none can lag behind after the edit, the Undo or
    // the Redo.
    const auto expect = [&](const Core::Types::String& name, const Uuid& expectedIdentity,
                            const LibraryOrigin& expectedOrigin) {
        for (const Material* const copy : copies) {
            EXPECT_EQ(copy->name.Get(), name);
            EXPECT_EQ(copy->GetIdentity(), expectedIdentity);
            EXPECT_EQ(copy->libraryOrigin, expectedOrigin);
        }
    };
    // Edits the copy of a wall rather than the listed one: sharing has to work from a wall to the
    // list and to the other wall.
    first.surface.material->name.Set(U"Molton", true);
    const Uuid newIdentity = listed.GetIdentity();
    EXPECT_NE(newIdentity, identity);
    // The edit clears the library origin. What is left is a default one with
    // schemeRevisionRecognizedAtSave at 1.
    LibraryOrigin none;
    none.schemeRevisionRecognizedAtSave = 1;
    expect(U"Molton", newIdentity, none);
    EXPECT_EQ(first.visits, 1);

    project->GetUndo().Undo();
    expect(U"Velvet", identity, origin);
    // Name, identity and origin of all three copies came back with one Undo, so the edit was a
    // single step.
    EXPECT_FALSE(project->GetUndo().CanUndo());
    // Redo has to bring back the identity that the edit made, not make yet another one.
    project->GetUndo().Redo();
    expect(U"Molton", newIdentity, none);
    // Still 1: the edit visited the wall once, and neither Undo nor Redo added a visit.
    EXPECT_EQ(first.visits, 1);
}

TEST_F(MaterialTest, EveryPropertyIsShared) {
    Material& source = *project->materials.AppendWithoutUndo(std::make_unique<Material>(project.get()));
    const Material& copy = *AddWall(source).surface.material.Get();
    const std::unique_ptr<Material> values = MakeMaterial();
    // Takes a pointer to a member, so that one line per property is enough. Each call edits the
    // listed material with undo, and the wall's copy has to follow. A stored property left out
    // below would keep its default in source and make the comparison of bytes fail.
    const auto set = [&](auto property) { (source.*property).Set((values.get()->*property).Get(), true); };
    set(&Material::name);
    set(&Material::width);
    set(&Material::height);
    set(&Material::baseColor);
    set(&Material::image);
    set(&Material::alphaMode);
    set(&Material::alphaCutoff);
    set(&Material::metallic);
    set(&Material::metallicTexture);
    set(&Material::roughness);
    set(&Material::roughnessTexture);
    set(&Material::normalTexture);
    set(&Material::normalScale);
    set(&Material::normalYFlip);
    set(&Material::occlusionTexture);
    set(&Material::occlusionStrength);
    set(&Material::luminance);
    set(&Material::luminanceColor);
    set(&Material::luminanceTexture);
    set(&Material::textureGenerator);
    set(&Material::videoStream);
    set(&Material::fluorescence);
    set(&Material::fluorescenceTexture);
    set(&Material::transparency);
    set(&Material::backprojection);
    set(&Material::tint);
    set(&Material::frost);
    set(&Material::doubleSided);
    set(&Material::forwardise);
    EXPECT_EQ(copy.GetIdentity(), source.GetIdentity());
    // Identity and origin are not among the properties set above, so they are evened out before
    // the bytes are compared.
    values->SetIdentity(source.GetIdentity());
    values->libraryOrigin = {};
    EXPECT_EQ(Write(source), Write(*values));
    EXPECT_EQ(Write(copy), Write(*values));
}

TEST_F(MaterialTest, AnotherGridOfTheGeneratorMakesAnotherMaterial) {
    Material& source = *project->materials.AppendWithoutUndo(MakeMaterial());
    const Material& copy = *AddWall(source).surface.material.Get();
    const Uuid identity = source.GetIdentity();
    TextureGenerator& generator = *source.textureGenerator.Get();
    // The generator is an item of its own that both copies refer to. Its number of cells does not
    // count towards the identity of the material, but its columns do, so only the second edit
    // changes it.
    generator.cellCount.Set(5, true);
    EXPECT_EQ(source.GetIdentity(), identity);
    generator.columns.Set(5, true);
    EXPECT_NE(source.GetIdentity(), identity);
    EXPECT_EQ(source.GetIdentity(), copy.GetIdentity());
    // Takes back the columns, the last step. The identity belongs to that same step and returns in
    // both copies.
    project->GetUndo().Undo();
    EXPECT_EQ(source.GetIdentity(), identity);
    EXPECT_EQ(copy.GetIdentity(), identity);
}

TEST_F(MaterialTest, ARemovedGeneratorComesBackWithUndo) {
    Material& source = *project->materials.AppendWithoutUndo(MakeMaterial());
    const Material& copy = *AddWall(source).surface.material.Get();
    const Uuid identity = source.GetIdentity();
    const TextureGenerator* const generator = source.textureGenerator.Get();
    // MakeMaterial added the only generator, hence index 0. The removal has to empty the
    // references in both copies and leave a step that can be undone.
    project->textureGenerators.RemoveAt(0);
    EXPECT_FALSE(source.textureGenerator.Get() || copy.textureGenerator.Get());
    EXPECT_EQ(source.GetIdentity(), copy.GetIdentity());
    const Uuid without = source.GetIdentity();
    // Two rounds, since the second Undo starts from what Redo left behind, not from the first
    // removal. The pointers show that the same generator object returns, and each Redo has to give
    // the identity that the removal gave, not a new one.
    for (int i = 0; i < 2; ++i) {
        project->GetUndo().Undo();
        EXPECT_EQ(source.textureGenerator.Get(), generator);
        EXPECT_EQ(copy.textureGenerator.Get(), generator);
        EXPECT_EQ(source.GetIdentity(), identity);
        EXPECT_EQ(copy.GetIdentity(), identity);
        project->GetUndo().Redo();
        EXPECT_EQ(source.GetIdentity(), without);
        EXPECT_EQ(copy.GetIdentity(), without);
    }
}

TEST_F(MaterialTest, ClonesFindTheirGenerator) {
    const std::unique_ptr<Material> material = MakeMaterial();
    EXPECT_EQ(Write(*material->Clone(project.get())), Write(*material));
    // With true, the clone is a new material: it has another identity, an empty library origin and
    // no generator.
    const std::unique_ptr<Material> fresh = material->Clone(project.get(), true);
    EXPECT_NE(fresh->GetIdentity(), material->GetIdentity());
    EXPECT_EQ(fresh->libraryOrigin, LibraryOrigin());
    EXPECT_FALSE(fresh->textureGenerator.Get());

    const std::unique_ptr<Project> other = Project::Create();
    // The other project has no such generator yet, so the clone refers to none instead of pointing
    // into the first project.
    EXPECT_FALSE(material->Clone(other.get())->textureGenerator.Get());
    // The clone of the generator has to be in the other project before the material is cloned,
    // which then finds it there.
    const TextureGenerator* const same = other->textureGenerators.AppendWithoutUndo(
        material->textureGenerator.Get()->Clone(other.get(), false));
    const std::unique_ptr<Material> clone = material->Clone(other.get());
    EXPECT_EQ(clone->textureGenerator.Get(), same);
    // Seven is the number of textures that MakeMaterial makes. The material was cloned into this
    // project twice, and the second time added no images.
    EXPECT_EQ(other->imageStore->GetCount(), 7);
    EXPECT_EQ(Write(*clone), Write(*material));
    EXPECT_FALSE(material->Clone(nullptr)->textureGenerator.Get());
}

// Records

/// Both sides of each change of a record.
constexpr uint32_t Versions[] = {220000020,  220000021,  230000013,  230000014,  240000002,  240000003,
                                 240000009,  240000010,  2019000003, 2019000004, 2019000010, 2019000011,
                                 2020000019, 2020000020, 2021000009, 2021000010, 2021000011, 2021000016,
                                 2021000017, 2021000018, 2024000018, 2024000019, 2024000020, 2024000024};

TEST_F(MaterialTest, RecordsHaveTheirSizes) {
    using Kind = TextureGenerator::Kind;
    // Another size means another layout of the record. That takes a new version and a check for it
    // when reading, or records stored before no longer read back.
    EXPECT_EQ(Write(Material(project.get())).size(), 176);
    EXPECT_EQ(Write(TextureGenerator(project.get(), Kind::Matrix)).size(), 52);
    EXPECT_EQ(Write(TextureGenerator(project.get(), Kind::StarCloth)).size(), 64);
    // 548 bytes in all, of which the last 512 are the levels, one byte for each channel.
    EXPECT_EQ(Write(DmxUniverse(project.get())).size(), 18 + 4 + 4 + 4 + 2 + 4 + 512);
    EXPECT_EQ(Write(VideoCapture(project.get())).size(), 12);
}

/// What is left of a colour in this version.
MaterialColor GetStoredColor(MaterialColor color, uint32_t version) {
    // The way through ToRgb8 leaves 8 bits per channel and drops both the kind and the name.
    if (version < 2019000004)
        return color.ToRgb8();
    // These versions keep the components but not the name: a color named Night has lost it in
    // 2019000010 and still has it in 2019000011.
    if (version < 2019000011) {
        color.name = nullptr;
        if (color.kind == MaterialColor::Kind::Rgb)
            color.kind = MaterialColor::Kind::Lab;
    }
    return color;
}

/// Makes the material what a program of this version stores of it.
void Reduce(Material& material, uint32_t version) {
    const Material defaults(nullptr);
    // Puts the properties passed to it back to their defaults; the fold runs one Store for each
    // pointer.
    const auto reset = [&](auto... properties) {
        ((material.*properties).Store((defaults.*properties).Get()), ...);
    };
    material.baseColor.Store(GetStoredColor(material.baseColor.Get(), version));
    material.luminanceColor.Store(GetStoredColor(material.luminanceColor.Get(), version));
    if (version < 220000021)
        material.libraryOrigin = {};
    if (version < 230000014)
        material.textureGenerator.Set(nullptr, false);
    if (version < 2021000010) {
        reset(&Material::metallicTexture, &Material::normalTexture, &Material::occlusionTexture);
        // The light had no color or texture of its own and took both from the base. baseColor is
        // already reduced here, which is why the colors come first in this function.
        material.luminanceColor.Store(material.baseColor.Get());
        material.luminanceTexture.Store(material.image.Get());
    }
    if (version < 2021000011)
        reset(&Material::alphaMode, &Material::alphaCutoff, &Material::normalScale,
              &Material::occlusionStrength, &Material::fluorescence, &Material::fluorescenceTexture,
              &Material::backprojection, &Material::doubleSided, &Material::forwardise);
    // Has to come after the reset of metallicTexture. For 2021000009 that one is empty by now, so
    // roughnessTexture becomes empty too; for 2021000016 it is still set, and the roughness takes
    // it over.
    if (version < 2021000017)
        material.roughnessTexture.Store(material.metallicTexture.Get());
    if (version < 2021000018)
        reset(&Material::normalYFlip);
}

TEST_F(MaterialTest, RecordsOfAllVersionsReadBackEqual) {
    const std::unique_ptr<Material> material = MakeMaterial();
    // The colors of MakeMaterial have no name; this one shows from which version on a name is
    // kept.
    MaterialColor named = Color(0xFF102030);
    named.name = U"Night";
    material->baseColor.Store(named);

    // In the project, so that the patch of the star cloth finds it when the cloth is read.
    DmxUniverse* const universe =
        project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    universe->name.Store(U"Front");
    universe->patchBase.Store(7);
    universe->blockAutoConnection.Store(true);
    universe->showLevelsInDmx.Store(true);
    universe->externalUniverseKey = U"ArtNet/6";
    DmxUniverse::Levels levels{};
    // The last of the 512 levels, so that a record which loses the end of the array doesn't pass.
    // The bitset has all its bits set to cover the whole array.
    levels[511] = 9;
    universe->SetLevels(levels, std::bitset<512>().set());

    using PatchMode = TextureGenerator::PatchMode;
    TextureGenerator cloth(project.get(), TextureGenerator::Kind::StarCloth);
    cloth.width.Store(5);
    cloth.height.Store(7);
    cloth.ledDiameter.Store(8);
    cloth.ledCount.Store(9);
    cloth.cellCount.Store(3);
    cloth.patch.channel.Store(11);
    cloth.patch.universe.Set(universe, false);
    TextureGenerator matrix(project.get(), TextureGenerator::Kind::Matrix);
    matrix.columns.Store(5);
    matrix.rows.Store(7);
    // A mode that the older versions can't give back, so that each range of versions has its own
    // result below.
    matrix.patchMode.Store(PatchMode::Dimmer);

    VideoCapture capture(project.get());
    capture.source.Store(U"Camera");

    // The table has the numbers on either side of each limit: 230000013 comes back without the
    // generator, 230000014 with it.
    for (const uint32_t version : Versions) {
        SCOPED_TRACE(version);
        // Writes and reads with the same version. T comes from the item, because the bytes alone
        // don't tell Read what to make.
        const auto readBack = [&]<typename T>(const T& item) {
            return Read<T>(Write(item, version), version);
        };
        const std::unique_ptr<Material> expected = material->Clone(project.get());
        // Reduces a clone, because the material itself is written again for the next version.
        Reduce(*expected, version);
        const auto readMaterial = readBack(*material);
        ASSERT_TRUE(readMaterial);
        EXPECT_EQ(Write(*readMaterial), Write(*expected));

        // Set anew in each round, because the round before may have left Contiguous: below
        // 240000003 the original is changed to match what was read.
        universe->patchStyle.Store(DmxUniverse::PatchStyle::Indexed);
        const auto readUniverse = readBack(*universe);
        ASSERT_TRUE(readUniverse);
        if (version < 240000003) // Universes with a number were contiguous.
            universe->patchStyle.Store(DmxUniverse::PatchStyle::Contiguous);
        EXPECT_EQ(Write(*readUniverse), Write(*universe));
        EXPECT_EQ(readUniverse->GetOutput(), levels);

        const auto readMatrix = readBack(matrix);
        ASSERT_TRUE(readMatrix);
        // 240000009 gives Rgb, 240000010 to 2020000019 give Irgbw, and 2020000020 is the first to
        // keep Dimmer.
        EXPECT_EQ(readMatrix->patchMode.Get(), version < 240000010    ? PatchMode::Rgb
                                               : version < 2020000020 ? PatchMode::Irgbw
                                                                      : PatchMode::Dimmer);
        // Evens out the mode, which is checked by now, so that the bytes compare the rest.
        readMatrix->patchMode.Store(PatchMode::Dimmer);
        EXPECT_EQ(Write(*readMatrix), Write(matrix));

        const auto readCloth = readBack(cloth);
        ASSERT_TRUE(readCloth);
        // Has to be the very universe of the project, not a copy. This and the channel hold in all
        // versions, even those that can't store the rest of a star cloth.
        EXPECT_EQ(readCloth->patch.universe.Get(), universe);
        EXPECT_EQ(readCloth->patch.channel.Get(), 11);
        if (version >= 2024000020) { // Before, there were only matrices.
            EXPECT_EQ(Write(*readCloth), Write(cloth));
        }

        const auto readCapture = readBack(capture);
        ASSERT_TRUE(readCapture);
        EXPECT_EQ(Write(*readCapture), Write(capture));
        EXPECT_TRUE(readCapture->storedText.Get().IsNull());
        // The record leaves out the identity, so the capture that was read has another one.
        // Otherwise the bytes above could not be equal.
        EXPECT_NE(readCapture->GetIdentity(), capture.GetIdentity());
    }
}

TEST_F(MaterialTest, CutRecordsFail) {
    ExpectOnlyWholeRecords(*MakeMaterial());
    ExpectOnlyWholeRecords(TextureGenerator(project.get(), TextureGenerator::Kind::Matrix));
    ExpectOnlyWholeRecords(TextureGenerator(project.get(), TextureGenerator::Kind::StarCloth));
    ExpectOnlyWholeRecords(DmxUniverse(project.get()));
    ExpectOnlyWholeRecords(VideoCapture(project.get()));

    // The record begins with the kind, and 2 is neither Matrix nor StarCloth. Such a record has to
    // fail although it has its full length.
    Bytes unknownKind = Write(TextureGenerator(project.get(), TextureGenerator::Kind::Matrix));
    unknownKind[0] = 2;
    EXPECT_FALSE(Read<TextureGenerator>(unknownKind));
}

TEST_F(MaterialTest, MaterialsThatShineTookTheirTextureFromTheBaseColor) {
    Material material(project.get());
    // The material shines and has an image, but no texture for its light. Reading 2024000018 fills
    // that gap with the image; in 2024000019 an empty luminanceTexture stays empty.
    material.luminance.Store(2);
    material.image.Store(MakeTexture());
    const auto readBack = [&](uint32_t version) { return Read<Material>(Write(material, version), version); };
    EXPECT_EQ(readBack(2024000018)->luminanceTexture.Get()->GetId(), material.image.Get()->GetId());
    EXPECT_FALSE(readBack(2024000019)->luminanceTexture.Get());

    // One that has a texture only for its light is stored so that they find it.
    material.luminanceTexture.Store(material.image.Get());
    // Only after the line above, which still needs the image for the light.
    material.image.Store(nullptr);
    EXPECT_EQ(readBack(2024000018)->luminanceTexture.Get()->GetId(),
              material.luminanceTexture.Get()->GetId());
    // The older record can't tell the two uses apart, so the image comes back set as well.
    EXPECT_TRUE(readBack(2024000018)->image.Get());
    EXPECT_FALSE(readBack(2024000019)->image.Get());
}

TEST_F(MaterialTest, ProjectsFindWhatTheirItemsReferTo) {
    Material& material = *project->materials.AppendWithoutUndo(MakeMaterial());
    // Makes a chain from the material to the generator to the universe, which has to be joined
    // again inside the project that is read.
    material.textureGenerator.Get()->patch.universe.Set(
        project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get())), false);
    project->videoCaptures.AppendWithoutUndo(std::make_unique<VideoCapture>(project.get()));
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext written(Newest);
    ProjectStream::Serialize(*project, written, writer);
    Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
    ProjectDeserializationContext context;
    ProjectError error;
    const std::unique_ptr<Project> copy = ProjectStream::Deserialize(context, reader, error);
    ASSERT_TRUE(copy);
    ASSERT_EQ(copy->materials.GetCount(), 1);
    EXPECT_EQ(Write(*copy->materials.At(0)), Write(material));
    // Compares with the lists of the copy, since equal bytes alone would not show that a reference
    // leads to the right object. It has to hold before the next line can follow the pointer.
    ASSERT_EQ(copy->materials.At(0)->textureGenerator.Get(), copy->textureGenerators.At(0));
    EXPECT_EQ(copy->textureGenerators.At(0)->patch.universe.Get(), copy->universes.At(0));
    EXPECT_EQ(copy->videoCaptures.GetCount(), 1);
}

// Objects

TEST_F(MaterialTest, ObjectsStoreTheirMaterialAndItsMapping) {
    TestWall wall(project.get());
    const auto readBack = [&](TestWall& target) {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        ProjectSerializationContext written(Newest);
        wall.surface.Serialize(written, writer);
        Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
        ProjectDeserializationContext context;
        // The bytes hold a surface alone, so the reader is told by hand which version they were
        // written with.
        context.version = Newest;
        target.surface.Deserialize(context, reader);
        // Nothing may remain: if a surface left bytes unread, whatever follows it in a stream
        // would start at the wrong place.
        EXPECT_FALSE(context.IsFailed() || reader.IsFailed() || reader.GetRemaining());
    };
    // That there is no material has to be stored and read back, too.
    TestWall bare(project.get());
    readBack(bare);
    EXPECT_FALSE(bare.surface.material.Get());

    wall.surface.material.Set(MakeMaterial(), false);
    wall.surface.mappingStyle.Store(MaterialProperty::MappingStyle::Transformed);
    wall.surface.mappingTransformation.Store(Matrix4f::CreateTranslation(1, 2, 3));
    // In the same project, so that the material finds its generator again and the bytes can be
    // equal.
    TestWall copy(project.get());
    readBack(copy);
    ASSERT_TRUE(copy.surface.material.Get());
    EXPECT_EQ(Write(*copy.surface.material.Get()), Write(*wall.surface.material.Get()));
    EXPECT_EQ(copy.surface.mappingStyle.Get(), MaterialProperty::MappingStyle::Transformed);
    EXPECT_EQ(copy.surface.mappingTransformation.Get(), Matrix4f::CreateTranslation(1, 2, 3));
}

TEST_F(MaterialTest, PicturesLieOnTheirObjectWhereTheyWerePut) {
    using Core::Types::Composite::Vector3f;
    // Compares where two opposite corners of the picture, (0, 0) and (1, 1), come to lie.
    const auto expect = [](const std::optional<Matrix4f>& picture, const Vector3f& minimum,
                           const Vector3f& maximum) {
        ASSERT_TRUE(picture);
        ExpectNear(picture->TransformPoint({0, 0, 0}), minimum, 1e-5f);
        ExpectNear(picture->TransformPoint({1, 1, 0}), maximum, 1e-5f);
    };
    // Turned as well as shifted, so that a mapping that ignores the place of the object can't come
    // out right by chance.
    const Matrix4f place = Matrix4f::CreateFromEulerAngles({1, 2, 3}) * Matrix4f::CreateTranslation(4, 5, 6);
    const Matrix4f target = Matrix4f::CreateTranslation(10, 20, 30);
    TestWall wall(project.get());
    MaterialProperty& surface = wall.surface;
    surface.SetMappingTransformation(place, target, false, false); // There is no material yet.
    EXPECT_EQ(surface.mappingTransformation.Get(), Matrix4f());
    EXPECT_FALSE(surface.GetPicturePlace(place, nullptr));

    surface.material.Set(MakeMaterial(), false); // 2 x 3 m
    surface.SetMappingTransformation(place, target, false, false);
    EXPECT_EQ(surface.mappingStyle.Get(), MaterialProperty::MappingStyle::Transformed);
    // With false as the third argument, the picture has the size of the material: from (10, 20) it
    // reaches 2 along x and 3 along y, to (12, 23).
    expect(surface.GetPicturePlace(place, nullptr), {10, 20, 30}, {12, 23, 30});
    // A style other than Transformed, to show that the next call leaves it alone.
    surface.mappingStyle.Store(static_cast<MaterialProperty::MappingStyle>(2));
    surface.SetMappingTransformation(place, target, true, false);
    EXPECT_EQ(surface.mappingStyle.Get(), static_cast<MaterialProperty::MappingStyle>(2));
    // With true, the picture fills the unit square of the target instead, so it ends at (11, 21)
    // although the material has 2 x 3 m.
    expect(surface.GetPicturePlace(place, nullptr), {10, 20, 30}, {11, 21, 30});
    // Moves the mapping that is there: z goes from 30 to 37, while x and y stay.
    surface.TransformMapping(place, Matrix4f::CreateTranslation(0, 0, 7), false);
    expect(surface.GetPicturePlace(place, nullptr), {10, 20, 37}, {11, 21, 37});
    MappingRegion region(project.get()); // The upper left quarter.
    region.width.Store(960);
    region.height.Store(540);
    // Half the width and half the height are left. The upper half is the one with the larger y, so
    // y runs from 20.5 to 21 and x from 10 to 10.5.
    expect(surface.GetPicturePlace(place, &region), {10, 20.5f, 37}, {10.5f, 21, 37});

    // What can't be fitted, or has no place, stays as it is.
    const Matrix4f before = surface.mappingTransformation.Get();
    // A matrix of zeros has no inverse, so no mapping can be worked out from it as the place of
    // the object.
    surface.SetMappingTransformation(Matrix4f{{}}, target, false, false);
    surface.TransformMapping(Matrix4f{{}}, target, false);
    surface.material->width.Store(0);
    surface.SetMappingTransformation(place, target, true, false);
    EXPECT_EQ(surface.mappingTransformation.Get(), before);
    // Works without a size, as the width is still 0 here: the mapping moves to the first corner of
    // the box.
    surface.ResetMappingTransformation({{-1, -2, -3}, {}, true}, false);
    EXPECT_EQ(surface.mappingTransformation.Get(), Matrix4f::CreateTranslation(-1, -2, -3));
}

TEST_F(MaterialTest, ReadsTheBlocksOfOldProjects) {
    const Uuid identity = Uuid::Create();
    BlockTreeWriter tree("Surface");
    BlockTreeWriter& block = tree.Add("Material");
    block.Add("Identifier", identity.bytes.data(), 16);
    block.AddText("Name", U"Gauze");
    // Red is in the lowest byte and alpha is not set: 0x00302010 is red 0x10, green 0x20 and blue
    // 0x30, and has to be read as 0xFF102030.
    block.Add<uint32_t>("BaseColor", 0x00302010);
    // Only a switch in these blocks. It is read as a luminance of 3000 in the base color.
    block.Add<uint32_t>("SelfIlluminated", 1);
    block.AddText("VideoStream", U"Server/1");
    tree.Add<uint32_t>("MappingStyle", 1);
    TestWall wall(project.get());
    ProjectDeserializationContext context;
    // Lower than each version in the table for the records.
    context.version = 219999999;
    ASSERT_TRUE(wall.surface.DeserializeBlockTree(context, *MakeBlock(tree)));
    const Material& material = *wall.surface.material.Get();
    EXPECT_EQ(material.GetIdentity(), identity);
    EXPECT_EQ(material.name.Get(), U"Gauze");
    EXPECT_EQ(material.baseColor.Get(), Color(0xFF102030));
    EXPECT_EQ(material.luminanceColor.Get(), Color(0xFF102030));
    EXPECT_EQ(material.luminance.Get(), 3000);
    // The block says nothing about roughness, so this is the value that reading gives on its own.
    EXPECT_FLOAT_EQ(material.roughness.Get(), 0.8f);
    EXPECT_EQ(material.videoStream.Get().pathKey, U"Server/1");
    EXPECT_EQ(wall.surface.mappingStyle.Get(), MaterialProperty::MappingStyle::Transformed);
    // The list of the project gets it, too, but only once.
    TestWall(project.get()).surface.DeserializeBlockTree(context, *MakeBlock(tree));
    // The block of the second wall has the identity of the first, so it adds no second entry.
    ASSERT_EQ(project->materials.GetCount(), 1);
    EXPECT_EQ(Write(*project->materials.At(0)), Write(material));

    BlockTreeWriter stranger("Surface");
    stranger.Add("Material").Add<uint16_t>("Width", 1);
    // A material with a Width of two bytes and no identifier can't be read. Both the result and
    // the context have to tell, as the context was still good after the blocks above.
    EXPECT_FALSE(wall.surface.DeserializeBlockTree(context, *MakeBlock(stranger)));
    EXPECT_TRUE(context.IsFailed());
}

} // namespace
} // namespace Model::Base
