#include "kovra/measure/relay.h"

namespace kovra {

bool RelayRows::Write(Serializer& out) const {
    return out.WriteItem(static_cast<uint32_t>(rows.size())) &&
           out.WriteStructArray(rows.data(), static_cast<int>(rows.size()));
}

bool RelayRows::Read(Deserializer& in) const {
    uint32_t count = 0;
    if (!in.ReadItem(count)) return false;
    // A damaged count must not ask for memory. The record's size may be damaged as well, so the file's length
    // counts, too.
    Stream& stream = in.GetStream();
    if (count > in.Size() || count > stream.Len()) return stream.Fail(Ret::StructSizeError);
    rows.assign(count, RelayUssage::def);
    return std::all_of(rows.begin(), rows.end(), [&](RelayUssage& row) { return in.ReadStructure(row); });
}

}  // namespace kovra
