#pragma once

#include "dialog/numbers.h"
#include "kovra/project/balancerrecords.h"
#include "wrapper/report/balancer.h"

namespace dialog {

/// Asks for the trial weight of a plane and its place on the rotor.
class BalancerTrial : public Numbers {
public:
    /// How the user is told a place: by its angle or by the number of a component. The dialog itself only
    /// knows the angle.
    struct Position {
        std::function<void(text::formater& out)> caption;
        std::function<void(double angle, text::formater& out)> value;
        std::function<double(const char* text)> parse;
    };

    /// The amplitude of `trial` is its mass, in the head's unit. A recommended mass that is not set is not
    /// shown.
    BalancerTrial(const wrapper::AP& trial, double recommended, const kovra::BalancerHead& head,
                  Position position)
        : m_trial(trial), m_recommended(recommended), m_head(head), m_position(std::move(position)) {}

    const wrapper::AP& Get() const { return m_trial; }

private:
    void DoMenu() override;

    wrapper::AP m_trial;
    const double m_recommended;
    const kovra::BalancerHead& m_head;
    const Position m_position;
};

}  // namespace dialog
