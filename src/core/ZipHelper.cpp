#include "core/ZipHelper.h"

#include "engine/services/Codecs.h"
