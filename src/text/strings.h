#pragma once

// The words that the instrument shows, reached as `text::Func.Ok`. What stands in the program is English;
// language files replace it. Some errors are written where they arise, in English only.

#include "text/strings_general.h"
#include "text/strings_modules.h"
#include "text/strings_settings.h"
