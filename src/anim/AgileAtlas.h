// Where the picture of a flying object comes from.
#pragma once

enum class AgileAtlas { GameElement, UISingle, UIBoard, UIActivity, UIRiddle, Object };  // Object: it has none
