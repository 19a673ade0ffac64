/*
 * Chooses the board for the current kind of level and dresses it with a decoration whose name is
 * the window's name followed by the kind's.
 */
#include "levelui/LevelLook.h"

#include "core/TitleTraits.h"
#include "play/LevelKind.h"
#include "ui/UIWindowManager.h"

const char* LevelLook::Board() {
    return LevelKind::Current().IsHard() ? TitleTraits::Current().HardBoard : "BoardStart";
}

void LevelLook::Decorate(engine::Object board, const std::string& window) {
    // That of another kind may still be there.
    for (const engine::Object child : board.Children())
        if (child.Name().starts_with(window)) child.SetActive(false);
    const std::string kind = LevelKind::Current().Decoration();
    if (kind.empty()) return;
    // A decoration made earlier was only hidden above, so it is found by its name and used again.
    // A new one is made the first time.
    engine::Object decoration = board.Child(window + kind);
    if (!decoration) decoration = UIWindowManager::Singleton->InstancePreb(window + kind, board);
    decoration.SetActive(true);
}
