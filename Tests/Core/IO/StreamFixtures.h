#pragma once

#include "Core/IO/BufferedStreamReader.h"
#include "Core/IO/BufferedStreamWriter.h"

#include <algorithm>
#include <cstring>
#include <string>

/// Bytes written as text: "\x01" "a" and so on, with zeros inside.
template <size_t Size>
std::string Bytes(const char (&text)[Size]) {
    return std::string(text, Size - 1);
}

/// A buffered reader over a text, with a buffer so small that every reader crosses its border.
class SmallReader : public Core::IO::BufferedStreamReader {
public:
    /// An unknown rest is what readers over compressed data answer.
    explicit SmallReader(std::string data, bool isRestKnown = true, uint32_t capacity = 8)
        : BufferedStreamReader(capacity), data_(std::move(data)), isRestKnown_(isRestKnown) {}

protected:
    uint32_t SourceRemaining() override {
        return isRestKnown_ ? static_cast<uint32_t>(data_.size() - taken_) : Unknown;
    }
    uint32_t ReadFromSource(void* destination, uint32_t size) override {
        const size_t count = std::min<size_t>(size, data_.size() - taken_);
        std::memcpy(destination, data_.data() + taken_, count);
        taken_ += count;
        return static_cast<uint32_t>(count);
    }

private:
    std::string data_;
    bool isRestKnown_;
    size_t taken_ = 0;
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
