#include "engine/continual.h"

#include <cerrno>
#include <cstring>
#include <sys/statvfs.h>

#include "base/lg.h"
#include "engine/meas.h"
#include "engine/recorder.h"
#include "kovra/core/replacefile.h"
#include "kovra/project/interface.h"
#include "kovra/project/trend.h"

namespace engine {

using base::lg::FailedCall;

namespace {

bool Fail(const char* what, const std::string& path) {
    base::lg::text(base::lg::error, "runup file: error %s %s %s", what, path.c_str(), std::strerror(errno));
    return false;
}

}  // namespace

bool Continual::start(Meas* meas, const std::string& path, kovra::kovra_item* item) {
    m_meas = meas;
    m_item = item;
    m_path = path;
    m_isFirst = true;
    m_isRunOver = false;
    return (kovra::CutUnfinished(path, meas->m_param, meas->m_head.id, &meas->m_isDamagePutAway) &&
            m_stream.OpenForWritingAppend(path.c_str())) ||
           Fail("open", path);
}

bool Continual::stop() {
    if (!m_stream.CheckDscr()) return true;
    m_meas->m_newData = IsDue();
    return (m_stream.Close() && kovra::Synchronise(m_path)) || Fail("close", m_path);
}

bool Continual::IsDue() const {
    return m_meas->m_newData && (!m_meas->m_unfinished || (m_isRunOver && m_isFirst));
}

bool Continual::prepareSave(uint32_t& size) {
    size = 0;
    if (!IsDue()) return true;
    return m_meas->PrepareSaveData(size, m_isFirst) ||
           FailedCall("meas->PrepareSaveData(s, stream.Tell() == 0)");
}

bool Continual::save(uint32_t& count) {
    if (!IsDue()) return true;
    const kovra::Ret ret = kovra::AppendRecord(
        m_stream, [this](kovra::Stream& out) { return m_meas->SaveData(out, m_meas->m_head.initial_time); });
    if (ret != kovra::Ret::NoError) {
        m_meas->m_newData = true;  // the failure may have come after SaveData
        return FailedCall("meas->SaveData(stream, meas->GetHead().initial_time)");
    }
    m_isFirst = false;
    m_meas->SetPreview(m_item->data.datacell.preview);
    m_meas->SetDatacellFlag(m_item->data.datacell.datacell_flags);
    ++count;
    return true;
}

bool Continual::repeat() {
    if (m_isFirst || m_meas->m_unfinished) return false;
    kovra::AddSpanToFiletime(m_meas->m_head.initial_time, kovra::INTERVAL_SEC);
    m_meas->m_newData = true;
    return true;
}

bool Continual::getAvail(const std::string& path, uint32_t& bytes) {
    struct statvfs disk;
    if (statvfs(path.c_str(), &disk) != 0) return Fail("get vfs", path);
    static_assert(spaceMax == Recorder::sizeMax);
    bytes = static_cast<uint32_t>(Recorder::getAvailBytes(disk, 0, 0));
    return true;
}

}  // namespace engine
