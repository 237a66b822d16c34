#pragma once

#include <atomic>

#include "base/processthread.h"
#include "screen/screen.h"
#include "storage/storage.h"

namespace screen {

/// Tests the flash disk by hand, for service: F2 writes a file and hands the disk to a PC, F3 takes it back
/// and compares. Enter does both again and again, until F1. The disk is left alone otherwise as long as this
/// window exists.
class TestFlash : public Screen {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnRefresh() override;

private:
    void ProcessKey(uint16_t code);
    bool ProcessTick();
    void TestLoop();

    const storage::Disabled m_disk;
    int m_number = 0;  // the number of the file that was written last
    std::atomic<int> m_count = 0;
    base::ProcessThreadEx m_loop{[this] { TestLoop(); }};
};

}  // namespace screen
