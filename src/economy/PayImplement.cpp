/*
 * Makes the store object for a payment channel and hands its ownership to the caller.
 */
#include "economy/PayImplement.h"

#include "economy/CloudMoolahStore.h"
#include "economy/IAPManager.h"
#include "economy/TestPayImplement.h"

std::unique_ptr<PayImplement> MakeStore(PurchaseMethod method) {
    switch (method) {
        case PurchaseMethod::Platform_IAP:
            return std::make_unique<IAPManager>();
        case PurchaseMethod::CloudMoolahStore:
            return std::make_unique<CloudMoolahStore>();
        // None has a store of its own and doesn't fall to the idle one below.
        case PurchaseMethod::None:
            return std::make_unique<TestPayImplement>();
        default:
            return std::make_unique<PayImplement>();
    }
}
