#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/speed.h"
#include "graph/cellobjects.h"
#include "graph/equidistant.h"
#include "graphic/picture.h"

namespace kovra {
struct VeskoVal;
}

namespace graph {

/// What the pictures of the diagnosis show.
enum class VeskoPicture {
    Unbalance,
    Looseness,
    Misalignment,
    Other,
    Motor,
    Bearing,
    Thermo,
    DisplRms,
    DisplPeak,
    DisplPeak2,
    Motor32,
    Bearing32,
};

/// The diagnosis of a machine: how bad its vibration is, and where it comes from.
class CellObjectsForVesko : public CellObjects {
public:
    CellObjectsForVesko();

    void Init(const engine::Meas& store) override;
    void SetParams(kovra::DataCellTypeParam& definition) override;
    bool SetProperties(const kovra::GraphProperties& properties) override;
    void Split(const graphic::Region& region) override { m_region = region; }
    void Draw(graphic::Painter& painter) override;
    int GetMinHeight() const override { return 117; }
    int GetDynamicGraphsCnt() const override { return 1; }

    /// Tells where the speed is known from.
    void SetSpeedSource(engine::SpeedSource source);
    void RefreshSpeedSource(engine::SpeedSource source);  // sets it only when it has changed
    const std::string& GetSpeedSourceText() const { return m_speedSourceText; }

    /// The meter's pages show the pictures, too.
    const graphic::Picture& GetPicture(VeskoPicture picture) const {
        return m_pictures->at(static_cast<size_t>(picture));
    }

    // Convert into the instrument's units, as these were at the last SetParams or Draw.
    Ordinate m_ordinateSpeed;
    Ordinate m_ordinateVel;
    Ordinate m_ordinateAcc;
    Ordinate m_ordinateDispl;

    bool m_spectrumView = false;  // shows the spectrum of the velocity where the result has it

private:
    using Pictures = std::array<graphic::Picture, 12>;
    static std::shared_ptr<const Pictures> LoadPictures();

    /// Something that is wrong with the machine, with its picture and its name.
    struct Finding {
        double severity;
        VeskoPicture picture;
        const std::string* text;
    };
    static std::vector<Finding> GetFindings(const kovra::VeskoVal& value);

    void SetUnits();
    const containers::Signal<float>* GetSpectrum() const;
    void DrawSpectrum(graphic::Painter& painter, const containers::Signal<float>& spectrum);
    void DrawSpeed(graphic::Painter& painter, int y) const;
    void DrawLevel(graphic::Painter& painter, int y, VeskoPicture picture, const Ordinate& ordinate,
                   double value, double alert, uint8_t code) const;
    void DrawDiagnosis(graphic::Painter& painter, int y, const kovra::VeskoVal& value) const;
    struct Row;
    std::vector<Row> MakeRows(const std::vector<Finding>& findings, int size) const;
    std::vector<Row> MakeShortRows(const std::vector<Finding>& findings, int room) const;
    int GetTextWidth(int size) const;
    static int GetHeight(const std::vector<Row>& rows);
    void DrawRow(graphic::Painter& painter, int y, const Row& row) const;

    std::shared_ptr<const Pictures> m_pictures;  // shared by all graph sets
    engine::SpeedSource m_speedSource = engine::SpeedSource::None;
    std::string m_speedSourceText;
    kovra::GraphProperties m_properties;
    graphic::Region m_region;
    Ordinate m_ordinateSpectrum;
    GraphEquidistant m_graphSpectrum;
};

}  // namespace graph
