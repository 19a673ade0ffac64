// Makes the components of this room known to templates. The registry of windows does it; tools and tests may.
#pragma once

void RegisterUIParts();
