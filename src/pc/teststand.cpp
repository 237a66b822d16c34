#include "pc/teststand.h"

#include <algorithm>
#include <complex>
#include <numbers>

namespace pc {

namespace {

constexpr double shakePerGram = 0.01;  // g RMS at full speed
constexpr int heaviest = 100;          // grams

}  // namespace

void TestStand::Switch() {
    device::SimBoard::Settings settings = m_board.Get();
    settings.machine.running = !settings.machine.running;
    m_board.Set(settings);
}

void TestStand::ChangePlane() {
    m_weight.plane = 1 - m_weight.plane;
}

void TestStand::Add(int grams) {
    m_weight.grams = std::clamp(m_weight.grams + grams, 1, heaviest);
}

void TestStand::Turn(int degrees) {
    m_weight.degrees = (m_weight.degrees + degrees + 360) % 360;
}

void TestStand::Mount() {
    m_mounted.push_back(m_weight);
    Change(m_weight, 1);
}

void TestStand::TakeOff() {
    if (m_mounted.empty()) return;
    Change(m_mounted.back(), -1);
    m_mounted.pop_back();
}

void TestStand::Change(const Weight& weight, int sign) {
    device::SimBoard::Settings settings = m_board.Get();
    settings.machine.unbalance[weight.plane] +=
        double(sign) * std::polar(weight.grams * shakePerGram, weight.degrees * std::numbers::pi / 180);
    m_board.Set(settings);
}

std::string TestStand::Describe() const {
    if (m_board.IsPlaying()) return "a recorded machine";
    const auto& [plane, grams, degrees] = m_weight;
    return std::to_string(grams) + " g at " + std::to_string(degrees) + "°, plane " +
           std::to_string(plane + 1) + "; mounted: " + std::to_string(m_mounted.size()) + "; machine " +
           (m_board.Get().machine.running ? "on" : "off");
}

}  // namespace pc
