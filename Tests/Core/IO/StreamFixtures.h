#pragma once

#include "Core/IO/BufferedStreamReader.h"
#include "Core/IO/BufferedStreamWriter.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <string>

/// A literal with zeros inside. Not inlined: the compiler warns of joined strings whose size it knows.
template <size_t Size>
[[gnu::noinline]] std::string Bytes(const char (&text)[Size]) {
    return std::string(text, Size - 1);
}

/// Data that packs to about a half, the same on every run.
inline std::string MakeData(size_t size) {
    std::string data(size, 0);
    uint32_t state = 1;
    for (char& byte : data) {
        state = state * 1664525 + 1013904223;
        byte = static_cast<char>(state >> 30 ? state >> 28 : state >> 20);
    }
    return data;
}

/// Everything that a reader still has, in pieces of an odd size.
inline std::string ReadAll(Core::IO::StreamReader& reader, uint32_t step = 30'011) {
    std::string data;
    const auto piece = std::make_unique<char[]>(step);
    while (const uint32_t count = reader.ReadSome(piece.get(), step))
        data.append(piece.get(), count);
    return data;
}

/// A buffered reader over a text, with a buffer so small that every reader crosses its border.
class SmallReader : public Core::IO::BufferedStreamReader {
public:
    /// An unknown rest is what readers over packed data answer.
    explicit SmallReader(std::string data, bool isRestKnown = true, uint32_t capacity = 8)
        : BufferedStreamReader(capacity), data_(std::move(data)), isRestKnown_(isRestKnown) {}

    /// Behaves like a source that fails once so many bytes are taken.
    void FailAfter(size_t size) { failAfter_ = size; }

protected:
    uint32_t SourceRemaining() override {
        return isRestKnown_ ? static_cast<uint32_t>(data_.size() - taken_) : Unknown;
    }
    uint32_t ReadFromSource(void* destination, uint32_t size) override {
        const size_t count = std::min<size_t>(size, data_.size() - taken_);
        std::memcpy(destination, data_.data() + taken_, count);
        taken_ += count;
        if (taken_ > failAfter_)
            Fail();
        return static_cast<uint32_t>(count);
    }

private:
    std::string data_;
    bool isRestKnown_;
    size_t taken_ = 0;
    size_t failAfter_ = SIZE_MAX;
};

/// Collects what reaches the sink, and fails once it would be more than the limit.
class LimitedWriter : public Core::IO::BufferedStreamWriter {
public:
    explicit LimitedWriter(size_t limit = SIZE_MAX, uint32_t capacity = 8)
        : BufferedStreamWriter(capacity), limit_(limit) {}

    const std::string& GetData() const { return data_; }

protected:
    bool WriteToSink(const void* data, uint32_t size) override {
        if (data_.size() + size > limit_)
            return false;
        data_.append(static_cast<const char*>(data), size);
        return true;
    }

private:
    std::string data_;
    size_t limit_;
};
