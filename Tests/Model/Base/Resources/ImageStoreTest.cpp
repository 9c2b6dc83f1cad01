/*
 * Checks the store that lets many handles share one image by its id. One kind of handle stands for
 * the encoded data and the other for the decoded pixels, and an entry lasts until the last handle
 * of either kind is gone. The tests follow entries through creating, finding, moving and dropping
 * handles, and through records where an image is written whole once and then only named. Further
 * tests cover damaged records, old block trees and several threads at once.
 */
#include "Model/Base/Resources/ImageStore.h"

#include "MakeBlock.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Resources/ImageStoredImage.h"
#include "Model/Base/Resources/ImageStoredImageData.h"

#include <gtest/gtest.h>

#include <thread>

namespace Model::Base {
namespace {

using Core::Imaging::Alpha;
using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::IO::MemoryStreamReader;
using Core::IO::MemoryStreamWriter;
using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::Uuid;
using Core::Types::Collections::ValBuffer;

class ImageStoreTest : public testing::Test {
protected:
    // Each call makes a new id, so two images from here never share an entry.
    static Ref<Image> MakeImage(uint32_t color) {
        const Ref<Image> image =
            Image::Create(Uuid::Create(), 2, 2, Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
        std::ranges::fill(image->GetPixels(), color);
        return image;
    }
    // Bytes that can't be decoded are accepted at first. The failure shows when somebody asks for
    // the pixels.
    static Ref<ImageData> MakeUndecodable() {
        return ImageData::Create(ValBuffer<uint8_t>{1, 2, 3}, Alpha::Opaque);
    }

    // Appends to the common buffer, so several records follow each other, and returns the size of
    // the new one alone.
    template <typename Handle>
    uint32_t Write(const Handle& handle) {
        const uint32_t start = bytes.GetCount();
        MemoryStreamWriter writer(bytes);
        handle->Serialize(writing, writer);
        return bytes.GetCount() - start;
    }

    const Ref<ImageStore> store = MakeRef<ImageStore>();
    // One context serves all the writes of a test, since it remembers which images the stream
    // already contains.
    ProjectSerializationContext writing{2024000024};
    ProjectDeserializationContext reading;
    ValBuffer<uint8_t> bytes;
};

TEST_F(ImageStoreTest, HoldsAnImageAsLongAsItIsUsed) {
    const Ref<Image> image = MakeImage(0xFF112233);
    auto first = ImageStoredImageData::Create(image->GetImageData(), store.Get());
    auto second = ImageStoredImageData::Create(image->GetImageData(), store.Get());
    // Both handles were made from the same id and so share the data of a single entry.
    EXPECT_EQ(first->GetData(), second->GetData());
    EXPECT_EQ(store->GetCount(), 1);

    // The pixels live as long as somebody uses them.
    auto decoded = ImageStoredImage::Find(image->GetId(), store.Get());
    ASSERT_TRUE(decoded);
    EXPECT_EQ(decoded->GetImage()->GetPixels()[3], 0xFF112233);
    // As long as a decoded handle lives, everyone who asks for the pixels gets the same object,
    // even a handle made anew from the image.
    EXPECT_EQ(first->GetImage(), decoded->GetImage());
    EXPECT_EQ(ImageStoredImage::Create(image, store.Get())->GetImage(), decoded->GetImage());
    decoded = nullptr;
    // With the last decoded handle the pixels are released, while the entry itself stays for the
    // two data handles.
    EXPECT_FALSE(store->GetDecoded(image->GetId()).image);

    first = nullptr;
    EXPECT_EQ(store->GetCount(), 1);
    second = nullptr;
    EXPECT_EQ(store->GetCount(), 0);
    EXPECT_FALSE(ImageStoredImage::Find(image->GetId(), store.Get()));

    // The same from the side of the decoded image.
    decoded = ImageStoredImage::Create(image, store.Get());
    // An entry that began with pixels can hand out the data too, and the new handle then keeps it
    // alive alone.
    first = ImageStoredImageData::Find(image->GetId(), store.Get());
    decoded = nullptr;
    EXPECT_EQ(store->GetCount(), 1);
    first = nullptr;
    EXPECT_EQ(store->GetCount(), 0);
}

TEST_F(ImageStoreTest, TriesOnceToDecodeWhatIsNoPicture) {
    const auto handle = ImageStoredImageData::Create(MakeUndecodable(), store.Get());
    EXPECT_FALSE(handle->GetImage());
    // Asking the handle doesn't mark the entry as failed. Find does, so that later searches can
    // skip the attempt.
    EXPECT_FALSE(store->GetDecoded(handle->GetId()).failed);
    EXPECT_FALSE(ImageStoredImage::Find(handle->GetId(), store.Get()));
    EXPECT_TRUE(store->GetDecoded(handle->GetId()).failed);
    EXPECT_EQ(store->GetCount(), 1);
}

TEST_F(ImageStoreTest, MovesHandlesBetweenStores) {
    const Ref<Image> image = MakeImage(0xFF112233);
    const auto other = MakeRef<ImageStore>();
    const auto data = ImageStoredImageData::Create(image->GetImageData(), store.Get());
    const auto decoded = ImageStoredImage::Create(image, store.Get());
    // A handle that is already in the right store comes back unchanged.
    EXPECT_EQ(ImageStoredImageData::MoveToStore(data, store.Get()), data);
    EXPECT_EQ(ImageStoredImage::MoveToStore(decoded, store.Get()), decoded);
    {
        const auto movedData = ImageStoredImageData::MoveToStore(data, other.Get());
        const auto movedImage = ImageStoredImage::MoveToStore(decoded, other.Get());
        // Both moved handles have the same id and meet in one entry again.
        EXPECT_EQ(other->GetCount(), 1);
        EXPECT_EQ(movedImage->GetImage(), decoded->GetImage());
        // Without a store the handle still works and holds the same data.
        EXPECT_EQ(ImageStoredImageData::MoveToStore(data, nullptr)->GetData(), data->GetData());
    }
    // The moved handles are gone with the block and their entry with them. The originals still
    // belong to the first store.
    EXPECT_EQ(other->GetCount(), 0);
}

TEST_F(ImageStoreTest, WritesEachImageOnce) {
    const Ref<Image> image = MakeImage(0xFF112233);
    const Ref<ImageData> data = image->GetImageData();
    const auto free = ImageStoredImageData::Create(data, nullptr);
    const auto handle = ImageStoredImageData::Create(data, store.Get());
    const auto decoded = ImageStoredImage::Create(image, store.Get());
    // An image written whole takes 26 bytes besides its data.
    const uint32_t inlineSize = 1 + 4 + 16 + 1 + 4 + data->GetBytes().GetCount();
    EXPECT_EQ(Write(free), inlineSize);
    EXPECT_EQ(Write(free), inlineSize) << "without a store, each handle is on its own";
    // Already the first write of this handle only names the image, in one byte and the 16 of the
    // id, because the context has seen the same image above.
    EXPECT_EQ(Write(handle), 17);
    EXPECT_EQ(Write(decoded), 17);

    const auto target = MakeRef<ImageStore>();
    MemoryStreamReader reader(bytes);
    {
        // Reads in the order of writing: two whole images, then two names. The kinds of handle
        // alternate on purpose, as either kind can read either form of record.
        const auto first = ImageStoredImageData::Deserialize(reading, reader, target.Get());
        const auto second = ImageStoredImage::Deserialize(reading, reader, target.Get());
        const auto third = ImageStoredImageData::Deserialize(reading, reader, target.Get());
        const auto fourth = ImageStoredImage::Deserialize(reading, reader, target.Get());
        ASSERT_TRUE(first && second && third && fourth);
        EXPECT_EQ(first->GetData(), third->GetData());
        EXPECT_EQ(second->GetImage(), fourth->GetImage());
        EXPECT_EQ(reader.GetRemaining(), 0);
        // The stream had the image twice, yet the equal id makes one entry of it.
        EXPECT_EQ(target->GetCount(), 1);
    }
    EXPECT_EQ(target->GetCount(), 0);
}

TEST_F(ImageStoreTest, AsksOthersForImagesThatTheStreamOnlyNames) {
    const Ref<Image> image = MakeImage(0xFF112233);
    const auto handle = ImageStoredImageData::Create(image->GetImageData(), store.Get());
    Ref<ImageData> sunk;
    // Accepts the first image and refuses afterwards, to show both answers of a sink.
    writing.imageSink = [&sunk](const Ref<ImageData>& data) {
        const bool first = !sunk;
        sunk = data;
        return first;
    };
    // With a sink the data goes there, and even the first record only names the image.
    EXPECT_EQ(Write(handle), 17);
    EXPECT_EQ(sunk, handle->GetData());
    EXPECT_FALSE(writing.IsFailed());
    // The refusal of the sink fails the whole context, with a message that names the image.
    Write(handle);
    EXPECT_EQ(writing.GetMessage(), Core::Types::String(U"Failed to store data externally for image '") +
                                        image->GetId().ToString() + U"'.");

    const auto read = [&] {
        // Starts at the beginning each time, so it is always the first record that is read.
        MemoryStreamReader reader(bytes);
        return ImageStoredImageData::Deserialize(reading, reader, nullptr);
    };
    // A name that nobody can resolve gives no handle, but it isn't an error of the stream.
    EXPECT_FALSE(read());
    EXPECT_FALSE(reading.IsFailed());
    reading.imageSource = [&image](const Uuid& id) { return id == image->GetId() ? image : nullptr; };
    ASSERT_TRUE(read());
    EXPECT_EQ(read()->GetId(), image->GetId());
}

TEST_F(ImageStoreTest, RefusesDamagedRecords) {
    const Ref<Image> image = MakeImage(0xFF112233);
    Write(ImageStoredImage::Create(image, store.Get()));
    for (uint32_t size = 0; size < bytes.GetCount(); ++size) {
        // A new context for each length, so that a failure isn't carried over to the next one.
        ProjectDeserializationContext context;
        MemoryStreamReader reader(bytes.GetData(), size);
        EXPECT_FALSE(ImageStoredImage::Deserialize(context, reader, store.Get()));
        MemoryStreamReader again(bytes.GetData(), size);
        EXPECT_FALSE(ImageStoredImageData::Deserialize(context, again, store.Get()));
    }
    // None of the failed attempts may leave an entry behind.
    EXPECT_EQ(store->GetCount(), 0);
}

TEST_F(ImageStoreTest, ReadsOldProjects) {
    const Uuid id = Uuid::Create();
    // In memory on a little-endian machine these are the bytes FF 00 00 FF, which is opaque red
    // with red first. The store keeps blue first, so the same pixel is 0xFFFF0000 further down.
    const uint32_t pixels[] = {0xFF0000FF};
    const auto addImage = [&](BlockTreeWriter& image) {
        image.Add("I", id.bytes.data(), 16);
        image.Add<uint32_t>("W", 1);
        image.Add<uint32_t>("H", 1);
        image.Add("RGBA", pixels, sizeof(pixels));
    };
    BlockTreeWriter tree("ImageStore");
    // An image without any content is skipped and doesn't spoil the one after it.
    tree.Add("Image");
    addImage(tree.Add("Image"));
    EXPECT_TRUE(store->DeserializeBlockTree(reading, *MakeBlock(tree)));
    // A tree of another name is turned down without marking the context as failed.
    EXPECT_FALSE(store->DeserializeBlockTree(reading, *MakeBlock(BlockTreeWriter("Images"))));
    EXPECT_FALSE(reading.IsFailed());
    // The image is held although no handle exists yet, since the records that refer to it are read
    // later.
    EXPECT_EQ(store->GetCount(), 1);

    // Old records either give the id alone, which needs an entry in the store, or carry the image
    // with them.
    BlockTreeWriter reference("T");
    reference.Add("I", id.bytes.data(), 16);
    BlockTreeWriter whole("T");
    addImage(whole);
    {
        const auto found =
            ImageStoredImageData::DeserializeBlockTree(reading, *MakeBlock(reference), store.Get());
        const auto shared =
            ImageStoredImageData::DeserializeBlockTree(reading, *MakeBlock(whole), store.Get());
        const auto decoded =
            ImageStoredImage::DeserializeBlockTree(reading, *MakeBlock(reference), store.Get());
        ASSERT_TRUE(found && shared && decoded);
        // The block with the pixels has a known id and so joins the entry that is there.
        EXPECT_EQ(found->GetData(), shared->GetData());
        EXPECT_EQ(decoded->GetImage()->GetPixels()[0], 0xFFFF0000) << "red comes first";
    }
    // Once handles have used the entry, it goes with the last of them, and the bare id below finds
    // nothing any more.
    EXPECT_EQ(store->GetCount(), 0);
    EXPECT_FALSE(ImageStoredImageData::DeserializeBlockTree(reading, *MakeBlock(reference), store.Get()));
    // A block that brings its own pixels doesn't need a store.
    EXPECT_TRUE(ImageStoredImage::DeserializeBlockTree(reading, *MakeBlock(whole), nullptr));
}

TEST_F(ImageStoreTest, ServesManyThreads) {
    // Each picture is decoded and dropped again and again, while others hold its data for a while.
    std::vector<Ref<ImageData>> pictures;
    // The picture's index is its blue value, so a thread can tell whether it got the right pixels.
    for (uint32_t i = 0; i < 3; ++i)
        pictures.push_back(MakeImage(0xFF000000 | i)->GetImageData());
    // Has the index 3, the one that never decodes.
    pictures.push_back(MakeUndecodable());
    const auto work = [&](uint32_t seed) {
        for (uint32_t i = 0; i < 300; ++i) {
            // The seed shifts the start, so the threads work on different pictures and still meet
            // again and again. Seed 2 in pass 3 takes 5 % 4 = 1.
            const uint32_t index = (seed + i) % pictures.size();
            const auto data = ImageStoredImageData::Create(pictures[index], store.Get());
            const auto decoded = ImageStoredImage::Find(data->GetId(), store.Get());
            ASSERT_EQ(static_cast<bool>(decoded), index < 3);
            ASSERT_TRUE(!decoded || decoded->GetImage()->GetPixels()[0] == (0xFF000000 | index));
        }
    };
    std::vector<std::jthread> threads;
    for (uint32_t seed = 0; seed < 4; ++seed)
        threads.emplace_back(work, seed);
    // Destroying the threads joins them. The count may be checked only after that, when all their
    // handles are gone.
    threads.clear();
    EXPECT_EQ(store->GetCount(), 0);
}

} // namespace
} // namespace Model::Base
