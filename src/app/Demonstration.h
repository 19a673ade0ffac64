// A window with every kind of widget, tween, clip, particle and camera effect, to look at and to tap through.
#pragma once

namespace Demonstration {

void Show();

}  // namespace Demonstration
