/*
 * Carries settings between the drawn level and the inputs of the editor's window. The constructor
 * makes the inputs and the rows for drops, and RefreshControlls fills them from the level. Typing
 * goes the other way: TakeTyped reads the form into a copy of the level and puts that in place
 * only if nothing in it was refused. While the form fills itself, m_isFilling keeps its own
 * writing from being taken for typing. The check box, the count-down and the item also write
 * straight into the level.
 */
#include "editor/LevelForm.h"

#include "board/GameBlock.h"
#include "board/GameUitil.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "editor/EditorParts.h"
#include "editor/LevelEditor.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Toggle.h"

namespace {

// Ask anew instead of keeping the reference: TakeTyped puts another object in the level's place,
// and the old one is gone.
StageData& LevelInForm() {
    return LevelEditor::Instance->Level();
}

// Where number is null, the input holds no plain integer of StageData, and RefreshControlls fills
// it by a line of its own. That goes for the level's number and the list of star scores.
struct Field {
    const char* name;
    const char* caption;
    int StageData::*number = nullptr;
};
constexpr Field Fields[] = {
    {"LevelInput", "Number"},
    {"StepLimit", "Moves", &StageData::StepLimit},
    {"ColorCount", "Colours", &StageData::ColorCount},
    {"SeedInput", "Seed (0: chance)", &StageData::Seed},
    {"TimeBombSingleSpace", "Moves of a bomb", &StageData::TimeBombCountDown},
    {"ItemBoxType", "Item in boxes", &StageData::RandItemID},
    {"StagePassScore", "Points for stars"},
};

struct DropField {
    const char* name;
    int SpecialEditorDropConfig::*number;
};
// Making, showing and reading the rows all go through this table, so each name has to be that of
// an input in the row SPDrop1.
constexpr DropField DropFields[] = {
    {"Start", &SpecialEditorDropConfig::initNum},         {"Min", &SpecialEditorDropConfig::minCount},
    {"Max", &SpecialEditorDropConfig::maxCount},          {"Space", &SpecialEditorDropConfig::dropSpace},
    {"SpaceCount", &SpecialEditorDropConfig::spaceCount},
};

// The kinds that drop, each with a row.
const std::vector<TSpecialBlock>& Specials() {
    // The order counts: row i of m_specialDrops belongs to kind i here, and ShowDrops and
    // ReadDrops pair them by that index.
    static const std::vector<TSpecialBlock> kinds = [] {
        std::vector<TSpecialBlock> all{TSpecialBlock::Nut};
        all.insert(all.end(), std::begin(GameUitil::SpecialDropPrioritylevel),
                   std::end(GameUitil::SpecialDropPrioritylevel));
        return all;
    }();
    return kinds;
}

}  // namespace

LevelForm::LevelForm(UIWindow& window) : m_window(window), m_boards(window) {
    MakeFields();
    MakeDropRows();
    m_boards.Bind();
}

engine::Ref<engine::TextInput> LevelForm::Input(const std::string& name) const {
    return m_window.GetChildComponent<engine::TextInput>(name);
}
int LevelForm::NumberIn(const std::string& name) const {
    return TypeExtend::ToInt(Input(name)->Text());
}

void LevelForm::MakeFields() {
    const engine::Object fields = m_window.mUIObject.Find("Fields"), targets = m_window.mUIObject.Find("Targets");
    const engine::Object more = m_window.mUIObject.Find("MoreSettings");
    // The inputs have to be there before the handlers further down look them up by name.
    for (const Field& field : Fields) EditorParts::AddField(fields, field.name, field.caption);
    EditorParts::AddPicture(fields, "EditorBox", "UseColorArrayCheck", "", "fixed colours");
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const engine::Object target = EditorParts::AddField(targets, EditorParts::OfTarget(slot, "Input"), "");
        const engine::Object button =
            EditorParts::AddPicture(target, "EditorBrush", "CollectChooseBtn" + std::to_string(slot), "Grid0");
        button.SetLocalPosition({-40, 0, 0});
        const engine::Object icon = button.Find("Picture");
        // With a name for each slot, RefreshCollectImg finds the picture straight from the window.
        icon.SetName(EditorParts::OfTarget(slot, "Describe"));
    }
    EditorParts::Add(more, "EditorButton", "CollectJellyBtn", "All jelly");
    EditorParts::Add(more, "EditorButton", "WeightConfigBtn", "Colour weights");
    const auto take = [this](const std::string&) { TakeTyped(); };
    // These inputs and the targets have the whole form read on each change, since ReadInto checks
    // the settings together.
    for (const char* name : {"StepLimit", "ColorCount", "SeedInput", "StagePassScore"}) Input(name)->SetChange(take);
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        Input(EditorParts::OfTarget(slot, "Input"))->SetChange(take);
    m_window.mUIObject.Get<engine::Toggle>("UseColorArrayCheck")->SetChange([](bool on) {
        // ReadInto doesn't look at the check box, so it writes to the level itself; the copies
        // that TakeTyped makes carry the value on.
        LevelInForm().UseColorArray = on ? 1 : 0;
    });
    // Both count for the pieces that are drawn next.
    Input("TimeBombSingleSpace")->SetChange([](const std::string& text) {
        // If ToInt throws, nothing is assigned and the old count-down stays.
        if (!engine::Guard("count-down", [&] { LevelInForm().TimeBombCountDown = TypeExtend::ToInt(text); }))
            engine::Log::Error("时间炸弹倒计时填写错误! " + text);
    });
    Input("ItemBoxType")->SetChange([](const std::string& text) {
        // An empty text leaves the item as it was, and ReadInto keeps to the same rule.
        if (!text.empty()) LevelInForm().RandItemID = TypeExtend::ToInt(text);
    });
}

// No tool loses it, and whoever leaves is asked. Half a number waits for the rest.
void LevelForm::TakeTyped() const {
    // Filling sets one input after the other. A handler that ran in between would read the rest of
    // the form while it still shows older values.
    if (m_isFilling) return;
    // ReadInto writes field by field and may throw after some of them. Only this copy is then half
    // changed, and it is dropped.
    std::unique_ptr<StageData> level = LevelInForm().CopyWhole();
    try {
        ReadInto(*level);
    } catch (const engine::Error&) {
        return;
    }
    // Takes no snapshot and sets up no board, so typing makes no undo steps.
    LevelEditor::Instance->TakeSettings(std::move(level));
}

void LevelForm::RefreshControlls() {
    m_isFilling = true;
    const StageData& level = LevelInForm();
    Write("LevelInput", LevelKind::Current().Number());
    m_window.GetChildComponent<engine::Label>("FileNameLabel")->SetText(level.fileName);
    for (const Field& field : Fields)
        if (field.number != nullptr) Write(field.name, level.*field.number);
    // Joined by commas, as ReadInto splits them.
    Input("StagePassScore")->SetText(Join(level.StarScore, ","));
    ShowFixedColors();
    ShowDrops();
    RefreshCollectImg(level);
    m_isFilling = false;
}

void LevelForm::ShowFixedColors() const {
    m_window.mUIObject.Get<engine::Toggle>("UseColorArrayCheck")->SetQuietly(LevelInForm().UseColorArray == 1);
}

void LevelForm::RefreshCollectImg(const StageData& level) const {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const TBlockColor color = level.CollectColors[slot];
        // First the count, then the number of the colour: 20 of colour 3 is shown as "20,3", which
        // ReadTargets takes apart again.
        Input(EditorParts::OfTarget(slot, "Input"))
            ->SetText(std::to_string(level.CollectCount[slot]) + "," + std::to_string(ToNumber(color)));
        const auto icon = m_window.GetChildComponent<engine::Sprite>(EditorParts::OfTarget(slot, "Describe"));
        const PieceName picture = GameUitil::CollectColorToIcon(color, false);
        // Hidden where the target has no picture or its count is 0. The sprite is set only while
        // it shows, so an empty picture name is never passed on.
        icon->Owner().SetActive(!picture.Empty() && level.CollectCount[slot] > 0);
        if (icon->Owner().IsActive()) icon->SetSprite("UISingle", picture);
    }
}

void LevelForm::MakeDropRows() {
    constexpr float Width = 60;
    const engine::Object first = m_window.mUIObject.Find("SPDrop1");
    const engine::Vector3 place = first.LocalPosition();
    for (size_t i = 0; i < Specials().size(); ++i) {
        const TSpecialBlock kind = Specials()[i];
        // The window's own row is the first one and the pattern for the others.
        const engine::Object row = i == 0 ? first : first.CloneInPlace();
        row.SetName("SP" + std::string(NameOf(kind)));
        // Counted from the place of the first row, which was read before the loop: row 0 stays
        // there, row 2 stands 120 further right.
        row.SetLocalX(place.x + Width * static_cast<float>(i));
        row.Get<engine::Sprite>("Img")->SetSprite(GameUitil::GetSpecialImgStr(kind));
        UIToolkits::AddChildComponentMouseClick(row, "Img", [this, kind] {
            if (kind == TSpecialBlock::RandomBox) m_boards.ShowRandomBoxes();
            if (kind == TSpecialBlock::Syrup) m_boards.ShowAreas(kind);
        });
        UIToolkits::AddChildComponentMouseClick(row, "LinkBtn", [this, kind] { m_boards.ShowLinks(kind); });
        for (const DropField& field : DropFields)
            row.Get<engine::TextInput>(field.name)->SetChange([this](const std::string&) { TakeTyped(); });
        m_specialDrops.push_back(row);
    }
}

void LevelForm::ShowDrops() const {
    constexpr SpecialEditorDropConfig None;
    for (size_t i = 0; i < m_specialDrops.size(); ++i) {
        const SpecialEditorDropConfig* drop = LevelInForm().GetSpecialDrop(Specials()[i]);
        // A kind that doesn't drop shows zeros, which ReadDrops takes for no drop again as long as
        // it has no links.
        for (const auto& [name, number] : DropFields)
            EditorParts::Write(m_specialDrops[i], name, drop != nullptr ? drop->*number : 0);
    }
}

// A kind without numbers and links doesn't drop.
void LevelForm::ReadDrops(StageData& level) const {
    for (size_t i = 0; i < m_specialDrops.size(); ++i) {
        const TSpecialBlock kind = Specials()[i];
        // A new object each time, so the copy's numbers are never written into a drop that another
        // level may hold.
        auto drop = std::make_shared<SpecialEditorDropConfig>();
        for (const auto& [name, number] : DropFields) (*drop).*number = EditorParts::NumberIn(m_specialDrops[i], name);
        // The links have no input in the row; they come from the boards.
        drop->relation = m_boards.LinksOf(kind);
        // The space count alone doesn't make a drop: with 5 there, zeros in the other four and no
        // links, the kind is removed.
        const bool isEmpty = drop->initNum == 0 && drop->minCount == 0 && drop->maxCount == 0 && drop->dropSpace == 0 &&
                             drop->relation.Empty();
        if (isEmpty)
            level.SpecialDrops.Remove(kind);
        else
            level.SpecialDrops.Set(kind, std::move(drop));
    }
}

void LevelForm::ReadTargets(StageData& level) const {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const std::string& text = Input(EditorParts::OfTarget(slot, "Input"))->Text();
        // An empty input leaves the slot's target as it is.
        if (text.empty()) continue;
        const std::vector<int> numbers = ReadInts(text, ",", Pieces::Filled);
        // Both numbers are needed, so "20" alone throws. The colour is checked before the cast
        // below, which then can't give a value outside the enum's range.
        if (numbers.size() < 2 || numbers[1] < 0 || numbers[1] >= ToNumber(TBlockColor::MaxCount))
            throw engine::Error("not a target: " + text);
        level.CollectCount[slot] = numbers[0];
        level.CollectColors[slot] = static_cast<TBlockColor>(numbers[1]);
    }
    // Stands after the loop, when each slot has its count and colour.
    level.CountNutTargets();
}

void LevelForm::ReadInto(StageData& level) const {
    for (const Field& field : Fields)
        if (field.number != nullptr &&
            !(std::string_view(field.name) == "ItemBoxType" && Input(field.name)->Text().empty()))
            level.*field.number = NumberIn(field.name);
    // Both limits are allowed themselves. The plain numbers are already written when this throws,
    // so the level passed in should be one that can be dropped.
    if (level.ColorCount < StageData::FewestColors || level.ColorCount > StageData::DefaultColorCount)
        throw engine::Error("a level can't have so many colours: " + std::to_string(level.ColorCount));
    // Keeps the second limit equal to the one that was typed.
    level.ConstStepLimit = level.StepLimit;
    ReadDrops(level);
    const std::vector<int> stars = ReadInts(Input("StagePassScore")->Text(), ",", Pieces::Filled);
    // There have to be exactly as many scores as StarScore has places; with more, the copy below
    // would write past its end.
    if (stars.size() != level.StarScore.size()) throw engine::Error("过关分数配置错误！");
    std::ranges::copy(stars, level.StarScore.begin());
    ReadTargets(level);
}
