#include <ftdi.h>

#include "base/lg.h"
#include "device/bridge.h"

namespace device {
namespace {

constexpr int vendor = 0x0403;
constexpr int product = 0x6014;

/// The real bridge, through libftdi.
class Ftdi : public Bridge {
public:
    ~Ftdi() override { close(); }

    const char* open(const std::string& descriptor) override {
        const auto log = [&](const char* step) {
            base::lg::text(base::lg::trace, "Board %s %s", descriptor.c_str(), step);
        };
        log("allocate...");
        m_context = ftdi_new();
        if (!m_context) return "ftdi not allocated";
        log("open...");
        if (ftdi_usb_open_desc(m_context, vendor, product, descriptor.c_str(), nullptr) < 0)
            return "ftdi not opened";
        log("set latency...");
        if (ftdi_set_latency_timer(m_context, pollTime.count()) < 0) return "ftdi latency not set";
        return nullptr;
    }

    void close() override {
        if (m_context) ftdi_free(m_context);
        m_context = nullptr;
    }

    int write(const uint8_t* bytes, int count) override { return ftdi_write_data(m_context, bytes, count); }
    int read(uint8_t* bytes, int count) override { return ftdi_read_data(m_context, bytes, count); }
    void purge() override { ftdi_tcioflush(m_context); }  // a bridge that is gone shows at the next read
    bool setChunk(int size) override { return ftdi_read_data_set_chunksize(m_context, size) >= 0; }
    std::string errorText() override { return ftdi_get_error_string(m_context); }

private:
    ftdi_context* m_context = nullptr;
};

Ftdi ftdi;

}  // namespace

Bridge* bridge = &ftdi;

}  // namespace device
