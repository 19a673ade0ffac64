#include "editor/EditorRoom.h"

#include "editor/UIStageEditor.h"
#include "ui/UIWindowManager.h"

std::unique_ptr<Room> StartEditor() {
    UIWindowManager::AddClass<UIStageEditor>();
    return std::make_unique<Room>();
}
