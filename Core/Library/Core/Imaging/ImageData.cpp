/*
 * Holds encoded pictures with an identity made of their content, and moves them between files,
 * memory and project records. `Create` hashes the bytes together with the alpha flag, and
 * `LoadFromFile` ends there too. `Deserialize` instead trusts the stored identity, and reads the
 * fields in exactly the order in which `Serialize` writes them.
 */
#include "Core/Imaging/ImageData.h"

#include "Core/IO/File.h"
#include "Core/SuperFastHash.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>

namespace Core::Imaging {

using IO::StreamReader;
using Types::Ref;
using Types::Uuid;

namespace {

// Projects store identities that are made of these two.
constexpr Uuid ImageNamespace("07c94369-22b2-449f-aa4f-97ad56aed71b");
// Written at the head of each record. `Deserialize` refuses any other number before it reads on.
constexpr uint32_t Schema = 1;

} // namespace

Uuid CreateContentId(std::span<const uint8_t> bytes, Alpha alpha) {
    uint32_t hash = SuperFastHashSeed;
    while (!bytes.empty()) {
        // The hash function takes a signed 32-bit size, so larger input goes in pieces: 3221225472
        // bytes as 2147483647 and 1073741825.
        const auto size = static_cast<int32_t>(std::min<size_t>(bytes.size(), INT32_MAX));
        UpdateSuperFastHash(hash, bytes.data(), size);
        bytes = bytes.subspan(size);
    }
    // Hashed last, so the same bytes have another identity with the other flag, as they may decode
    // to other pixels.
    UpdateSuperFastHash(hash, &alpha, sizeof(alpha));
    return Uuid::CreateNameBased(ImageNamespace, hash);
}

Ref<ImageData> ImageData::Create(Bytes bytes, Alpha alpha) {
    // Must come before the bytes are moved away.
    const Uuid id = CreateContentId(bytes, alpha);
    return Types::MakeRef<ImageData>(id, std::move(bytes), alpha);
}

Ref<ImageData> ImageData::LoadFromFile(const Types::String& path, Alpha alpha) {
    IO::File file(path);
    if (!file.OpenRead())
        return nullptr;
    const uint64_t size = file.GetSize();
    Bytes bytes;
    // Compared in 64 bits before the size is narrowed, else a huge file could pass as a small one.
    if (size == 0 || size > Bytes::MaxCapacity || !bytes.TryReserve(static_cast<uint32_t>(size)))
        return nullptr;
    bytes.SetCount(static_cast<uint32_t>(size));
    return file.Read(bytes.GetData(), bytes.GetCount()) ? Create(std::move(bytes), alpha) : nullptr;
}

bool ImageData::Serialize(IO::StreamWriter& writer) const {
    writer.Write<uint32_t>(Schema);
    writer.WriteUuid(id_);
    writer.Write<uint8_t>(static_cast<uint8_t>(alpha_));
    writer.WriteBuffer(bytes_);
    return !writer.IsFailed();
}

Ref<ImageData> ImageData::Deserialize(IO::StreamingContext& context, StreamReader& reader) {
    const auto schema = reader.Read<uint32_t>();
    if (schema != Schema) {
        context.SetFailure(Types::Format(U"Unexpected image data schema {0}.", schema));
        return nullptr;
    }
    const Uuid id = reader.ReadUuid();
    const Alpha alpha = reader.Read<bool>() ? Alpha::Present : Alpha::Opaque;
    const auto size = reader.Read<uint32_t>();
    // Asked before `size` is used, as after a failed read it means nothing.
    if (reader.IsFailed())
        return nullptr;
    Bytes bytes;
    if (reader.ReadBuffer(bytes, size) != StreamReader::Result::Complete) {
        context.SetFailure(Types::Format(U"Image data {0} byte allocation.", size));
        return nullptr;
    }
    return Types::MakeRef<ImageData>(id, std::move(bytes), alpha);
}

} // namespace Core::Imaging
