// What scripts can do with ads: they decide what becomes of them.
#pragma once

void RegisterAdsCommand();
