#include "kovra/measure/datacelltypeparam.h"

#include <memory>

namespace kovra {

namespace {

/// Whether two definitions are alike in all but the record of the active kind.
bool HaveEqualHeads(const DataCellTypeParam& a, const DataCellTypeParam& b) {
    if (a.type != b.type || a.subtype != b.subtype || a.GetActiveType() != b.GetActiveType()) return false;
    if (a.type == DataType::Density) return a.density == b.density;
    return a.type != DataType::MinMax || a.minmax == b.minmax;
}

}  // namespace

uint32_t DataCellTypeParam::SizeOf() const {
    uint32_t size = 12 + WithRecord(GetActiveType(), [&](auto record) { return (this->*record).SizeOf(); });
    if (IsMeta()) size += 4 + (type == DataType::Density ? density.SizeOf() : minmax.SizeOf());
    return size;
}

bool DataCellTypeParam::Serialize(Stream& stream) {
    Serializer out;
    if (!out.Begin(stream, SizeOf()) || !out.WriteItem(type) || !out.WriteItem(subtype)) return false;
    if (IsMeta() && !out.WriteItem(innerType)) return false;
    if (!IsPlain(GetActiveType())) return stream.Fail(Ret::UnknownDatacell);

    if (!WithRecord(GetActiveType(), [&](auto record) { return (this->*record).Serialize(stream); }))
        return false;
    if (type == DataType::Density && !density.Serialize(stream)) return false;
    if (type == DataType::MinMax && !minmax.Serialize(stream)) return false;
    return out.End();
}

bool DataCellTypeParam::Deserialize(Stream& stream) {
    *this = def;
    Deserializer in;
    if (!in.Begin(stream) || !in.ReadItem(type) || !in.ReadItem(subtype)) return false;
    if (IsMeta() && !in.ReadItem(innerType)) return false;
    if (!IsPlain(GetActiveType())) return stream.Fail(Ret::UnknownDatacell);

    ResetRecord();
    if (type == DataType::MinMax) std::construct_at(&minmax);  // `def` holds a density already
    if (!WithRecord(GetActiveType(), [&](auto record) { return in.ReadStructure(this->*record); }))
        return false;
    if (type == DataType::Density && !in.ReadStructure(density)) return false;
    if (type == DataType::MinMax && !in.ReadStructure(minmax)) return false;
    return in.End();
}

void DataCellTypeParam::ResetRecord() {
    WithRecord(GetActiveType(), [&](auto record) { std::construct_at(&(this->*record)); });
}

bool DataCellTypeParam::operator==(const DataCellTypeParam& other) const {
    return HaveEqualHeads(*this, other) &&
           WithRecord(GetActiveType(), [&](auto record) { return this->*record == other.*record; });
}

bool DataCellTypeParam::IsDataTolerable(const DataCellTypeParam& other) const {
    return HaveEqualHeads(*this, other) && WithRecord(GetActiveType(), [&](auto record) {
               return (this->*record).IsDataTolerable(other.*record);
           });
}

bool DataCellTypeParam::IsZebTolerable(const DataCellTypeParam& other) const {
    return HaveEqualHeads(*this, other) && WithRecord(GetActiveType(), [&](auto record) {
               const auto& a = this->*record;
               const auto& b = other.*record;
               if constexpr (requires { a.IsZebTolerable(b); })
                   return a.IsZebTolerable(b);
               else
                   return a.IsDataTolerable(b);
           });
}

bool DataCellTypeParam::IsTolerable(const DataCellTypeParam& a, const DataCellTypeParam& b) {
    if (a == b) return true;
    if (a.type != b.type || a.GetActiveType() != b.GetActiveType()) return false;
    if (a.type == DataType::Density && !DensityParam::IsTolerable(a.density, b.density)) return false;
    return WithRecord(a.GetActiveType(), [&](auto record) {
        using Params = std::remove_cvref_t<decltype(a.*record)>;
        return Params::IsTolerable(a.*record, b.*record);
    });
}

}  // namespace kovra
