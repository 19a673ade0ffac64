#include "economy/CurSkinPaymentInitor.h"

#include "core/GameEnviroment.h"
#include "economy/PaymentCatalogue.h"
#include "engine/base/Log.h"

namespace {

struct Product {
    int payIndex;
    const char* name;
    const char* suffix;  // of the product id
    const char* priceStr;
    float price;
    int coins = 0;
    int maxHearts = 0;
};

constexpr Product Products[] = {
    {0, "starter package", "starterpack", "$0.99", 0.99f},
    {1, "100 gold coins", "coins100", "$0.99", 0.99f, 100},
    {2, "700 gold coins", "coins700", "$4.99", 4.99f, 700},
    {3, "1450 gold coins", "coins1450", "$9.99", 9.99f, 1450, 6},
    {4, "3000 gold coins", "coins3000", "$19.99", 19.99f, 3000, 6},
    {5, "6200 gold coins", "coins6200", "$39.99", 39.99f, 6200, 6},
    {6, "18000 gold coins", "coins18000", "$99.99", 99.99f, 18000, 6},
    {7, "Super_Valuable_1", "pack3", "$0.99", 0.99f},
    {8, "Economy_Pack_5", "pack4", "$4.99", 4.99f},
    {9, "Heart_Pack_10", "pack5", "$9.99", 9.99f},
    {10, "Level_Pack_30", "pack6", "$29.99", 29.99f},
    {11, "Limited_Valuable_5", "pack7", "$4.99", 4.99f},
    {12, "Limited_Need_15", "pack8", "$14.99", 14.99f},
    {13, "Limited_Fans_30", "pack9", "$29.99", 29.99f},
    {14, "Limited_Luxury_50", "pack10", "$49.99", 49.99f},
    {15, "Step_Pack_1", "pack11", "$0.99", 0.99f},
    {19, "Pay_Piggy1", "piggy1", "$5.99", 5.99f},
    {20, "Pay_Piggy2", "piggy2", "$14.99", 14.99f},
    {21, "Pay_Piggy3", "piggy3", "$49.99", 49.99f},
};

}  // namespace

void CurSkinPaymentInitor::InitPayment() {
    const GameEnviroment& build = GameEnviroment::Instance();
    if (build.CurSkin != SkinName::Dunmarra)
        return engine::Log::Error("<color=red> CurSkinPaymentInitor文件与目前皮不对应！！！</color>");
    if (build.ChannelName != "GooglePlay") return;

    PaymentCatalogue& catalogue = PaymentCatalogue::GetInstance();
    catalogue.SetPayingMethod(PurchaseMethod::Platform_IAP);
    for (const Product& product : Products) {
        PaymentItem& item = catalogue.AddPaymentItem(
            product.payIndex, product.name, std::string("com.kelvor.dunmarra.") + product.suffix, product.priceStr,
            product.price, product.coins, PurchaseMethod::None);
        item.GetDefaultSubItem().AddMaxHeartCount = product.maxHearts;
    }
}
