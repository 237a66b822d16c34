#pragma once

#include "screen/screen.h"
#include "storage/storage.h"

namespace screen {

/// Tests the flash disk by hand, for service: F2 writes a file and hands the disk over, F3 takes it back and
/// compares. The disk is left alone otherwise as long as this window exists.
class TestFlash : public Screen {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnRefresh() override { FillBackground(); }

private:
    const storage::Disabled m_disk;
    int m_size = 0;  // the number of the file written last
};

}  // namespace screen
