#pragma once

#include "graphic/color.h"
#include "graphic/geometry.h"
#include "graphic/painter.h"
#include "kovra/project/projectbalancer.h"

namespace wrapper {

/// Draws how the vibration of a plane went from run to run: the vectors of all runs in a polar diagram.
/// Planes count from 0; for one that does not exist the diagram stays empty.
void balvector(graphic::Painter& painter, const graphic::Rectangle& place, const graphic::Color& axesColor,
               const graphic::Color& vectorsColor, const kovra::BalancingVector& data, int plane,
               const kovra::ProjectBalancer& project);

}  // namespace wrapper
