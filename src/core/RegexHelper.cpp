#include "core/RegexHelper.h"

#include <codecvt>
#include <locale>
#include <regex>

#include "core/StringHelper.h"
#include "engine/base/Errors.h"
