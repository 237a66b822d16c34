#pragma once

#include <string>

#include "base/processthread.h"
#include "wrapper/set/set.h"

// Jobs of the measuring screen that run beside the interface.
namespace screen {

/// Saves results as tables for spreadsheets: a file for each measurement, the values of all stored results
/// where the trend is shown, else those of the present one. Fields end with ";".
class ExportCsvThread : public base::ProcessThread {
public:
    /// Only the selected measurement, or all. The files go to a folder of the flash disk that is named after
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

/// Deletes all stored results of a place.
class ClearDataThread : public base::ProcessThread {
public:
    explicit ClearDataThread(wrapper::Set& set);
    ~ClearDataThread() override { WaitForFinish(); }

protected:
    void ThreadFunc() override;

private:
    wrapper::Set& m_set;
};

}  // namespace screen
