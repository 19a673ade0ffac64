/*
 * Registers the components and windows of this room in a single call. It keeps no state of its
 * own: components go to engine::Components as a type with a string, windows to UIWindowManager as
 * a type alone. Nothing here registers itself, so the call has to come before a template that
 * names one of these components is read.
 */
#include "ui/RegisterParts.h"

#include "ui/ButtonFeel.h"
#include "ui/CountDownLabel.h"
#include "ui/FramedSprite.h"
#include "ui/LabelStyles.h"
#include "ui/LayoutParts.h"
#include "ui/LoadingAnim.h"
#include "ui/MeshAtlas.h"
#include "ui/NumberDrawer.h"
#include "ui/PressReceiver.h"
#include "ui/ScrollingList.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIInGameNotice.h"
#include "ui/UILoading.h"
#include "ui/UIMask.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWait.h"
#include "ui/UIWindowManager.h"
#include "ui/WindowHelper.h"

void RegisterUIParts() {
    using namespace engine::Components;
    // Each string equals the name of its class. Templates refer to the string, so renaming a class
    // is harmless to them only while its string stays. Class templates such as NumberDisplay enter
    // through their named subclasses, here NumberDrawer and NumberDrawer3D.
    Register<AdaptationBackground>("AdaptationBackground");
    Register<BesideScreen>("BesideScreen");
    Register<ButtonFeel>("ButtonFeel");
    Register<CountDownLabel>("CountDownLabel");
    Register<FittedBoard>("FittedBoard");
    Register<FractionNumber3D>("FractionNumber3D");
    Register<FractionNumber>("FractionNumber");
    Register<Framed3DAtlasSprite>("Framed3DAtlasSprite");
    Register<FramedSprite>("FramedSprite");
    Register<HideByChinese>("HideByChinese");
    Register<HideByEnglish>("HideByEnglish");
    Register<LabelColor>("LabelColor");
    Register<LabelFont2Localize>("LabelFont2Localize");
    Register<LabelFont3Localize>("LabelFont3Localize");
    Register<LabelFont5Localize>("LabelFont5Localize");
    Register<LabelLocalizeStyle>("LabelLocalizeStyle");
    Register<LoadingAnim>("LoadingAnim");
    Register<LoadingConnector>("LoadingConnector");
    Register<LoadingTips>("LoadingTips");
    Register<MeshAtlas>("MeshAtlas");
    Register<NumberDrawer3D>("NumberDrawer3D");
    Register<NumberDrawer>("NumberDrawer");
    Register<PressReceiver>("PressReceiver");
    Register<ScrollingList>("ScrollingList");
    Register<ShowAnimUIEffect>("ShowAnimUIEffect");
    Register<ShowSimpleUIEffect>("ShowSimpleUIEffect");
    Register<SkinOffset>("SkinOffset");
    Register<StageNumber3D>("StageNumber3D");
    Register<StageNumber>("StageNumber");
    Register<TimeNumber3D>("TimeNumber3D");
    Register<TimeNumber>("TimeNumber");
    Register<UIGroupTransform>("UIGroupTransform");
    Register<UILabelImgBoder>("UILabelImgBoder");
    Register<UILabelImgShadow>("UILabelImgShadow");
    Register<UILocalizeMeshAtlas>("UILocalizeMeshAtlas");
    Register<UILocalizeSprite>("UILocalizeSprite");
    Register<UniIcon>("UniIcon");

    // Windows are added without a string, so they are told apart by their type. A new window of
    // this room needs a line here and its header above.
    UIWindowManager::AddClass<UIInGameNotice>();
    UIWindowManager::AddClass<UILoading>();
    UIWindowManager::AddClass<UIMask>();
    UIWindowManager::AddClass<UIMessageBox>();
    UIWindowManager::AddClass<UIWait>();
}
