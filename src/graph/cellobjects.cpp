#include "graph/cellobjects.h"

#include "graph/curves.h"
#include "graph/values.h"
#include "graph/vesko.h"

namespace graph {

using kovra::DataType;

std::unique_ptr<CellObjects> CellObjects::Create(const DataType& type) {
    switch (type) {
        case DataType::Time:
        case DataType::EnvTime:
        case DataType::Dorn:
            return std::make_unique<CellObjectsForTime>();
        case DataType::Spec:
        case DataType::EnvSpec:
            return std::make_unique<CellObjectsForSpec>();
        case DataType::Orbit:
            return std::make_unique<CellObjectsForOrbit>();
        case DataType::Orda:
            return std::make_unique<CellObjectsForOrders>();
        case DataType::Stat:
        case DataType::Speed:
        case DataType::Aps:
        case DataType::EnvStat:
        case DataType::Dc:
        case DataType::Gaps:
        case DataType::Smax:
        case DataType::PhaseShift:
        case DataType::IrTemperature:
        case DataType::Ultrasound:
            return std::make_unique<CellObjectsForValues>(type);
        case DataType::Record:
            return std::make_unique<CellObjectsForRecord>();
        case DataType::Vesko:
            return std::make_unique<CellObjectsForVesko>();

        default:
            return nullptr;
    }
}

}  // namespace graph
