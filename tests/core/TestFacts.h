// Answers to the questions of low rooms, for tests without the rooms above.
#pragma once

#include <map>

#include "core/BackEnd.h"
#include "core/PlayerFacts.h"
#include "core/PurchaseFacts.h"

// Constructing one makes it the source of answers, through Take. Tests change the fields
// afterwards, and the next question gets the new value.
struct TestPlayer : PlayerFacts {
    TestPlayer() { Take(); }
    int Coins() const override { return CoinCount; }
    int StageAvailableCount() const override { return Stage; }
    StatisticsData* Statistics() const override { return Counters; }
    int HardLevel() const override { return Skill; }
    int PayLevel() const override { return Pay; }
    bool IsInPurchaseTest() const override { return InPurchaseTest; }
    int TestStepChange() const override { return StepChange; }

    int CoinCount = 0, Stage = 1, Skill = 0, Pay = 0, StepChange = 0;
    bool InPurchaseTest = false;
    // Not owned. Null until a test sets it, and Statistics then returns null.
    StatisticsData* Counters = nullptr;
};

// Stands for a player who has bought nothing until a test says otherwise.
struct TestPurchases : PurchaseFacts {
    TestPurchases() { Take(); }
    int Count() const override { return Purchases; }
    float InTotal() const override { return Sum; }

    int Purchases = 0;
    float Sum = 0;
};

// A back end that has sent configuration texts.
struct TestTexts : BackEnd {
    TestTexts() { Take(); }
    std::optional<std::string> DownloadedText(const std::string& name) const override {
        const auto text = Texts.find(name);
        // An unknown name gives nullopt, which differs from a text that is empty. The explicit
        // optional gives both branches a common type.
        return text == Texts.end() ? std::nullopt : std::optional(text->second);
    }

    std::map<std::string, std::string> Texts;
};
