// Makes the components of this room known to templates. Once, before the first template loads.
#pragma once

void RegisterAnimComponents();
