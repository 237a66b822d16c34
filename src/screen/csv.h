#pragma once

#include <iosfwd>
#include <string>

#include "base/processthread.h"
#include "kovra/core/time.h"
#include "wrapper/set/set.h"

// Results as tables for spreadsheets.
namespace screen {

// Times as they stand in tables, 2024-03-05 09:07:03 or with milliseconds, and in file names.
void streamTinfo(std::ostream& out, const kovra::TimeInfo& time);
void streamTinfo(std::ostream& out, const kovra::TimeInfo& time, int microseconds);
void streamTinfoAsFilename(std::ostream& out, const kovra::TimeInfo& time);
void streamFtime(std::ostream& out, const kovra::_FILETIME& time);

/// Saves results in a thread of its own: a file for each measurement, with the values of all stored results
/// where the trend is shown, else of the present one. Fields end with ";".
class ExportCsvThread : public base::ProcessThread {
public:
    /// Saves all measurements, or only the selected one, in a folder of the flash disk that is named after
    /// the route.
    ExportCsvThread(const wrapper::Set& set, std::string disk, std::string route, bool all);
    ~ExportCsvThread() override { WaitForFinish(); }

protected:
    void ThreadFunc() override;

private:
    bool exportCsv();
    bool MakeFolder(const std::string& path);
    bool Fail(const std::string& what, const std::string& path);  // errno says why

    const wrapper::Set& m_set;
    const std::string m_disk;
    const std::string m_route;
    const bool m_all;
};

}  // namespace screen
