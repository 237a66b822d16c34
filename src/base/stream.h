#pragma once

#include <cstdint>
#include <utility>
#include <vector>

// Byte streams for small values in memory. A stream that has failed stays failed and does nothing more, so it
// is enough to look at `ok` at the end.
namespace base {

class Input {
public:
    virtual ~Input() = default;
    virtual void read(void* data, int32_t count) = 0;

    bool ok = true;
};

class Output {
public:
    virtual ~Output() = default;
    virtual void write(const void* data, int32_t count) = 0;

    bool ok = true;
};

class MemoryInput : public Input {
public:
    explicit MemoryInput(std::vector<uint8_t> bytes) : m_bytes(std::move(bytes)) {}
    void read(void* data, int32_t count) override;

private:
    std::vector<uint8_t> m_bytes;
    int32_t m_position = 0;
};

class MemoryOutput : public Output {
public:
    void write(const void* data, int32_t count) override;

    std::vector<uint8_t> bytes;
};

// The value stays as it was when the input ends too early.
void read(Input& input, double& value);
void read(Input& input, uint8_t& value);
void write(Output& output, double value);
void write(Output& output, uint8_t value);

}  // namespace base
