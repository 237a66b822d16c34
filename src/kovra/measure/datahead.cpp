#include "kovra/measure/datahead.h"

#include <cstring>
#include <type_traits>
#include <utility>

namespace kovra {

namespace {

template <class... T>
constexpr uint32_t GetSize(std::type_identity<std::tuple<T&...>>) {
    return (0 + ... + sizeof(T));
}
using Fields = decltype(std::declval<DataHead&>().Fields());
static_assert(GetSize(std::type_identity<Fields>()) == DataHead::PACKED_SIZE);

template <class Function>
void ForEachField(DataHead& head, Function function) {
    std::apply([&](auto&... field) { (function(field), ...); }, head.Fields());
}

}  // namespace

void DataHead::CopyTo(void* packed) const {
    auto* target = static_cast<char*>(packed);
    DataHead head = *this;
    ForEachField(head, [&](const auto& field) {
        std::memcpy(target, &field, sizeof field);
        target += sizeof field;
    });
}

void DataHead::CopyFrom(const void* packed) {
    const auto* source = static_cast<const char*>(packed);
    ForEachField(*this, [&](auto& field) {
        std::memcpy(&field, source, sizeof field);
        source += sizeof field;
    });
}

}  // namespace kovra
