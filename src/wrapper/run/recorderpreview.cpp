#include "wrapper/run/recorderpreview.h"

#include <cinttypes>
#include <iterator>

#include "base/lg.h"
#include "kovra/core/fileutils.h"

namespace wrapper {

void move(RecorderPreviewBuffer& from, RecorderPreviewBuffer& to) {
    to.m_min.insert(to.m_min.end(), from.m_min.begin(), from.m_min.end());
    to.m_max.insert(to.m_max.end(), from.m_max.begin(), from.m_max.end());
    from.m_min.clear();
    from.m_max.clear();
}

RecorderPreview::RecorderPreview(const char* name, const kovra::SignalSourceParam& source,
                                 const std::string& path, uint64_t count)
    : m_source(source), m_path(path), m_name(name), m_count(count), m_file(path) {}

void RecorderPreview::Fail(const std::string& what) {
    base::lg::text(base::lg::error, "%s: %s", m_name, what.c_str());
    m_file.close();
    Stop();
}

void RecorderPreview::ThreadFunc() {
    if (!m_file.open("rb")) return;
    if (!Prepare()) return Fail("error setup codec");
    base::lg::text(base::lg::trace, "%s: reading %" PRIu64 " frames from %s", m_name, m_count,
                   m_path.c_str());
    const auto [buffer, length] = GetRecordBuffer();
    for (uint64_t i = 0; i < m_count && m_run; ++i) {
        if (!m_file.read(buffer, length)) return Fail("error reading data");
        if (!Decode()) return Fail("error decode data");
        const std::lock_guard lock(m_mutex);
        try {
            Append();
        } catch (const std::exception& e) {
            return Fail("exception while sorting data (" + std::string(e.what()) + ")");
        }
    }
    base::lg::text(base::lg::trace, "%s: reading done", m_name);
    m_file.close();
}

bool RecorderPreviewPreview::Prepare() {
    m_record.resize(m_source.GetFramePreviewDataCnt());
    return true;
}

std::pair<void*, size_t> RecorderPreviewPreview::GetRecordBuffer() {
    return {m_record.data(), m_record.size() * sizeof(float)};
}

void RecorderPreviewPreview::Append() {
    const float* next = m_record.data();
    if (m_source.IsTachoUsed(0)) m_tacho[0].m_min.push_back(*next++);
    for (size_t i = 0; i < m_dc.size(); ++i) {
        if (m_source.IsDcUsed(i)) m_dc[i].m_min.push_back(*next++);
    }
    for (size_t i = 0; i < m_ac.size(); ++i) {
        if (!m_source.IsAcUsed(i)) continue;
        m_ac[i].m_min.push_back(*next++);
        m_ac[i].m_max.push_back(*next++);
    }
}

/// Recorded samples are corrected already, and channels that were not recorded are not in the frames.
bool RecorderPreviewData::Prepare() {
    // A damaged header can ask for frames of any length, and for any delay.
    const uint64_t length =
        uint64_t{m_source.packets_in_frame} * m_source.GetPacketDataBytesCnt() + m_source.headByteCount;
    if (kovra::GetFileLen(m_path) < length || m_source.headByteCount != device::headLen ||
        m_source.triggerDelay > m_source.GetFrameSamplesLen())
        return false;

    device::StreamParam stream;
    stream.fsc = static_cast<int32_t>(m_source.GetFsc());
    stream.trigDelay = static_cast<int32_t>(m_source.triggerDelay);
    stream.frameLen = static_cast<int32_t>(m_source.GetFrameBytesCnt());
    stream.packets_in_frame = static_cast<int32_t>(m_source.packets_in_frame);
    for (size_t i = 0; i < m_ac.size(); ++i) {
        stream.chon[i] = m_source.IsAcUsed(i);
        stream.order[i] = static_cast<int32_t>(m_source.acOrder[i]);
        stream.calAc[i] = m_source.acFactors[i];
    }

    engine::Setup setup;
    setup.acs.assign(std::begin(m_source.ac), std::end(m_source.ac));
    setup.dcs.assign(std::begin(m_source.dc), std::end(m_source.dc));
    setup.tachos = {m_source.tacho};
    setup.tacho = m_source.tacho;
    return m_frame.Set(static_cast<int>(m_source.GetFrameSamplesLen())) &&
           m_codec.Set(&m_raw, &m_frame, stream, setup, false);
}

std::pair<void*, size_t> RecorderPreviewData::GetRecordBuffer() {
    return {m_raw.Data(), m_raw.Len()};
}

bool RecorderPreviewData::Decode() {
    return m_codec.Decode(false, 0);
}

void RecorderPreviewData::Append() {
    // The last speed of a frame: when the first frame began, there was no pulse yet to measure a speed by.
    if (m_source.IsTachoUsed(0)) m_tacho[0].m_min.push_back(m_frame.speeds.Element(m_frame.ns - 1));
    for (size_t i = 0; i < m_dc.size(); ++i) {
        if (m_source.IsDcUsed(i)) m_dc[i].m_min.push_back(m_frame.dc[i]);
    }
    for (size_t i = 0; i < m_ac.size(); ++i) {
        if (!m_source.IsAcUsed(i)) continue;
        const double factor = 1. / m_source.ac[i].sensitivity;
        for (const float sample : m_frame.ac[i])
            m_ac[i].m_min.push_back(static_cast<float>(sample * factor));
    }
}

}  // namespace wrapper
