/*
 * Registers the editor's three window classes with the window manager, then hands back a plain
 * Room to start in.
 */
#include "editor/EditorRoom.h"

#include "editor/UIDevelopControl.h"
#include "editor/UIStageEditor.h"
#include "ui/UIWindowManager.h"

std::unique_ptr<Room> StartEditor() {
    UIWindowManager::AddClass<UIDevTipInGame>();
    UIWindowManager::AddClass<UIDevelopControl>();
    UIWindowManager::AddClass<UIStageEditor>();
    return std::make_unique<Room>();
}
