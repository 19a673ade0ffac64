// The gift packs as the map sees them: the offer after a level, and the button at the side.
#pragma once

#include "map/MapRoles.h"

class GiftsOnMap : public GiftOffers, public engine::Living {
public:
    GiftsOnMap();

    bool Active() const override;
    bool IsPending() const override;
    void SetPending(bool pending) override;
    void PopGift(engine::Call show, bool fromHud) override;
    void CachePictures() override;
};
