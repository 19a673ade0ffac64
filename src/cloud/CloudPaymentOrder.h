// An order of a purchase, as a record on the back end.
#pragma once

#include <string>

#include "cloud/CloudObject.h"

struct CloudPaymentOrder {
    CloudPaymentOrder() = default;
    explicit CloudPaymentOrder(const CloudObject& object)
        : UserId(object.Get<std::string>("UserId")),
          OrderId(object.Get<std::string>("OrderId")),
          State(object.Get<int>("State")),
          PayIndex(object.Get<int>("PayIndex")) {}

    std::string UserId;
    std::string OrderId;
    int State = 0;
    int PayIndex = 0;
};
