#include "Core/IO/MtDeflateStreamWriter.h"

#include "Core/Concurrency/WorkerPool.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstring>
#include <mutex>
#include <vector>
#define ZLIB_CONST
#include <zlib.h>

namespace Core::IO {

namespace {
constexpr uint32_t ChunkSize = 1024 * 1024;
constexpr uint32_t DictionarySize = 32 * 1024;
constexpr uint32_t MaxChunks = 24;
} // namespace

/// Belongs to the writing thread, except while its job runs. The data stands behind room for the dictionary.
struct MtDeflateStreamWriter::Chunk {
    ~Chunk() { deflateEnd(&stream); }

    uint8_t* GetData() { return input.get() + DictionarySize; }
    void Pack(int level);

    std::unique_ptr<uint8_t[]> input{new uint8_t[DictionarySize + ChunkSize]};
    uint32_t size = 0;
    bool hasDictionary = false;
    bool isLast = false;
    z_stream stream{};
    std::vector<uint8_t> output;
    uint32_t outputSize = 0; ///< 0 when packing failed
    uint32_t checksum = 0;
    uint32_t pending = 0; ///< the pool's count of its jobs
};

struct MtDeflateStreamWriter::State {
    State(StreamWriter& sink, int level) : sink(sink), level(level) {}

    Chunk& GetChunk(uint64_t number) { return chunks[number % chunks.size()]; }
    void Submit(bool isLast);
    void BeginNextChunk();
    void Run(uint64_t number);
    void WriteChunk(Chunk& chunk);
    void WaitForAll();

    StreamWriter& sink; ///< of the job whose turn it is
    const int level;
    std::vector<Chunk> chunks;
    uint64_t current = 0; ///< number of the chunk that is being filled
    uint32_t position = 0;
    std::atomic<bool> failed = false;

    std::mutex mutex;
    std::condition_variable turnChanged;
    uint64_t turn = 0;  ///< number of the chunk that is written next; guarded by the mutex
    uLong checksum = 1; ///< of the chunks written so far; belongs to the turn
};

void MtDeflateStreamWriter::Chunk::Pack(int level) {
    outputSize = 0;
    const int ready = stream.state
                          ? deflateReset(&stream)
                          : deflateInit2(&stream, level, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
    if (ready != Z_OK ||
        (hasDictionary && deflateSetDictionary(&stream, input.get(), DictionarySize) != Z_OK))
        return;
    output.resize(std::max<size_t>(output.size(), deflateBound(&stream, size) + 16));
    stream.next_in = GetData();
    stream.avail_in = size;
    stream.next_out = output.data();
    stream.avail_out = static_cast<uint32_t>(output.size());
    const int result = deflate(&stream, isLast ? Z_FINISH : Z_SYNC_FLUSH);
    if (result != (isLast ? Z_STREAM_END : Z_OK) || stream.avail_in > 0 || stream.avail_out == 0)
        return;
    outputSize = static_cast<uint32_t>(output.size()) - stream.avail_out;
    checksum = static_cast<uint32_t>(adler32(1, GetData(), size));
}

void MtDeflateStreamWriter::State::Submit(bool isLast) {
    Chunk& chunk = GetChunk(current);
    chunk.isLast = isLast;
    Concurrency::PostJob(&chunk.pending, [this, number = current] { Run(number); });
}

void MtDeflateStreamWriter::State::BeginNextChunk() {
    // The job of the previous chunk may be reading the same bytes.
    const uint8_t* const tail = GetChunk(current).GetData() + ChunkSize - DictionarySize;
    Chunk& chunk = GetChunk(++current);
    Concurrency::WaitForJobs(chunk.pending);
    std::memcpy(chunk.input.get(), tail, DictionarySize);
    chunk.hasDictionary = true;
    chunk.size = 0;
}

/// Packs side by side with other jobs, then writes when all chunks before this one are written.
void MtDeflateStreamWriter::State::Run(uint64_t number) {
    Chunk& chunk = GetChunk(number);
    if (!failed)
        chunk.Pack(level);
    std::unique_lock lock(mutex);
    turnChanged.wait(lock, [&] { return turn == number; });
    lock.unlock();
    WriteChunk(chunk);
    lock.lock();
    ++turn;
    turnChanged.notify_all();
}

void MtDeflateStreamWriter::State::WriteChunk(Chunk& chunk) {
    if (failed)
        return;
    sink.Write(chunk.output.data(), chunk.outputSize);
    checksum = adler32_combine(checksum, chunk.checksum, chunk.size);
    failed = chunk.outputSize == 0 || sink.IsFailed();
}

void MtDeflateStreamWriter::State::WaitForAll() {
    for (size_t i = 1; i <= chunks.size(); ++i) // From the oldest on: this thread may run their jobs.
        Concurrency::WaitForJobs(GetChunk(current + i).pending);
}

MtDeflateStreamWriter::MtDeflateStreamWriter(StreamWriter& sink, int level) : state_(new State(sink, level)) {
    state_->chunks = std::vector<Chunk>(std::clamp(Concurrency::GetWorkerCount(), 2u, MaxChunks));
    sink.Write<uint8_t>(0x78);
    sink.Write<uint8_t>(level < 6 ? 0x9C : 0x5E);
    state_->failed = sink.IsFailed();
}

MtDeflateStreamWriter::~MtDeflateStreamWriter() {
    state_->WaitForAll();
}

uint32_t MtDeflateStreamWriter::GetPosition() const {
    return state_->position;
}

bool MtDeflateStreamWriter::IsFailed() const {
    return state_->failed;
}

void MtDeflateStreamWriter::Write(const void* data, uint32_t size) {
    const auto* next = static_cast<const uint8_t*>(data);
    if (state_->chunks.empty())
        state_->failed = true; // It is finished.
    while (size > 0 && !state_->failed) {
        if (state_->GetChunk(state_->current).size == ChunkSize) {
            state_->Submit(false);
            state_->BeginNextChunk();
        }
        Chunk& chunk = state_->GetChunk(state_->current);
        const uint32_t count = std::min(size, ChunkSize - chunk.size);
        std::memcpy(chunk.GetData() + chunk.size, next, count);
        chunk.size += count;
        state_->position += count;
        next += count;
        size -= count;
    }
}

void MtDeflateStreamWriter::Finish() {
    if (state_->chunks.empty())
        return;
    state_->Submit(true);
    state_->WaitForAll();
    state_->chunks.clear();
    if (state_->failed)
        return;
    for (const int shift : {24, 16, 8, 0})
        state_->sink.Write<uint8_t>(static_cast<uint8_t>(state_->checksum >> shift));
    state_->sink.Flush();
    state_->failed = state_->sink.IsFailed();
}

} // namespace Core::IO
