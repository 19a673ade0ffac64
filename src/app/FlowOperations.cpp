#include "app/FlowOperations.h"

#include "play/GameLogic.h"
#include "ui/UIWindowManager.h"

bool FlowOperations::HasLevel() const {
    return GameLogic::Singleton != nullptr;
}

bool FlowOperations::IsComicVisible() const {
    return UIWindowManager::Singleton != nullptr && UIWindowManager::Singleton->IsVisible("UIComic");
}
