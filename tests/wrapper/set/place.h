#pragma once

#include <fstream>
#include <linux/input-event-codes.h>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "device/link.h"
#include "events/poller.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "instrument/global.h"
#include "instrument/instrument.h"
#include "instrument/sensors.h"
#include "kovra/core/fileutils.h"
#include "mathm/iircoefreader.h"
#include "shipped.h"
#include "wrapper/set/set.h"
#include "wrapper/set/speeddetection.h"
#include "wrapper/texts/exceptions.h"

inline kovra::DataCellTypeParam Definition(kovra::DataType type) {
    kovra::DataCellTypeParam definition;
    definition.type = type;
    definition.ResetRecord();
    return definition;
}

/// A measuring place of a project on the disk, the machine that it is on, and the user in front of it.
class Place : public Link {
public:
    Place() {
        gui::EarlyKeys::unseen = {};  // the user reads fast
        mathm::SetIirCoefPaths(Shipped("iir/lp.txt"), Shipped("iir/hp.txt"), Shipped("iir/ihp.txt"),
                               Shipped("iir/iihp.txt"));
        instrument::init();
        wrapper::ShowException = [](const std::string& caption, const std::exception& exception) {
            gui::ShowError(caption, {exception.what()});
        };
        instrument::SetModul(instrument::Modules::Analyzer);
        instrument::GetTrig()->mode = kovra::TrigModeEnum::Single;

        kovra::kovra_item root;
        EXPECT_EQ(kovra::ProjectAnalyser::New(folder.Path(), "Mill", root), kovra::Ret_OK);
        EXPECT_EQ(project.Open(folder.Path(), "Mill"), kovra::Ret_OK);
        id = AddItem(AddItem(0, "Pump"), "Bearing");
    }
    ~Place() override {
        wrapper::speeddetection::variableSpeedType = kovra::variableSpeed_None;
        wrapper::speeddetection::variableSpeedVal = {};
        instrument::SetModul(instrument::Modules::None);
    }

    uint32_t AddItem(uint32_t parent, const std::string& name) {
        kovra::kovra_item* item = nullptr;
        EXPECT_EQ(project.AddItem(item, parent, kovra::ProjectAnalyser::NO_ID, {name}, true), kovra::Ret_OK);
        return item->id;
    }

    /// Gives the place these data cells, and loads the set.
    void Load(const std::vector<kovra::DataCellTypeParam>& definitions) {
        for (const kovra::DataCellTypeParam& definition : definitions) {
            const uint32_t cell = AddItem(id, "Cell " + std::to_string(project.GetSize()));
            project.GetItem(cell)->data.datacell.definition = definition;
        }
        EXPECT_EQ(project.Save(), kovra::Ret_OK);
        EXPECT_TRUE(set.Load(&project, id));
        set.SetRegion({0, 0, 233, 299});
    }

    /// All sensors feel a sine of 25 Hz. The tacho may see the shaft turn.
    void PlaySine(bool hasTacho) {
        sim.Play(std::make_unique<device::Formula>(
            [](double time) {
                const double value = 100 * std::sin(2 * M_PI * 25 * time);
                return std::array{value, value, value, value};
            },
            [hasTacho](double time) { return hasTacho ? 25 * time : 0; }));
    }

    void StartBoard() { ASSERT_TRUE(device::Start() && Await(device::isInitialized)); }

    /// Goes on like a screen, until there is no engine any more.
    void Finish() {
        EXPECT_TRUE(Await([this] {
            set.RefreshMeas(nullptr);
            return !engine::Engine::getInstance();
        }));
    }

    /// Measures the machine once, and waits for the end of the run.
    void Measure() {
        ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
        Finish();
    }

    void Save() {
        wrapper::DataSaver saver(set);
        EXPECT_TRUE(saver.Start());
        saver.WaitForFinish();
        EXPECT_TRUE(saver.m_ok) << saver.m_error << "; " << saver.m_details.at(0);
    }

    void LoadTrend() {
        wrapper::DataLoader loader(set);
        EXPECT_TRUE(loader.Start() && Await([&] { return !loader.m_exec; }));
    }

    /// The user presses these keys in the boxes that come next.
    static void Press(const std::vector<uint16_t>& codes) {
        for (const uint16_t code : codes)
            events::eventsBuf.push_back({.source = events::SOURCE_KEYBOARD, .code = code, .value = 1});
    }

    /// The user agrees with every message that comes while `action` runs, or presses another key each time.
    /// Returns the messages.
    std::string Agree(const std::function<void()>& action, uint16_t code = gui::key::F3) {
        Shown();
        std::jthread user([this, code](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                Type({{code, 1}, {code, 0}});
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
            }
        });
        action();
        user.request_stop();
        user.join();
        events::throwKeyboardMessages();  // the last press may have come after the last message
        return Shown();
    }

    /// The messages that were shown since the last call, one a line.
    std::string Shown() {
        std::string path, text;
        base::lg::GetOpenedPath(path);
        std::ifstream log(path);
        log.seekg(m_read);
        for (std::string line; std::getline(log, line);) {
            m_read += static_cast<std::streamoff>(line.size()) + 1;
            const size_t found = line.find("shown: ");
            if (found != std::string::npos) text += line.substr(found + 7) + "\n";
        }
        return text;
    }

    /// The ids of the data cells that are shown.
    std::string Cells() const {
        std::string text;
        for (const graph::Cell* cell : set.GetCells())
            text += (text.empty() ? "" : " ") + std::to_string(cell->m_item.id);
        return text;
    }

    kovra::ProjectAnalyser project;
    uint32_t id;
    wrapper::Set set;

private:
    std::streamoff m_read = 0;
};
