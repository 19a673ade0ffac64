// From the tap on a price to the goods.
#include <algorithm>

#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/State.h"
#include "core/StatisticsData.h"
#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "economy/EconomyEvents.h"
#include "economy/GrantedPurchases.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "economy/UIStore.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "engine/services/KeyStore.h"
#include "leveldata/CustomConfig.h"
#include "profile/LocalUser.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWait.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;
using engine::Log::Info;

// Shared by the messages after a failed, a cancelled and a successful purchase.
constexpr double MessageDelay = 0.2;

void BackToLevel() {
    EconomyEvents::PurchaseIsOff();
}

void NoteFailure() {
    constexpr int PointsOfTheSignal = 0;
    LocalUser::Current.ChangePayScore(PayScores::TryToBuy, PointsOfTheSignal);
}

const ModalWindow* PopUpNow() {
    return BaseApplication::BaseSingleton->mCurGameState->GetPopUpWindow();
}

// Another device may have granted it. One that can't find out doesn't keep a player waiting who has paid.
bool IsRecordKnown(double waited) {
    // Compared with the time since the store's report: one that came at second 100 stops waiting
    // for the login after second 130.
    constexpr double Longest = 30;
    const KiiLoginState login = BackEnd::Current().CurrLoginState();
    return (login != KiiLoginState::Logining && login != KiiLoginState::UnLogin) || waited > Longest;
}

}  // namespace

bool PaymentManager::CanPay() const {
    return GameEnviroment::Instance().HideStore == 0 && !m_isPurchasingUnavailable;
}

void PaymentManager::BuyCoins(int payIndex, const std::string& source, PurchaseMethod method, engine::Call callback) {
    // OnBuyCoinPackageSuccess reads the current product, which Deliver sets before it runs this
    // callback.
    if (!callback) callback = [] { GetInstance().OnBuyCoinPackageSuccess(); };
    BuyItem(payIndex, source, std::move(callback), method);
}

// Each refusal passes BackToLevel to its message, so the level that led here can go on.
void PaymentManager::BuyItem(int payIndex, const std::string& source, engine::Call callback, PurchaseMethod method) {
    if (GameEnviroment::Instance().HideStore != 0) return UIMessageBox::Show(Get("StoreHided"), true, BackToLevel);
    if (!InitPaymentSDKResult) return UIMessageBox::Show(Get("PaymentNotReady"), true, BackToLevel);
    Pay(payIndex, source, std::move(callback), method);
}

// Unlike BuyItem, this doesn't look at InitPaymentSDKResult and leaves the question of readiness
// to the state check in Pay.
void PaymentManager::BuySubscribe(int payIndex, const std::string& source, engine::Call callback,
                                  PurchaseMethod method) {
    if (GameEnviroment::Instance().HideStore != 0) return UIMessageBox::Show(Get("StoreHided"), true);
    Pay(payIndex, source, std::move(callback), method);
}

void PaymentManager::Pay(int payIndex, const std::string& source, engine::Call callback, PurchaseMethod method) {
    const PayImplementState state = m_payImplement->GetInitState();
    // A failed start is tried again here, but this tap still ends with the message, because the
    // state was read before the new attempt.
    if (state == PayImplementState::InitFailue) m_payImplement->InitPayment();
    if (state == PayImplementState::InitFailue || state == PayImplementState::Initing)
        return UIMessageBox::Show(Get("PaymentNotReady"), true, BackToLevel);
    PaymentCatalogue& catalogue = PaymentCatalogue::GetInstance();
    PaymentItem* item = catalogue.GetPaymentItemByIndex(payIndex);
    if (item == nullptr)
        throw engine::Error("Payment method =" + std::string(NameOf(catalogue.PayingMethod())) +
                            " index=" + std::to_string(payIndex) + "  not found");
    if (item->SubItems.Empty()) return Info(item->ItemName + " has no product");
    PaymentSubItem& product = ChooseProduct(*item, catalogue.MethodOr(method));
    Info("[Payment] index = " + std::to_string(payIndex) + "  itemName = " + item->ItemName +
         "  payindex = " + std::to_string(item->PayIndex));

    // The store's own window may take a moment to come: until then, a second tap belongs to the first.
    constexpr double StoreOpens = 2;
    // Only the same product is held back. A failure or cancellation clears m_currentProduct, so
    // the player can try again at once.
    if (m_currentProduct == product.ProductId && engine::Time::SinceStart() - m_payTime < StoreOpens) return;
    m_payTime = engine::Time::SinceStart();

    m_currentProduct = product.ProductId;
    Buyer& buyer = m_buyCallback[product.ProductId];
    // The new buyer replaces the old one but carries on the count of open requests. With two
    // requests for one product the count is 2; a cancellation of the first lowers it to 1 and the
    // callback stays for the second.
    buyer = {std::move(callback), source, PopUpNow(), buyer.Unanswered + 1};
    if (m_payImplement->IsShowWaitUI()) StartWait(Get("UIPayWait"));
    // Stays set until the store answers; OnPurchased and ForgetBuyer take it back.
    GlobalVars::Ads().SetResumeAdOff(true);
    // Comes last, so that the buyer and the current product are in place even if the store answers
    // during the call.
    m_payImplement->Purchase(product.ProductId, product.PayType, "");
}

// One title adds a bonus to each coin pack that wasn't bought before.
PaymentSubItem& PaymentManager::ChooseProduct(PaymentItem& item, PurchaseMethod method) {
    PaymentSubItem* product = item.SubItems.TryGet(method);
    if (product == nullptr) {
        Info("PayingMethod " + std::string(NameOf(method)) + "  in " + item.ItemName + "  is not available!");
        // Taking the first product needs a non-empty map, which Pay has checked.
        product = &(*item.SubItems.begin()).second;
        Info("Change to " + std::string(NameOf(product->PayType)));
    }
    constexpr int FirstWithBonus = 2, LastWithBonus = 6;
    // The bonus and the stored mark go by the pay index less one: index 3 reads "have Bought
    // index2" and takes CoinExtra at 2. The bonus is added to BaseCoins, not to GiveCoins, so that
    // repeated taps don't pile it up.
    const int pack = item.PayIndex - 1;
    if (TitleTraits::Current().HasFirstPackBonus && item.PayIndex >= FirstWithBonus && item.PayIndex <= LastWithBonus &&
        DB::GetInt("have Bought index" + std::to_string(pack)) != 1)
        product->GiveCoins = product->BaseCoins + CustomConfig::CoinExtra.at(static_cast<size_t>(pack));
    return *product;
}

// Whoever no longer waits must find the level going on.
void PaymentManager::StartWait(const std::string& text) {
    constexpr float LongestWait = 60;
    // Giving up clears the current product but leaves the buyer in m_buyCallback. If the purchase
    // still comes, his callback grants the goods, and IsLateFor finds it late because the current
    // product no longer matches.
    const auto giveUp = [] {
        GetInstance().m_currentProduct.clear();
        BackToLevel();
    };
    UIWait& wait = *UIWindowManager::Singleton->GetUIWindow<UIWait>();
    m_wait = wait.StartWait(LongestWait, text, {}, giveUp);
    wait.SetCancelAction(giveUp);
}
void PaymentManager::EndWait() {
    // The number is set to 0 before the box is closed, so a second call does nothing.
    if (const int wait = std::exchange(m_wait, 0)) UIWindowManager::Singleton->GetUIWindow<UIWait>()->EndWait(wait);
}

// Only queues the purchase; the goods come from Update, once IsDue allows it.
void PaymentManager::OnPurchased(const std::string& productId, const std::string& receipt,
                                 const std::string& transactionId) {
    Info("payment productID:" + productId);
    GlobalVars::Ads().SetResumeAdOff(false);
    const PaidProduct paid{productId, receipt, transactionId, engine::Time::SinceStart()};
    // Product and transaction together decide what is the same, so a repeated report is queued
    // once. One that comes after delivery is caught by GrantedPurchases in Deliver.
    if (std::ranges::find(m_purchaseSucceedList, paid) == m_purchaseSucceedList.end())
        m_purchaseSucceedList.push_back(paid);
}

void PaymentManager::OnPurchaseFailed(const std::string& productId, const std::string&) {
    ForgetBuyer(productId);
    Timer::AddDelayFunc(MessageDelay, [] {
        // The level goes on only through the message's callback, whereas a cancellation calls
        // BackToLevel at once.
        UIMessageBox::Show(Get("PurchaseFailed"), true, [] {
            BackToLevel();
            NoteFailure();
        });
    });
}

void PaymentManager::OnPurchaseCanceled(const std::string& productId) {
    ForgetBuyer(productId);
    Timer::AddDelayFunc(MessageDelay, [] { UIMessageBox::Show(Get("PurchaseCancelled"), true); });
    BackToLevel();
    NoteFailure();
}

// Common to failure and cancellation. The answer is counted and the event raised even if another
// product is current by now.
void PaymentManager::ForgetBuyer(const std::string& productId) {
    GlobalVars::Ads().SetResumeAdOff(false);
    CountAnswer(productId);
    if (const PaymentSubItem* product = PaymentCatalogue::GetInstance().GetPaymentItemProductID(productId))
        EconomyEvents::PaymentFailed(product->PayItem->PayIndex);
    // The wait box belongs to the current product, so an answer about an older one must leave it
    // open.
    if (m_currentProduct != productId) return;
    m_currentProduct.clear();
    EndWait();
}

void PaymentManager::CountAnswer(const std::string& productId) {
    const auto buyer = m_buyCallback.find(productId);
    if (buyer != m_buyCallback.end() && --buyer->second.Unanswered <= 0) m_buyCallback.erase(buyer);
}

bool PaymentManager::HasBuyer(const std::string& productId) const {
    const auto found = m_buyCallback.find(productId);
    // An entry alone is not enough: the callback may be empty, or what it was tied to may have
    // ended. Such a purchase falls to GrantByDefault.
    return found != m_buyCallback.end() && found->second.Granted && !found->second.Granted.Ended();
}

// Nobody sees what comes behind a cover. What nobody waits for any more comes when it is in nobody's way.
bool PaymentManager::IsDue(const PaidProduct& paid) const {
    if (GlobalVars::IsLoading) return false;
    // With a buyer, the end of loading is enough. Without one, the login screen and any pop-up
    // must be gone too, and the login settled or waited out.
    return HasBuyer(paid.ProductId) || (GlobalVars::CurAppFlow() != TAppFlow::LoginScreen && PopUpNow() == nullptr &&
                                        IsRecordKnown(engine::Time::SinceStart() - paid.ReportTime));
}

// The player has stopped waiting. Where no box has held him, he has gone on to another window by then, or closed his.
bool PaymentManager::IsLateFor(const std::string& productId) const {
    // Either the player gave up the wait, or he has since asked for another product.
    if (m_currentProduct != productId) return true;
    const auto buyer = m_buyCallback.find(productId);
    return m_wait == 0 && buyer != m_buyCallback.end() && buyer->second.Window != PopUpNow();
}

void PaymentManager::Update() {
    if (m_purchaseSucceedList.empty() || !GlobalVars::InitFinished) return;
    std::vector<PaidProduct> waiting;
    // The list is emptied before the loop, so a report that arrives during a delivery goes into
    // the fresh list and doesn't disturb the iteration.
    for (const PaidProduct& paid : std::exchange(m_purchaseSucceedList, {}))
        if (IsDue(paid))
            engine::Guard("purchase", [&] { Deliver(paid); });
        else
            waiting.push_back(paid);
    // Those still waiting go in front of newer reports, which keeps the order in which they came.
    m_purchaseSucceedList.insert(m_purchaseSucceedList.begin(), waiting.begin(), waiting.end());
}

// Each step has a guard of its own: whatever fails, who has paid gets the goods.
void PaymentManager::Deliver(const PaidProduct& paid) {
    // A transaction granted before, whose completion did not get through, is only completed now,
    // without goods or statistics.
    if (GrantedPurchases::Contains(paid.TransactionId)) return Complete(paid.TransactionId);
    PaymentSubItem* product = PaymentCatalogue::GetInstance().GetPaymentItemProductID(paid.ProductId);
    if (product == nullptr) return engine::Log::Error("a purchase of an unknown product: " + paid.ProductId);
    // Must be asked before the current product is exchanged and the buyer counted off, since the
    // answer depends on both.
    m_isLate = IsLateFor(paid.ProductId);
    // The callbacks find their product through m_currentProduct, so it is lent to this purchase.
    // If B is being paid while a late A arrives, A is current during the grant, B comes back
    // afterwards, and B's wait box stays open.
    const std::string inProgress = std::exchange(m_currentProduct, paid.ProductId);
    if (inProgress == paid.ProductId) EndWait();

    engine::Guard("statistics of a purchase", [&] {
        StatisticsData* statistics = LocalUser::Current.GameStatistics.get();
        if (statistics == nullptr) return;
        statistics->HasPayment = true;
        statistics->PayGetGolds(product->PayItem->PayIndex, product->GiveCoins);
        statistics->MaxPurchase = std::max(statistics->MaxPurchase, product->Price);
    });
    // The callback is copied and the source read before CountAnswer, which may erase the entry
    // that holds them.
    const engine::Call buyer = HasBuyer(paid.ProductId) ? m_buyCallback[paid.ProductId].Granted : engine::Call();
    m_source = buyer ? m_buyCallback[paid.ProductId].Source : LateSource;
    CountAnswer(paid.ProductId);
    engine::Guard("count of a purchase", [&] { CountPurchase(*product, paid.Receipt); });
    // The result of this guard alone decides whether the transaction is recorded; the other steps
    // may fail without holding it back.
    const bool isGranted = engine::Guard("goods of a purchase", [&] { buyer ? buyer() : GrantByDefault(*product); });
    engine::Guard("score of a purchase",
                  [&] { LocalUser::Current.ChangePayScore(PayScores::Buy, static_cast<int>(product->Price)); });
    m_isLate = false;
    // A purchase that was itself the current one leaves none behind.
    m_currentProduct = inProgress == paid.ProductId ? "" : inProgress;
    // Goods that failed are neither recorded nor completed, so the transaction isn't marked as
    // settled.
    if (!isGranted) return;
    // Recorded before Complete, which writes it to storage and only then tells the store.
    GrantedPurchases::Add(paid.TransactionId);
    BackEnd::Current().UploadUserData();
    Complete(paid.TransactionId);
}

void PaymentManager::Complete(const std::string& transactionId) {
    StatisticsData::Save();
    // If the flush fails, the store isn't told. The transaction stays open there, and a new report
    // of it ends at the check at the top of Deliver.
    if (engine::KeyStore::Current().Flush()) m_payImplement->Complete(transactionId);
}

// Runs before the goods are granted, so a callback already sees totals that include this purchase.
void PaymentManager::CountPurchase(const PaymentSubItem& product, const std::string& receipt) {
    constexpr float Never = 0.1f;
    PurchaseInTotal += product.Price;
    ++PurchaseCount;
    PurchaseTime = GlobalVars::TimeNow();
    PurchaseStage = LocalUser::Current.StageAvailableCount;
    const float removesAds = GameEnviroment::Instance().PurchaseRemoveAds;
    // The total is compared after the addition. With a limit of 5, purchases of 1.99 and 3.99
    // reach 5.98, and the second one sets the flag. A limit below 0.1 switches this off.
    if (removesAds >= Never && PurchaseInTotal >= removesAds) GlobalVars::Ads().SetHasBuyRemoveAds(true);
    PaymentSuccessStatistics(receipt);
}

// A registered callback that is still alive comes first, then the coins of a coin pack; anything
// else is handed to the store window as a paid bag.
void PaymentManager::GrantByDefault(const PaymentSubItem& product) {
    const int payIndex = product.PayItem->PayIndex;
    if (const auto known = m_defaultCallBack.find(payIndex); known != m_defaultCallBack.end() && !known->second.Ended())
        return known->second();
    if (product.PayItem->CoinPackage) return OnBuyCoinPackageSuccess();
    UIStore::GrantPaidBag(payIndex);
}

// Needs a current product that is in the catalogue, as the pointer is used unchecked. Deliver
// provides it while the goods are granted.
void PaymentManager::OnBuyCoinPackageSuccess(bool showMessage) {
    const PaymentSubItem& product = *GetCurrentPaymentSubItem();
    AddCoins(product.GiveCoins, m_source, true);
    // The maximum is only ever raised here: a product with 6 changes a maximum of 5, but leaves 6
    // or 8 as it is.
    const bool addsHeart =
        GameEnviroment::Instance().PurchaseExtraHeart && HeartManager::MaxHeartCount < product.AddMaxHeartCount;
    if (addsHeart) HeartManager::MaxHeartCount = product.AddMaxHeartCount;
    if (!showMessage) return;
    const std::string text =
        Get(addsHeart ? "PurchaseSucceedAndAddHeardTo6" : "PurchaseSucceed", {std::to_string(product.GiveCoins)});
    // The message takes the store's place, unless the player has left that meanwhile: what he is at now comes back
    // after it.
    const ModalWindow* const store = m_isLate ? nullptr : PopUpNow();
    // The window is compared by address and not used, because it may have closed during the delay.
    Timer::AddDelayFunc(MessageDelay, engine::Free([text, store] {
                            UIMessageBox::Show(text, store == nullptr || PopUpNow() != store);
                        }));
}
