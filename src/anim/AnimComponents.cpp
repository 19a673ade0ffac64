#include "anim/AnimComponents.h"

#include "anim/RenderTex.h"
#include "anim/ReplayTweener.h"
#include "anim/SceneMotions.h"
#include "anim/Shakers.h"
#include "anim/UIAgileObject.h"

void RegisterAnimComponents() {
    using engine::Components::Register;
    Register<AutoHeadUp>("AutoHeadUp");
    Register<AutoHide>("AutoHide");
    Register<FrameUpdate>("FrameUpdate");
    Register<LayerMovement>("LayerMovement");
    Register<LightMover>("LightMover");
    Register<MoveWithGravity>("MoveWithGravity");
    Register<RenderTex>("RenderTex");
    Register<ReplayTweener>("ReplayTweener");
    Register<UIAgileObject>("UIAgileObject");
    Register<UICameraShaker>("UICameraShaker");
    Register<UIShaker>("UIShaker");
}
