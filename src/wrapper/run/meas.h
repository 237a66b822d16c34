#pragma once

#include <string>
#include <vector>

#include "engine/engine.h"
#include "engine/meas.h"
#include "engine/setup.h"
#include "wrapper/run/checks.h"

// From measurement definitions to the chains of the engine. Screens start their runs with RunStart
// (runstart.h), which takes these steps in their order.
namespace wrapper {

/// Begins the setup of a run: the caller has filled in trigger and tacho, this adds their threshold and the
/// instrument's sensors. False with a title and lines for the user when trigger or tacho are wrong.
bool preMeases(engine::Setup& setup, std::string& title, Lines& lines);

/// Checks one definition against sensors, trigger and tacho, and lets the setup serve it. Replaces the lines
/// with what is wrong; true when there is nothing. May raise the high-pass of the definition.
bool prepareMeas(engine::Meas& meas, engine::Setup& setup, Lines& lines);

/// Completes the setup when all definitions are prepared. False with a title and lines for the user when they
/// can't be measured together.
bool postMeases(engine::Setup& setup, std::string& title, Lines& lines);

/// Joins the chain of a prepared definition between BeginInitialization and EndInitialization of the engine.
/// True also for a kind that is not measured, which has no chain.
bool registerMeas(engine::Meas& meas, engine::Engine& engine);

/// A unit for displacements. Nothing reads it.
inline constexpr const kovra::Unit* unitDispl = &kovra::Unit::micron;

}  // namespace wrapper
