#include "Model/Base/Resources/ImageStore.h"

#include "Core/Concurrency/WorkerPool.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Model::Base {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::Ref;
using Core::Types::Uuid;

ImageStore::Entry* ImageStore::Find(const Uuid& id) const {
    const auto found = entries_.find(id);
    return found == entries_.end() ? nullptr : found->second.get();
}

ImageStore::Entry* ImageStore::Add(const Ref<ImageData>& data) {
    if (!data || data->GetId().IsNil())
        return nullptr;
    std::unique_ptr<Entry>& entry = entries_[data->GetId()];
    if (!entry) {
        entry = std::make_unique<Entry>();
        entry->data = data;
    }
    return entry.get();
}

Ref<ImageData> ImageStore::AddImageData(const Ref<ImageData>& data) {
    const std::lock_guard lock(lock_);
    Entry* const entry = Add(data);
    if (!entry)
        return nullptr;
    ++entry->dataUses;
    return entry->data;
}

Ref<ImageData> ImageStore::FindImageData(const Uuid& id) {
    const std::lock_guard lock(lock_);
    Entry* const entry = Find(id);
    if (!entry)
        return nullptr;
    ++entry->dataUses;
    return entry->data;
}

void ImageStore::ReleaseImageData(const Uuid& id) {
    std::unique_ptr<Entry> removed;
    const std::lock_guard lock(lock_);
    Entry* const entry = Find(id);
    if (!entry || entry->dataUses == 0 || --entry->dataUses > 0)
        return;
    entry->abandoned = true;
    removed = RemoveUnused(*entry);
}

Ref<Image> ImageStore::AddImage(const Ref<Image>& image) {
    if (image->GetId().IsNil())
        return nullptr;
    // Encoding takes long, so it is done before the lock is taken.
    Ref<ImageData> data = GetImageData(image->GetId());
    if (!data)
        data = image->GetImageData();
    const std::lock_guard lock(lock_);
    Entry* const entry = Add(data);
    if (!entry)
        return nullptr;
    if (!entry->image)
        entry->image = image;
    return Use(*entry);
}

Ref<Image> ImageStore::Use(Entry& entry) {
    if (entry.image)
        ++entry.imageUses;
    return entry.image;
}

Ref<Image> ImageStore::FindImage(const Uuid& id) {
    std::unique_lock lock(lock_);
    Entry* const entry = Find(id);
    return entry ? Decode(*entry, lock, true) : nullptr;
}

Ref<Image> ImageStore::GetImage(const Uuid& id) {
    std::unique_lock lock(lock_);
    Entry* const entry = Find(id);
    return entry ? Decode(*entry, lock, false) : nullptr;
}

Ref<Image> ImageStore::Decode(Entry& entry, std::unique_lock<std::mutex>& lock, bool isUse) {
    if (entry.image || entry.failed)
        return isUse ? Use(entry) : entry.image;

    // Whoever else wants this picture waits for the first one to decode it; the store stays open.
    ++entry.decoders;
    lock.unlock();
    {
        const std::lock_guard decoding(entry.decoding);
        const Decoded known = GetDecoded(entry.data->GetId());
        const Ref<Image> image = known.image || known.failed
                                     ? known.image
                                     : Image::FromImageData(entry.data, Core::Imaging::KeepData::Yes);
        lock.lock();
        if (!entry.image)
            entry.image = image;
        entry.failed = !entry.image;
    }
    --entry.decoders;
    const Ref<Image> result = isUse ? Use(entry) : entry.image;
    if (entry.imageUses == 0)
        entry.image = nullptr;
    const std::unique_ptr<Entry> removed = RemoveUnused(entry);
    lock.unlock();
    return result;
}

bool ImageStore::DecodeAhead(const Uuid& id, const Ref<ImageData>& data) {
    {
        const std::lock_guard lock(lock_);
        Entry* const entry = data ? Add(data) : Find(id);
        if (!entry || entry->failed)
            return false;
        ++entry->imageUses;
        if (entry->image || std::exchange(entry->isAhead, true))
            return true;
    }
    Core::Concurrency::PostJob(nullptr, [store = Ref<ImageStore>(this), id] { store->GetImage(id); });
    return true;
}

bool ImageStore::FinishDecoding() {
    std::vector<Uuid> ids;
    {
        const std::lock_guard lock(lock_);
        for (const auto& [id, entry] : entries_) {
            if (std::exchange(entry->isAhead, false) && entry->imageUses > 0)
                ids.push_back(id);
        }
    }
    return std::ranges::all_of(ids, [this](const Uuid& id) { return !!GetImage(id); });
}

void ImageStore::ReleaseImage(const Uuid& id) {
    std::unique_ptr<Entry> removed;
    Ref<Image> image;
    const std::lock_guard lock(lock_);
    Entry* const entry = Find(id);
    if (!entry || entry->imageUses == 0 || --entry->imageUses > 0)
        return;
    std::swap(image, entry->image);
    entry->abandoned = true;
    removed = RemoveUnused(*entry);
}

std::unique_ptr<ImageStore::Entry> ImageStore::RemoveUnused(Entry& entry) {
    // Entries of old projects begin without a use, and wait for their first one.
    if (!entry.abandoned || entry.dataUses > 0 || entry.imageUses > 0 || entry.decoders > 0)
        return nullptr;
    return std::move(entries_.extract(entry.data->GetId()).mapped());
}

Ref<ImageData> ImageStore::GetImageData(const Uuid& id) const {
    const std::lock_guard lock(lock_);
    const Entry* const entry = Find(id);
    return entry ? entry->data : nullptr;
}

ImageStore::Decoded ImageStore::GetDecoded(const Uuid& id) const {
    const std::lock_guard lock(lock_);
    const Entry* const entry = Find(id);
    return entry ? Decoded{entry->image, entry->failed} : Decoded();
}

uint32_t ImageStore::GetCount() const {
    const std::lock_guard lock(lock_);
    return static_cast<uint32_t>(entries_.size());
}

void ImageStore::RemoveUnused() {
    const std::lock_guard lock(lock_);
    std::erase_if(entries_, [](const auto& item) {
        const Entry& entry = *item.second;
        return entry.dataUses == 0 && entry.imageUses == 0 && entry.decoders == 0;
    });
}

bool ImageStore::DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block) {
    if (block.GetName() != U"ImageStore")
        return false;
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        const Ref<Image> image = Image::Deserialize(context, *child, U"Image");
        if (!image)
            continue;
        const Ref<ImageData> data = image->GetImageData();
        if (!data) {
            context.SetFailure(U"No data for block tree (imagestore) image.");
            break;
        }
        const std::lock_guard lock(lock_);
        Add(data);
    }
    return true;
}

} // namespace Model::Base
