#pragma once

#include <gtest/gtest.h>

#include "kovra/core/recalculate.h"
#include "kovra/project/projectbalancer.h"

namespace kovra {

using Complex = std::complex<double>;

constexpr double rpm = 1500;

inline Complex Polar(double amplitude, double degrees) {
    return ap_2_complex(amplitude, degrees);
}

inline BalancerHead MakeHead(int planes) {
    BalancerHead head;
    head.machine = planes == 1 ? BalancerMachine::Undefined1 : BalancerMachine::Undefined2;
    return head;
}

/// A job in memory with its initial run to be filled.
struct Job : ProjectBalancer {
    explicit Job(const BalancerHead& head) {
        SetHead(&head);
        AddRun();
    }
    explicit Job(int planes) : Job(MakeHead(planes)) {}

    void Measure(int run, int plane, Complex vibration, double speed = rpm) {
        EXPECT_TRUE(SetAps(run, plane, {}, false, std::abs(vibration),
                           std::arg(vibration) * 57.29577951308232, speed));
    }
    int Errors(int run, int plane) const {
        unsigned char bits;
        GetErrors(run, plane, bits);
        return bits;
    }
    int Warnings(int run, int plane) const {
        unsigned char bits;
        GetWarnings(run, plane, bits);
        return bits;
    }
};

}  // namespace kovra
