#include <gtest/gtest.h>

#include "base/paths.h"
#include "engine/continual.h"
#include "engine/meas.h"
#include "fatdisk.h"
#include "files.h"
#include "instrument/global.h"
#include "instrument/instrument.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/stream.h"
#include "kovra/measure/definitions.h"
#include "kovra/project/notes.h"
#include "kovra/project/projectanalyser.h"
#include "kovra/project/projectbalancer.h"
#include "kovra/project/projectrecorder.h"
#include "kovra/project/trend.h"
#include "screen/csv.h"

using namespace kovra;

namespace {

/// Something that the program saves in a folder. It saves a number, and reads back the last one: 0 when there
/// is nothing yet, -1 for what cannot be read. A new writer is one more row.
struct Writer {
    const char* name;
    bool (*save)(const std::string& folder, int number);
    int (*read)(const std::string& folder);
};

void PrintTo(const Writer& writer, std::ostream* out) {
    *out << writer.name;
}

int NumberIn(const char* text) {
    return *text ? std::atoi(text) : -1;
}

/// What Writer::read answers for a file that cannot be read. A new file may have nothing but its name.
int NothingOrDamaged(const std::string& path) {
    return !ExistsPath(path) || IsEmptyFile(path) ? 0 : -1;
}

const Writer writers[] = {
    {"project",
     [](const std::string& folder, int number) {
         kovra_item root;
         root.SetName({std::to_string(number)});
         ProjectAnalyser project;
         if (project.Open(folder, "Plant") != Ret_OK)
             return ProjectAnalyser::New(folder, "Plant", root) == Ret_OK;
         return project.EditItem(root, true) == Ret_OK && project.Save() == Ret_OK;
     },
     [](const std::string& folder) {
         ProjectAnalyser project;
         if (project.Open(folder, "Plant") == Ret_OK) return NumberIn(project.GetRootItem()->name);
         return NothingOrDamaged(folder + "/Plant/script");
     }},
    {"alarms of a project",
     [](const std::string& folder, int number) {
         ProjectAnalyser project;
         if (project.Open(folder, "Plant") != Ret_OK &&
             (ProjectAnalyser::New(folder, "Plant", kovra_item::def) != Ret_OK ||
              project.Open(folder, "Plant") != Ret_OK))
             return false;
         Json::Value alarms;
         alarms.append(number);
         project.SetAlarms(alarms);
         return project.SaveExtras() == Ret_OK;
     },
     [](const std::string& folder) {
         ProjectAnalyser project;
         return project.Open(folder, "Plant") == Ret_OK && project.HasAlarms()
                    ? project.GetAlarms()[0].asInt()
                    : 0;
     }},
    {"balancer project",
     [](const std::string& folder, int number) {
         ProjectBalancer project;
         BalancerHead head;
         head.rotorMass = number;
         if (project.Open(folder, "Rotor") != Ret_OK)
             return ProjectBalancer::New(folder, "Rotor", head) == Ret_OK;
         return project.SetHead(&head) && project.Save() == Ret_OK;
     },
     [](const std::string& folder) {
         ProjectBalancer project;
         if (project.Open(folder, "Rotor") == Ret_OK) return static_cast<int>(project.GetHead().rotorMass);
         return NothingOrDamaged(folder + "/Rotor");
     }},
    {"header of a recording",
     [](const std::string& folder, int number) {
         RecordHeader header;
         header.settings.fs = number;
         if (ProjectRecorder::ReadHeader(folder, "Run", header) != Ret_OK &&
             ProjectRecorder::New(folder, "Run") != Ret_OK)
             return false;
         header.settings.fs = number;
         return ProjectRecorder::WriteHeader(folder, "Run", header) == Ret_OK;
     },
     [](const std::string& folder) {
         RecordHeader header;
         const Ret ret = ProjectRecorder::ReadHeader(folder, "Run", header);
         if (ret == Ret::FileDescriptor || header.settings.fs == RecordHeader::def.settings.fs) return 0;
         return ret == Ret_OK ? static_cast<int>(header.settings.fs) : -1;
     }},
    // Each recording is made twice: data of the first one must never stand under the header of the second.
    {"recording frame by frame",
     [](const std::string& folder, int number) {
         const std::string name = std::to_string(number);
         ProjectRecorder project;
         SignalSourceParam source;
         source.packets_in_frame = 1;
         ProjectRecorder::New(folder, name);
         const auto record = [&](int word) {
             return project.Open(folder, name) == Ret_OK &&
                    project.StartWriting(&source, {}, word) == Ret_OK &&
                    project.WriteRawData(std::string(41, static_cast<char>('a' + word)).data(), 41) &&
                    project.WritePreview("preview", 8) && project.StopWritting({}) == Ret_OK;
         };
         return record(0) && record(number);
     },
     [](const std::string& folder) {
         for (int number = 1;; ++number) {
             ProjectRecorder project;
             std::string frame(41, 0);
             if (project.Open(folder, std::to_string(number)) != Ret_OK ||
                 project.GetHeader().param.startTimeWord == 0 || project.StartReading() != Ret_OK ||
                 project.ReadData(frame.data(), 41) != Ret_OK)
                 return number - 1;
             if (frame == std::string(41, 'a')) return -1;
             if (frame != std::string(41, static_cast<char>('a' + number))) return number - 1;
         }
     }},
    {"settings",
     [](const std::string& folder, int number) {
         base::paths::cfgfile = folder + "/rxb.cfg";
         instrument::init();
         instrument::GlobalSettings settings = instrument::GetGlobal();
         settings.poweroff = number;
         instrument::SetGlobal(settings, false);
         return true;
     },
     [](const std::string& folder) {
         base::paths::cfgfile = folder + "/rxb.cfg";
         instrument::init();
         const int number = instrument::GetGlobal().poweroff;
         return number == instrument::GlobalSettings::def.poweroff ? 0 : number;
     }},
    {"notes",
     [](const std::string& folder, int number) {
         return NotesWriter().write(folder + "/notes", {{{}, std::to_string(number)}});
     },
     [](const std::string& folder) {
         std::vector<Note> notes;
         return NotesReader().read(folder + "/notes", notes) && notes.size() == 1
                    ? NumberIn(notes[0].text.c_str())
                    : NothingOrDamaged(folder + "/notes");
     }},
    {"copy of a project",
     [](const std::string& folder, int number) {
         ProjectAnalyser project;
         if (project.Open(folder, "0") != Ret_OK) {
             if (ProjectAnalyser::New(folder, "0", kovra_item::def) != Ret_OK) return false;
             project.Open(folder, "0");
         }
         project.SetAlarms(ProjectAnalyser::GetDefaultAlarms());
         return project.SaveExtras() == Ret_OK &&
                ProjectAnalyser::Copy(folder, std::to_string(number), "0") == Ret_OK;
     },
     [](const std::string& folder) {
         int number = 0;
         for (ProjectAnalyser copy; copy.Open(folder, std::to_string(number + 1)) == Ret_OK; ++number) {
             if (!copy.HasAlarms()) return -1;
         }
         return number;
     }},
    {"exported table",
     [](const std::string& folder, int number) {
         kovra_item place;
         place.data.level = LVL_MEASPLACE;
         ProjectAnalyser project;
         project.Open(place);
         kovra_item* cell = nullptr;
         project.AddItem(cell, place.id, ProjectAnalyser::NO_ID, {"rms"}, true);
         wrapper::Set set;
         if (!set.Load(&project, place.id)) return false;
         engine::Meas& result = set.GetCells().at(0)->m_shown;
         result.m_sampleSignals.at(0).signal.push_back(static_cast<float>(number));
         result.insertToTrend();
         screen::ExportCsvThread job(set, folder, "Route", true);
         job.Start();
         job.WaitForFinish();
         return job.m_ok;
     },
     [](const std::string& folder) {
         const std::string path = folder + "/csv/Route/01_rms.csv";
         std::ifstream file(path);
         std::string head, time, end;
         float value = 0;
         std::getline(std::getline(file, head), time, ';') >> value;
         return std::getline(file, end, '\n') && !file.eof() ? static_cast<int>(value)
                                                             : NothingOrDamaged(path);
     }},
    {"results added to a file",
     [](const std::string& folder, int number) {
         return AppendToFile(folder + "/results", [&](Stream& out) {
                    return out.WriteBuf(std::string(100, static_cast<char>('0' + number)).data(), 100);
                }) == Ret_OK;
     },
     [](const std::string& folder) {
         std::error_code missing;
         const auto size = std::filesystem::file_size(folder + "/results", missing);
         return missing ? 0 : static_cast<int>(size / 100);
     }},
    {"results of a run up",
     [](const std::string& folder, int number) {
         engine::Meas meas(Define(DataType::Stat));
         meas.m_head.id = 1;
         t2ft(number, meas.m_head.initial_time);
         meas.m_sampleSignals.at(0).signal.push_back(static_cast<float>(number));
         meas.m_newData = true;
         engine::Continual saver;
         kovra_item item;
         uint32_t size = 0, count = 0;
         return saver.start(&meas, folder + "/results", &item) && saver.prepareSave(size) &&
                saver.save(count) && saver.stop();
     },
     [](const std::string& folder) {
         StreamFileBuffered file;
         Trend trend;
         if (!file.OpenForReading((folder + "/results").c_str())) return 0;
         trend.ReadTrend(file, DataCellTypeParam::def, {}, 1);  // there may be damage behind what was saved
         int number = 0;
         for (const TrendItem& item : trend.Items())
             number += item.values[0] == number + 1;  // a result that was saved in part may have no value
         return number;
     }},
};

class PowerCut : public testing::TestWithParam<Writer> {};

}  // namespace

// The power fails at every moment of three saves, and between them. What is there afterwards is what the save
// under way was to leave, or the state directly before it; and the next save works.
TEST_P(PowerCut, LeavesTheNewestOrTheStateBefore) {
    const Writer& writer = GetParam();
    const TempFolder folder;
    FatDisk disk(folder.Path());
    const auto check = [&](const std::set<FatDisk::Files>& states, int oldest, int newest) {
        for (const FatDisk::Files& files : states) {
            const TempFolder after;
            FatDisk::Put(files, after.Path());
            RestoreBackups(after.Path());
            const int read = writer.read(after.Path());
            EXPECT_TRUE(oldest <= read && read <= newest)
                << read << " for " << oldest << " to " << newest << ": " << after.List();
            EXPECT_TRUE(writer.save(after.Path(), read + 1)) << after.List();
            EXPECT_EQ(writer.read(after.Path()), read + 1) << after.List();
        }
    };
    for (int number = 1; number <= 3; ++number) {
        const auto during = disk.DuringSave([&] { ASSERT_TRUE(writer.save(folder.Path(), number)); });
        EXPECT_GT(during.size(), 1);
        check(during, number - 1, number);
        check(disk.Now(), number, number);
    }
}

INSTANTIATE_TEST_SUITE_P(Saving, PowerCut, testing::ValuesIn(writers), [](const auto& test) {
    std::string name = test.param.name;
    std::ranges::replace(name, ' ', '_');
    return name;
});
