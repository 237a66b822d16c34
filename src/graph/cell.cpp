#include "graph/cell.h"

#include "base/lg.h"
#include "graph/trendgraph.h"
#include "graph/values.h"
#include "graphic/fonts.h"
#include "gui/lines.h"
#include "kovra/project/itempaths.h"
#include "text/strings.h"
#include "wrapper/run/limitschecker.h"
#include "wrapper/run/measstatus.h"

namespace graph {

namespace color = graphic::color;
namespace fonts = graphic::fonts;
using kovra::DataType;

namespace {

// Rows of the frame and of the title.
constexpr int FRAME = 1;
constexpr int TITLE = 11;

void DrawMessage(graphic::Painter& painter, const graphic::Region& region, const std::string& message) {
    painter.SetColor(color::graphFrg);
    painter.SetFont(fonts::get(1));
    painter.TextCC((region.x1 + region.x2) / 2, (region.y1 + region.y2) / 2, message.c_str());
}

/// Stands in for the graphs of a kind that the instrument doesn't measure.
class CellObjectsForNothing : public CellObjects {
public:
    void SetParams(kovra::DataCellTypeParam&) override {}
    bool SetProperties(const kovra::GraphProperties&) override { return true; }
    void Split(const graphic::Region& region) override { m_region = region; }
    void Draw(graphic::Painter& painter) override {
        DrawMessage(painter, m_region, text::MeasError.UnsupportedMeasType);
    }
    int GetMinHeight() const override { return 16; }

private:
    graphic::Region m_region;
};

/// The result to compare with: from the references of the project, which `load` reads, or else from the
/// reference file of the data cell. Null for none.
template <class Reference>
std::unique_ptr<Reference> LoadReference(kovra::ProjectAnalyser& project, uint32_t id,
                                         const kovra::DataCellTypeParam& definition,
                                         bool (Reference::*load)(kovra::Stream&,
                                                                 const kovra::DataCellTypeParam*)) {
    auto reference = std::make_unique<Reference>();
    kovra::Stream* stream = nullptr;
    if (project.GetReferences(id, stream) && (reference.get()->*load)(*stream, &definition)) return reference;

    kovra::StreamFileBuffered file;
    const std::string path = kovra::GetRefDest(project.GetPath(), id);
    if (!file.OpenForReading(path.c_str())) return nullptr;
    if (reference->Load(file, &definition)) return reference;
    base::lg::text(base::lg::error, "reference %s can't be read", path.c_str());
    return nullptr;
}

}  // namespace

Cell::Cell(wrapper::AlarmsPool& alarms)
    : m_alarms(alarms), m_objects(std::make_unique<CellObjectsForNothing>()) {}

Cell::~Cell() = default;

bool Cell::SetItem(const kovra::kovra_item& item) {
    if (!item.IsDataCell()) return false;

    kovra::DataCellParam& cell = m_item.data.datacell;
    const bool isSame = item.id == m_item.id && item.data.datacell.definition == cell.definition;
    m_item = item;
    if (!isSame) {
        m_live = engine::Meas(cell.definition);
        m_shown = m_live;
        m_referenceValue.reset();
        m_referenceSpectrum.reset();
        m_objects = CellObjects::Create(cell.definition.type);
        if (!m_objects) m_objects = std::make_unique<CellObjectsForNothing>();
        m_objects->Init(m_shown);
        m_objects->SetParams(cell.definition);
    }
    // The properties of a copied item may name the unit of another measurement.
    if (!m_objects->SetProperties(cell.graph)) {
        cell.graph.unit = kovra::Unit::no_unit;
        m_objects->SetProperties(cell.graph);
    }
    return true;
}

void Cell::LoadRef(kovra::ProjectAnalyser* project) {
    const kovra::DataCellTypeParam& definition = m_item.data.datacell.definition;
    if (definition.GetStaticCnt() == 1)
        m_referenceValue = LoadReference(*project, m_item.id, definition, &kovra::ReferenceValue::Load);
    else if (IsOneOf(definition.type, DataType::Spec, DataType::EnvSpec))
        m_referenceSpectrum =
            LoadReference(*project, m_item.id, definition, &kovra::ReferenceSpectrum::LoadFloat);
    m_objects->SetReference(m_referenceValue.get());
    m_objects->SetReference(m_referenceSpectrum.get());
}

bool Cell::SetProperties(const kovra::GraphProperties& properties) {
    if (!m_objects->SetProperties(properties)) return false;
    m_item.data.datacell.graph = properties;
    return true;
}

void Cell::FindLimits() {
    const kovra::DataCellTypeParam& definition = m_item.data.datacell.definition;
    m_limits.reset();
    if (definition.LimitsEnabled())
        m_limits = wrapper::LimitsChecker::CreateFromExtras(m_item.extras, m_item.id, definition, nullptr,
                                                            m_alarms, m_runningSpeed);
    m_objects->SetLimits(m_limits.get());
}

bool Cell::IsJudged() {
    FindLimits();
    constexpr double anySpeed = 25;  // Hz; the maker's limits judge nothing without a speed
    return m_limits && m_limits->Check(0, anySpeed).alarm;
}

int Cell::GetTrendHeight() const {
    if (m_state != Loaded || !m_shown.m_history.isTrend()) return 0;
    return GetTrendMinHeight(m_item.data.datacell.definition.type);
}

int Cell::GetMinHeight() const {
    return FRAME + TITLE + m_objects->GetMinHeight() + GetTrendHeight() + FRAME;
}

int Cell::GetDynamicGraphsCnt() const {
    return m_objects->GetDynamicGraphsCnt() + (GetTrendHeight() > 0);
}

void Cell::Draw(graphic::Painter& painter) {
    FindLimits();  // the user may have edited them since the last drawing

    painter.Clip(m_region);
    painter.SetColor(color::graphBckg);
    painter.FillRegion(m_region);
    DrawTitle(painter);
    DrawGraphs(painter,
               {m_region.x1 + FRAME, m_region.y1 + FRAME + TITLE, m_region.x2 - FRAME, m_region.y2 - FRAME});
    painter.Clip(m_region);
    painter.SetColor(m_selected ? color::borderSel : color::borderNoSel);
    painter.FrameRegion(m_region, FRAME);
    painter.Unclip();
}

void Cell::DrawTitle(graphic::Painter& painter) {
    const int left = m_region.x1 + FRAME + 2;
    int right = m_region.x2 - FRAME;
    const int y = m_region.y1 + FRAME;
    graphic::Font* const font = fonts::get(0);

    std::string corner;  // what went wrong, or the bounds of the alarm zone
    wrapper::MeasStatus status;
    status.check(m_shown);
    if (!status.isOk()) {
        corner = status.getDetail(true);
        status.drawRightTop(painter, right, y);
    }
    painter.SetFont(font);
    painter.SetColor(color::graphFrg);
    // The bounds are in the unit of the definition, so they say nothing about values in another one.
    if (status.isOk() && m_item.data.datacell.graph.unit.IsNone()) {
        corner = Judge(m_shown, m_item.data.datacell.definition, m_limits.get()).range;
        painter.TextRT(right, y, corner.c_str());
    }
    if (!corner.empty()) right -= fonts::getfontwidth(font, (corner + " ").c_str());
    painter.TextLT(left, y, gui::CutText(m_item.GetName(), right - left, font).c_str());
}

void Cell::DrawGraphs(graphic::Painter& painter, graphic::Region region) {
    if (m_state == Waiting || m_state == Loading) {
        std::string message = text::Common.Loading;
        if (m_state == Loading) message += " " + std::to_string(m_loading.GetProceed()) + "%";
        return DrawMessage(painter, region, message);
    }

    // Until the set has made room for it, the trend stays away.
    const int height = GetTrendHeight();
    const int free = region.Height() - m_objects->GetMinHeight() - height;
    const bool hasTrend = height > 0 && free >= 0;
    graphic::Region trend = region;
    if (hasTrend) {
        trend.y1 = region.y2 + 1 - height - free / GetDynamicGraphsCnt();
        region.y2 = trend.y1 - 1;
    }
    if (m_shown.m_status == engine::Meas::NotStored) {
        DrawMessage(painter, region, text::Common.NoData);
    } else {
        m_objects->Split(region);
        m_objects->Draw(painter);
    }
    if (!hasTrend) return;
    painter.Clip(m_region);  // drawing the graphs has ended the clip
    DrawTrend(painter, trend, m_shown, m_objects->GetTrendChannel(), m_trend.GetPoints(),
              m_item.data.datacell, m_limits.get());
}

}  // namespace graph
