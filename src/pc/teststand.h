#pragma once

#include <string>
#include <vector>

#include "device/simboard.h"

namespace pc {

/// Where the simulated machine stands: it is started and stopped here, and gets weights, as for balancing.
class TestStand {
public:
    explicit TestStand(device::SimBoard& board) : m_board(board) {}

    void Switch();  // starts or stops the machine

    // The weight at hand.
    void ChangePlane();
    void Add(int grams);
    void Turn(int degrees);  // in the direction of rotation

    void Mount();    // puts the weight at hand on the rotor; another like it is at hand then
    void TakeOff();  // takes off the weight that was mounted last

    /// For the window's title. The weight at hand comes first, since short title bars cut off the rest.
    std::string Describe() const;

private:
    struct Weight {
        int plane = 0;
        int grams = 20;
        int degrees = 0;
    };
    void Change(const Weight& weight, int sign);

    device::SimBoard& m_board;
    Weight m_weight;
    std::vector<Weight> m_mounted;
};

}  // namespace pc
