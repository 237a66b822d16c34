#pragma once

// Every value, choice and setting as the user reads it.

#include "wrapper/texts/captions.h"
#include "wrapper/texts/times.h"
#include "wrapper/texts/titles.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"
