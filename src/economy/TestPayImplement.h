// A store without a channel, to try out the windows around a purchase: none ever comes to its end.
#pragma once

#include "economy/PayImplement.h"
#include "engine/base/Log.h"

class TestPayImplement : public PayImplement {
public:
    bool IsShowWaitUI() override {
        Log();
        return true;
    }
    void InitPayment() override { Log(); }
    void Purchase(const std::string&, PurchaseMethod, const std::string&) override { Log(); }
    bool CheckSubscribe(const std::string&) override { return true; }
    engine::TimeSpan GetSubcribeLeftTime(const std::string&) override { return engine::TimeSpan::FromSeconds(3600); }
    bool IsFreeTrial(const std::string&) override { return true; }
    PayImplementState GetInitState() override { return PayImplementState::InitSuccess; }

private:
    static void Log() { engine::Log::Info("Paying in test payment"); }
};
