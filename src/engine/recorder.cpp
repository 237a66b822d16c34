#include "engine/recorder.h"

#include <algorithm>
#include <cerrno>
#include <cfloat>
#include <cstring>
#include <new>
#include <span>

#include "base/lg.h"
#include "engine/frame.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/time.h"
#include "kovra/project/projectrecorder.h"

namespace engine {

namespace lg = base::lg;

namespace {

float InUnit(float value, float offset, float sensitivity) {
    return value >= FLT_MAX ? value : (value - offset) / sensitivity;
}

std::string strret(kovra::Ret ret, int number) {
    return "interface error " + std::to_string(static_cast<int>(ret)) + ", errno " + std::to_string(number) +
           " (" + std::strerror(number) + ")";
}

}  // namespace

RecorderPretrigFrame& RecorderPretrig::getWr() {
    RecorderPretrigFrame& frame = m_frames[m_next];
    m_next = (m_next + 1) % m_frames.size();
    m_count = std::min<uint32_t>(m_count + 1, static_cast<uint32_t>(m_frames.size()));
    return frame;
}

const RecorderPretrigFrame& RecorderPretrig::getRd(uint32_t index) const {
    return m_frames[(m_next + m_frames.size() - m_count + index) % m_frames.size()];
}

uint64_t Recorder::getAvailBytes(const struct statvfs& disk, uint64_t used, uint64_t needed) {
    const uint64_t reserve = disk.f_blocks / 100 * 5;
    if (used > sizeMax || disk.f_bavail < reserve) return 0;
    const uint64_t free = (disk.f_bavail - reserve) * disk.f_frsize;
    const uint64_t available = std::min(sizeMax - used, free);
    return available > needed ? available - needed : 0;
}

int64_t Recorder::getAvailInterval(uint64_t bytes, uint32_t frameBytes, int64_t frameInterval) {
    return frameBytes == 0 ? -frameInterval : static_cast<int64_t>(bytes / frameBytes) * frameInterval;
}

void Recorder::init(const std::string& directory, const kovra::RecordParam& param,
                    const FrameData& frameData) {
    m_path = directory;
    m_header = kovra::RecordHeader::def;
    m_header.settings = m_header.param.settings = param.signalSettings;
    m_header.recordSettings = m_header.usedRecordSettings = param.recordSettings;
    m_frameData = frameData;
}

void Recorder::start(const kovra::SignalSourceParam& stream) {
    m_report = {};
    m_errors = {};
    m_tail = kovra::RecordTail::def;
    m_data.reset();
    m_preview.reset();
    SetStream(stream);
    if (m_header.param.GetFrameInterval() == 0) {
        lg::text(lg::error, "Recorder: error during verification");
        Fail(RecorderStat::Coding);
        return;
    }
    m_report.waiting = m_header.usedRecordSettings.trigger != kovra::RXC_RecorderTrigger::Freerun;
    FillReport();
    SetTrigger();
    if (m_report.status == RecorderStat::Ok) CreateFiles();
}

bool Recorder::Fail(RecorderStat status) {
    // The first failure tells why the recording ended.
    if (m_report.status == RecorderStat::Ok) m_report.status = status;
    return false;
}

bool Recorder::FailFile() {
    return Fail(errno == ENOSPC ? RecorderStat::NoSpace : RecorderStat::File);
}

/// Samples are recorded calibrated and in order of the channels, and the header says so.
void Recorder::SetStream(const kovra::SignalSourceParam& stream) {
    const kovra::SignalSourceSettings& wanted = m_header.settings;
    kovra::SignalSourceParam& param = m_header.param;
    param = stream;
    param.settings.fs = wanted.fs;
    for (int i = 0; i < 4; ++i) {
        param.settings.acUsed[i] = stream.settings.acUsed[i] && wanted.acUsed[i];
        param.settings.dcUsed[i] = stream.settings.dcUsed[i] && wanted.dcUsed[i];
        param.acOrder[i] = i;
        param.acFactors[i] = 1;
    }
    param.settings.tachoUsed = stream.settings.tachoUsed && wanted.tachoUsed;
    param.packets_in_frame = static_cast<uint32_t>(m_frameData.datalen / 8);
    param.triggerDelay = 0;
}

void Recorder::FillReport() {
    const kovra::SignalSourceParam& param = m_header.param;
    const uint32_t framesPerSecond = param.settings.fs / param.GetFrameSamplesLen();
    m_report.header = m_header;
    m_report.frameInterval = static_cast<int64_t>(param.GetFrameInterval());
    m_report.frameDataBytesLen = param.GetFrameBytesCnt();
    m_report.framePreviewBytesLen = param.GetFramePreviewBytesCnt();
    m_report.dataFlow = m_report.frameDataBytesLen * framesPerSecond;
    m_report.previewFlow = m_report.framePreviewBytesLen * framesPerSecond;
    m_report.recordLength =
        static_cast<int64_t>(kovra::GetMinutesInterval(m_header.usedRecordSettings.length));
    m_report.framesRequired = static_cast<uint32_t>(m_report.recordLength / m_report.frameInterval);
    lg::text(lg::trace,
             "Recorder: frameDataBytesLen = %u, flow = %u, framePreviewBytesLen = %u, flow = %u, "
             "framesRequired = %u",
             m_report.frameDataBytesLen, m_report.dataFlow, m_report.framePreviewBytesLen,
             m_report.previewFlow, m_report.framesRequired);
}

void Recorder::SetTrigger() {
    const kovra::RecordSettings& settings = m_header.usedRecordSettings;
    m_amplitude.reset();
    m_pretrig.reset();
    m_clock = m_header.param.startTime;
    if (!m_report.waiting) return;

    m_header.param.startTime = {};  // the trigger will tell it
    m_report.header = m_header;
    if (settings.trigger == kovra::RXC_RecorderTrigger::Amplitude) {
        const uint32_t channel = std::min<uint32_t>(settings.triggerChannel, 3);
        m_amplitude.emplace(settings.triggerLevel * m_header.param.ac[channel].sensitivity);
    }

    // The pretrigger is kept as float minutes: 17 s come back as 16.99999.
    const double ticks = std::round(settings.pretrigger * 60000.) * 10000;
    const double count = std::trunc(ticks / static_cast<double>(m_report.frameInterval));
    if (!(count >= 1)) return;
    try {
        // Frames that could not be recorded need no memory either.
        if (count * m_report.frameDataBytesLen > static_cast<double>(sizeMax)) throw std::bad_alloc();
        RecorderPretrigFrame frame;
        frame.data.SetLen(m_report.frameDataBytesLen);
        frame.preview.resize(m_report.framePreviewBytesLen / sizeof(float));
        m_pretrig.emplace(static_cast<uint32_t>(count), frame);
        lg::text(lg::trace, "Recorder: allocated %.0f pretrig frames", count);
    } catch (const std::bad_alloc& failure) {
        lg::text(lg::error, "Recorder: error allocate %.0f pretrig frames (%s)", count, failure.what());
        Fail(RecorderStat::Pretrigger);
    }
}

void Recorder::CreateFiles() {
    const std::string data = kovra::AppendPath(m_path, kovra::REC_DATA);
    const std::string preview = kovra::AppendPath(m_path, kovra::REC_PREVIEW);
    if (!HasRoom(kovra::GetFileLen(data) + kovra::GetFileLen(preview))) return;

    // The older header stays until the new one is whole.
    m_data = std::make_unique<base::File>(data);
    m_preview = std::make_unique<base::File>(preview);
    base::File tail(kovra::AppendPath(m_path, kovra::REC_TAIL));
    if (!m_data->unlink() || !m_preview->unlink() || !tail.unlink()) {
        FailFile();
        return;
    }
    writeHead();
    if (m_report.status == RecorderStat::Ok) writeTail();
    if (m_report.status != RecorderStat::Ok) return;
    if (!m_data->open("wb") || !m_preview->open("wb")) FailFile();
}

/// Whether another frame fits on the disk when so many bytes are deleted there. If not, the recording ends.
bool Recorder::HasRoom(uint64_t deleted) {
    struct statvfs disk;
    if (statvfs(m_path.c_str(), &disk) != 0) {
        lg::text(lg::error, "Recorder: error get vfs - errno %d (%s)", errno, std::strerror(errno));
        return FailFile();
    }
    disk.f_bavail += deleted / disk.f_frsize;
    m_report.available = getAvailBytes(disk, m_report.dataBytesWritten + m_report.previewBytesWritten, 0);
    if (m_report.available > m_report.frameDataBytesLen + m_report.framePreviewBytesLen) return true;
    lg::text(lg::trace, "Recorder: no space (%llu available)",
             static_cast<unsigned long long>(m_report.available));
    return Fail(RecorderStat::NoSpace);
}

void Recorder::process(const Frame& frame) {
    if (!IsRecording()) return;
    if (!verify(m_frameData, m_header.param)) {
        lg::text(lg::error, "Recorder: error during verification");
        Fail(RecorderStat::Coding);
        return;
    }
    ShowValues(frame);
    if (m_report.waiting) {
        if (IsTriggered(frame))
            WriteWaiting();
        else
            m_clock = m_clock + m_report.frameInterval;
        if (m_report.status != RecorderStat::Ok) return;
    }

    if (!code(m_frameData, m_header.param, m_counter, m_frame.data)) {
        lg::text(lg::error, "Recorder: error during stream coding");
        Fail(RecorderStat::Coding);
        return;
    }
    ++m_counter;
    MakePreview(m_frame.preview);
    m_frame.trigsLost = m_frameData.tachos->merged;
    m_frame.errors = {frame.icpErrors, frame.overloads, frame.dcOverloads};

    if (!m_report.waiting)
        write(m_frame);
    else if (m_pretrig)
        m_pretrig->getWr() = m_frame;
}

void Recorder::ShowValues(const Frame& frame) {
    const kovra::SignalSourceParam& param = m_header.param;
    for (int i = 0; i < 4; ++i) {
        if (param.IsAcUsed(i)) {
            const float* samples = m_frameData.acs[i]->data;
            m_report.ac[i].resize(m_frameData.datalen);
            std::transform(samples, samples + m_frameData.datalen, m_report.ac[i].begin(),
                           [&](float value) { return InUnit(value, 0, param.ac[i].sensitivity); });
        }
        if (param.IsDcUsed(i))
            m_report.dc[i] = {InUnit(*m_frameData.dcs[i], param.dc[i].offset, param.dc[i].sensitivity)};
    }
    if (param.IsTachoUsed(0)) m_report.tacho = {m_frameData.speeds[0]};
    m_report.icpErrors = frame.icpErrors;
    m_report.overloads = frame.overloads;
    m_report.dcOverloads = frame.dcOverloads;
}

bool Recorder::IsTriggered(const Frame& frame) {
    if (!m_amplitude) return std::ranges::any_of(frame.rawTacho, [](uint8_t mark) { return mark != 0; });

    const uint32_t channel = std::min<uint32_t>(m_header.usedRecordSettings.triggerChannel, 3);
    const std::span samples = m_header.param.IsAcUsed(channel)
                                  ? std::span(m_frameData.acs[channel]->data, m_frameData.datalen)
                                  : std::span(frame.ac[channel].Data(), frame.ns);
    return std::ranges::any_of(samples, [this](float sample) { return m_amplitude->Process(sample); });
}

/// The recording begins with the frames from before the trigger.
void Recorder::WriteWaiting() {
    const uint32_t count = m_pretrig ? m_pretrig->getRdCnt() : 0;
    m_report.waiting = false;
    m_header.param.startTime = m_clock + -m_report.frameInterval * count;
    m_report.header = m_header;
    writeHead();
    for (uint32_t i = 0; i < count && m_report.status == RecorderStat::Ok; ++i)
        write(m_pretrig->getRd(i));
    m_pretrig.reset();
}

void Recorder::MakePreview(std::vector<float>& preview) const {
    const kovra::SignalSourceParam& param = m_header.param;
    preview.clear();
    if (param.IsTachoUsed(0)) preview.push_back(m_frameData.speeds[0]);
    for (int i = 0; i < 4; ++i) {
        if (param.IsDcUsed(i)) preview.push_back(*m_frameData.dcs[i]);
    }
    for (int i = 0; i < 4; ++i) {
        if (!param.IsAcUsed(i)) continue;
        float least = FLT_MAX;
        float greatest = -FLT_MAX;
        for (int sample = 0; sample < m_frameData.datalen; ++sample) {
            const float value = m_frameData.acs[i]->data[sample];
            if (value >= FLT_MAX) continue;
            least = std::min(least, value);
            greatest = std::max(greatest, value);
        }
        if (least > greatest) greatest = least;
        preview.push_back(InUnit(least, 0, param.ac[i].sensitivity));
        preview.push_back(InUnit(greatest, 0, param.ac[i].sensitivity));
    }
}

void Recorder::write(const RecorderPretrigFrame& frame) {
    if (m_report.finished) return;
    if (frame.data.Len() != m_report.frameDataBytesLen) {
        lg::text(lg::error, "Recorder: error frameDataBytesLen = %u, report.frameDataBytesLen = %u",
                 frame.data.Len(), m_report.frameDataBytesLen);
        Fail(RecorderStat::Coding);
        return;
    }
    const uint64_t bytes = m_report.frameDataBytesLen + m_report.framePreviewBytesLen;
    const uint64_t written = m_report.dataBytesWritten + m_report.previewBytesWritten;
    if (written + bytes > sizeMax) {
        lg::text(lg::trace, "Recorder: too long record (%llu bytes)",
                 static_cast<unsigned long long>(written + bytes));
        Fail(RecorderStat::TooLong);
        return;
    }
    if (!HasRoom(0)) return;
    if (!m_preview->write(frame.preview.data(), m_report.framePreviewBytesLen) ||
        !m_data->write(frame.data.Data(), m_report.frameDataBytesLen) || !m_preview->flush() ||
        !m_data->flush()) {
        FailFile();
        m_preview->truncate(static_cast<int64_t>(m_report.previewBytesWritten));
        m_data->truncate(static_cast<int64_t>(m_report.dataBytesWritten));
        return;
    }

    for (size_t i = 0; i < frame.errors.icp.size(); ++i) {
        m_errors.icp[i] |= frame.errors.icp[i];
        m_errors.overloads[i] |= frame.errors.overloads[i];
        m_errors.dcOverloads[i] |= frame.errors.dcOverloads[i];
    }
    if (frame.trigsLost) m_tail.trigsLost = 1;
    m_report.trigsLost = m_tail.trigsLost;
    m_report.dataBytesWritten += m_report.frameDataBytesLen;
    m_report.previewBytesWritten += m_report.framePreviewBytesLen;
    m_report.available -= bytes;
    m_report.finished = ++m_report.framesWritten == m_report.framesRequired;
}

void Recorder::stop() {
    if (!m_data || !m_preview) return;
    // Whatever ended the recording, its frames are worth keeping.
    const bool kept = m_data->close() && m_preview->close() &&
                      kovra::Synchronise(kovra::AppendPath(m_path, kovra::REC_DATA)) &&
                      kovra::Synchronise(kovra::AppendPath(m_path, kovra::REC_PREVIEW));
    if (!kept) {
        lg::text(lg::error, "Recorder: error closing the files - errno %d (%s)", errno, std::strerror(errno));
        FailFile();
    }
    m_data.reset();
    m_preview.reset();
    m_report.icpErrors = m_errors.icp;
    m_report.overloads = m_errors.overloads;
    m_report.dcOverloads = m_errors.dcOverloads;
    // Before the first frame there is nothing to tell, and the folder may still hold an older recording.
    if (m_report.framesWritten > 0) writeTail();
}

void Recorder::writeHead() {
    WriteSmallFile("head", kovra::REC_HEADER, [this](kovra::Stream& out, const char*& step) {
        step = "write version to";
        if (!out.WriteItem(kovra::RECORD_VERSION)) return false;
        step = "write head to";
        return m_header.Serialize(out);
    });
    m_report.header = m_header;  // as it lies in the file
}

void Recorder::writeTail() {
    WriteSmallFile("tail", kovra::REC_TAIL, [this](kovra::Stream& out, const char*& step) {
        step = "write tail to";
        return m_tail.Serialize(out);
    });
}

void Recorder::WriteSmallFile(const char* title, const std::string& name, const StepWriter& write) {
    const std::string path = kovra::AppendPath(m_path, name);
    const std::string open = std::string("open ") + title;
    const std::string close = std::string("close ") + title;
    const char* step = open.c_str();
    const kovra::Ret ret = kovra::ReplaceFile(path, [&](kovra::Stream& out) {
        if (!write(out, step)) return false;
        step = close.c_str();
        return true;
    });
    if (ret == kovra::Ret::NoError) {
        lg::text(lg::trace, "Recorder: %s written %s", title, path.c_str());
        return;
    }
    lg::text(lg::error, "Recorder: error %s file %s - %s", step, path.c_str(), strret(ret, errno).c_str());
    FailFile();
}

}  // namespace engine
