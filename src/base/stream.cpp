#include "base/stream.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace base {
namespace {

template <class T>
void ReadValue(Input& input, T& value) {
    T bytes;
    input.read(&bytes, sizeof bytes);
    if (input.ok) value = bytes;
}

}  // namespace

void MemoryInput::read(void* data, int32_t count) {
    if (!ok || count <= 0) return;
    const auto left = static_cast<int32_t>(m_bytes.size()) - m_position;
    ok = count <= left;
    count = std::min(count, left);
    std::copy_n(m_bytes.begin() + m_position, count, static_cast<uint8_t*>(data));
    m_position += count;
}

void MemoryOutput::write(const void* data, int32_t count) {
    if (!ok || count <= 0) return;
    const auto* begin = static_cast<const uint8_t*>(data);
    try {
        bytes.insert(bytes.end(), begin, begin + count);
    } catch (const std::bad_alloc&) {
        ok = false;
    }
}

void read(Input& input, double& value) {
    ReadValue(input, value);
}

void read(Input& input, uint8_t& value) {
    ReadValue(input, value);
}

void write(Output& output, double value) {
    output.write(&value, sizeof value);
}

void write(Output& output, uint8_t value) {
    output.write(&value, sizeof value);
}

}  // namespace base
