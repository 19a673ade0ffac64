#include "editor/LevelForm.h"

#include "board/BoardGeometry.h"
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
constexpr DropField DropFields[] = {
    {"Start", &SpecialEditorDropConfig::initNum},         {"Min", &SpecialEditorDropConfig::minCount},
    {"Max", &SpecialEditorDropConfig::maxCount},          {"Space", &SpecialEditorDropConfig::dropSpace},
    {"SpaceCount", &SpecialEditorDropConfig::spaceCount},
};

// The kinds that drop, each with a row.
const std::vector<TSpecialBlock>& Specials() {
    static const std::vector<TSpecialBlock> kinds = [] {
        std::vector<TSpecialBlock> all{TSpecialBlock::Nut};
        all.insert(all.end(), std::begin(GameUitil::SpecialDropPrioritylevel),
                   std::end(GameUitil::SpecialDropPrioritylevel));
        return all;
    }();
    return kinds;
}

// What has no picture for the head is none: nothing on the board counts toward most of these.
bool CanBeTarget(TBlockColor kind) {
    return !GameUitil::CollectColorToIcon(kind, false).Empty();
}

template <typename Action>
void ForTargets(const Action& action) {
    int place = 0;
    for (int color = 1; color < ToNumber(TBlockColor::MaxCount); ++color)
        if (CanBeTarget(static_cast<TBlockColor>(color))) action(static_cast<TBlockColor>(color), place++);
}

StageData& Level() {
    return LevelEditor::Instance->Level();
}

// The row of that name beside the first one, which is its template.
engine::Object RowNamed(engine::Object first, const std::string& name) {
    const engine::Object found = first.Parent().Child(name);
    if (found) return found;
    const engine::Object row = first.CloneInPlace();
    row.SetName(name);
    return row;
}

int NumberOf(engine::Object row, const char* input) {
    return TypeExtend::ToInt(row.Get<engine::TextInput>(input)->Text());
}
void WriteNumber(engine::Object row, const char* input, int number) {
    row.Get<engine::TextInput>(input)->SetText(std::to_string(number));
}

// The number behind the name of a row; none for another object.
std::optional<int> RowNumber(engine::Object row, std::string_view prefix) {
    const std::string& name = row.Name();
    const bool isRow = name.starts_with(prefix) && name.find_first_of("0123456789") == prefix.size();
    if (!isRow) return std::nullopt;
    return TypeExtend::ToInt(name.substr(prefix.size()));
}

std::string Slot(int slot, const char* part) {
    return "Collects" + std::to_string(slot) + part;
}

}  // namespace

LevelForm::LevelForm(UIWindow& window) : m_window(window) {
    MakeFields();
    MakeDropRows();
    BindRandomBoxes();
    BindAreas();
    BindLinks();
    BindTargets();
    BindColorWeight();
}

engine::Ref<engine::TextInput> LevelForm::Input(const std::string& name) const {
    return m_window.GetChildComponent<engine::TextInput>(name);
}
int LevelForm::NumberIn(const std::string& name) const {
    return TypeExtend::ToInt(Input(name)->Text());
}

void LevelForm::ShowBoard(const char* name, bool isShown, bool hasDimmer) const {
    if (hasDimmer) m_window.mUIObject.Find("Dark").SetActive(isShown);
    m_window.mUIObject.Find(name).SetActive(isShown);
}

void LevelForm::MakeFields() {
    const engine::Object fields = m_window.mUIObject.Find("Fields"), targets = m_window.mUIObject.Find("Targets");
    const engine::Object more = m_window.mUIObject.Find("MoreSettings");
    for (const Field& field : Fields) EditorParts::AddField(fields, field.name, field.caption);
    EditorParts::AddPicture(fields, "EditorBox", "UseColorArrayCheck", "", "fixed colours");
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const engine::Object target = EditorParts::AddField(targets, Slot(slot, "Input"), "");
        const engine::Object button =
            EditorParts::AddPicture(target, "EditorBrush", "CollectChooseBtn" + std::to_string(slot), "Grid0");
        button.SetLocalPosition({-40, 0, 0});
        const engine::Object icon = button.Find("Picture");
        icon.SetName(Slot(slot, "Describe"));
    }
    EditorParts::Add(more, "EditorButton", "CollectJellyBtn", "All jelly");
    EditorParts::Add(more, "EditorButton", "WeightConfigBtn", "Colour weights");
    const auto take = [this](const std::string&) { TakeTyped(); };
    for (const char* name : {"StepLimit", "ColorCount", "SeedInput", "StagePassScore"}) Input(name)->SetChange(take);
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) Input(Slot(slot, "Input"))->SetChange(take);
    m_window.mUIObject.Get<engine::Toggle>("UseColorArrayCheck")->SetChange([this](bool) { TakeTyped(); });
    // Both count for the pieces that are drawn next.
    Input("TimeBombSingleSpace")->SetChange([](const std::string& text) {
        if (!engine::Guard("count-down", [&] { Level().TimeBombCountDown = TypeExtend::ToInt(text); }))
            engine::Log::Error("时间炸弹倒计时填写错误! " + text);
    });
    Input("ItemBoxType")->SetChange([](const std::string& text) {
        if (!text.empty()) Level().RandItemID = TypeExtend::ToInt(text);
    });
}

// No tool loses it, and whoever leaves is asked. Half a number waits for the rest.
void LevelForm::TakeTyped() const {
    if (m_isFilling) return;
    std::unique_ptr<StageData> level = Level().CopyWhole();
    try {
        ReadInto(*level);
    } catch (const engine::Error&) {
        return;
    }
    LevelEditor::Instance->TakeSettings(std::move(level));
}

void LevelForm::RefreshControlls() {
    m_isFilling = true;
    const StageData& level = Level();
    Write("LevelInput", LevelKind::Current().Number());
    m_window.GetChildComponent<engine::Label>("FileNameLabel")->SetText(level.fileName);
    for (const Field& field : Fields)
        if (field.number != nullptr) Write(field.name, level.*field.number);
    Input("StagePassScore")->SetText(Join(level.StarScore, ","));
    m_window.mUIObject.Get<engine::Toggle>("UseColorArrayCheck")->SetQuietly(level.UseColorArray == 1);
    ShowDrops();
    RefreshCollectImg(level);
    m_isFilling = false;
}

void LevelForm::RefreshCollectImg(const StageData& level) const {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const TBlockColor color = level.CollectColors[slot];
        Input(Slot(slot, "Input"))
            ->SetText(std::to_string(level.CollectCount[slot]) + "," + std::to_string(ToNumber(color)));
        const auto icon = m_window.GetChildComponent<engine::Sprite>(Slot(slot, "Describe"));
        const PieceName picture = GameUitil::CollectColorToIcon(color, false);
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
        const engine::Object row = i == 0 ? first : first.CloneInPlace();
        row.SetName("SP" + std::string(NameOf(kind)));
        row.SetLocalX(place.x + Width * static_cast<float>(i));
        row.Get<engine::Sprite>("Img")->SetSprite(GameUitil::GetSpecialImgStr(kind));
        UIToolkits::AddChildComponentMouseClick(row, "Img", [this, kind] {
            m_currentSelectSpecial = kind;
            if (kind == TSpecialBlock::RandomBox) ShowRandomBoxes();
            if (kind == TSpecialBlock::Syrup) ShowAreas();
        });
        UIToolkits::AddChildComponentMouseClick(row, "LinkBtn", [this, kind] {
            m_currentSelectSpecial = kind;
            ShowDropLinkBoard();
        });
        for (const DropField& field : DropFields)
            row.Get<engine::TextInput>(field.name)->SetChange([this](const std::string&) { TakeTyped(); });
        m_specialDrops.push_back(row);
    }
}

void LevelForm::ShowDrops() const {
    constexpr SpecialEditorDropConfig None;
    for (size_t i = 0; i < m_specialDrops.size(); ++i) {
        const SpecialEditorDropConfig* drop = Level().GetSpecialDrop(Specials()[i]);
        for (const auto& [name, number] : DropFields)
            WriteNumber(m_specialDrops[i], name, drop != nullptr ? drop->*number : 0);
    }
}

void LevelForm::TakeLinks() {
    m_tmpRelation.fill({});
    for (const auto& [kind, drop] : Level().SpecialDrops) m_tmpRelation[ToNumber(kind)] = drop->relation;
}

// A kind without numbers and links doesn't drop.
void LevelForm::ReadDrops(StageData& level) const {
    for (size_t i = 0; i < m_specialDrops.size(); ++i) {
        const TSpecialBlock kind = Specials()[i];
        auto drop = std::make_shared<SpecialEditorDropConfig>();
        for (const auto& [name, number] : DropFields) (*drop).*number = NumberOf(m_specialDrops[i], name);
        drop->relation = m_tmpRelation[ToNumber(kind)];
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
        const std::string& text = Input(Slot(slot, "Input"))->Text();
        if (text.empty()) continue;
        const std::vector<int> numbers = ReadInts(text, ",", Pieces::Filled);
        if (numbers.size() < 2 || numbers[1] < 0 || numbers[1] >= ToNumber(TBlockColor::MaxCount))
            throw engine::Error("not a target: " + text);
        level.CollectCount[slot] = numbers[0];
        level.CollectColors[slot] = static_cast<TBlockColor>(numbers[1]);
    }
    level.CountNutTargets();
}

void LevelForm::ReadInto(StageData& level) const {
    for (const Field& field : Fields)
        if (field.number != nullptr &&
            !(std::string_view(field.name) == "ItemBoxType" && Input(field.name)->Text().empty()))
            level.*field.number = NumberIn(field.name);
    if (level.ColorCount < StageData::FewestColors || level.ColorCount > StageData::DefaultColorCount)
        throw engine::Error("a level can't have so many colours: " + std::to_string(level.ColorCount));
    level.ConstStepLimit = level.StepLimit;
    ReadDrops(level);
    const std::vector<int> stars = ReadInts(Input("StagePassScore")->Text(), ",", Pieces::Filled);
    if (stars.size() != level.StarScore.size()) throw engine::Error("过关分数配置错误！");
    std::ranges::copy(stars, level.StarScore.begin());
    level.UseColorArray = m_window.mUIObject.Get<engine::Toggle>("UseColorArrayCheck")->IsOn() ? 1 : 0;
    ReadTargets(level);
}

void LevelForm::BindRandomBoxes() {
    m_window.AddButtonClick("RandomBoxOKBtn", [this] {
        std::vector<int> outcomes;
        int total = 0;
        for (const engine::Object row : m_window.mUIObject.Find("RandomBoxBoard").Children()) {
            const std::optional<int> outcome = RowNumber(row, "Random");
            if (!outcome) continue;
            const int weight = NumberOf(row, "Num");
            outcomes.insert(outcomes.end(), {*outcome, weight});
            total += weight;
        }
        ShowBoard("RandomBoxBoard", false);
        Level().RandBoxConfig = total == 0 ? std::nullopt : std::optional(outcomes);
    });
}

void LevelForm::ShowRandomBoxes() const {
    ShowBoard("RandomBoxBoard", true);
    const auto& outcomes = Level().RandBoxConfig;
    for (const engine::Object row : m_window.mUIObject.Find("RandomBoxBoard").Children()) {
        const std::optional<int> outcome = RowNumber(row, "Random");
        if (!outcome) continue;
        int weight = 0;
        for (size_t i = 0; outcomes && i + 1 < outcomes->size(); i += 2)
            if ((*outcomes)[i] == *outcome) weight = (*outcomes)[i + 1];
        WriteNumber(row, "Num", weight);
    }
}

// The first element with an action holds.
void LevelForm::BindAreas() {
    m_window.AddButtonClick("AreaGenBoardOKBtn", [this] {
        ShowBoard("AreaGenBoard", false);
        const TSpecialBlock kind = std::exchange(m_currentSelectSpecial, TSpecialBlock::Normal);
        if (kind == TSpecialBlock::Normal) return;
        Level().SpecialAreaGenTypes.Remove(kind);
        for (const engine::Object row : m_window.mUIObject.Find("AreaGenBoard").Children()) {
            const std::optional<int> element = RowNumber(row, "Random");
            if (!element || NumberOf(row, "ActionType") < 1) continue;
            Level().SpecialAreaGenTypes.Set(
                kind, std::make_shared<AreaGenConfig>(
                          AreaGenConfig{*element + 1, NumberOf(row, "ActionType"), NumberOf(row, "Arange")}));
            return;
        }
    });
}

void LevelForm::ShowAreas() const {
    ShowBoard("AreaGenBoard", true);
    const auto* found = Level().SpecialAreaGenTypes.TryGet(m_currentSelectSpecial);
    for (const engine::Object row : m_window.mUIObject.Find("AreaGenBoard").Children()) {
        const std::optional<int> element = RowNumber(row, "Random");
        if (!element) continue;
        const bool isIt = found != nullptr && (*found)->elementType == *element + 1;
        WriteNumber(row, "ActionType", isIt ? (*found)->actionType : 0);
        WriteNumber(row, "Arange", isIt ? (*found)->range : 0);
    }
}

void LevelForm::BindLinks() {
    m_window.AddButtonClick("LinkDropBoardOKBtn", [this] {
        Links links;
        for (const engine::Object row : m_window.mUIObject.Find("LinkDropBoard").Children()) {
            const std::optional<int> color = RowNumber(row, "LinkItem");
            if (!color) continue;
            const int destroyed = NumberOf(row, "DestoryNum"), left = NumberOf(row, "LeftNum");
            if (destroyed >= 1 || left >= 1) links.Add(static_cast<TBlockColor>(*color), {destroyed, left});
        }
        m_tmpRelation[ToNumber(m_currentSelectSpecial)] = std::move(links);
        ShowBoard("LinkDropBoard", false, false);
    });
}

void LevelForm::ShowDropLinkBoard() {
    constexpr float Width = 60;
    constexpr int PerLine = 16;
    constexpr float Height = 112;
    ShowBoard("LinkDropBoard", true, false);
    const engine::Object first = m_window.mUIObject.Find("LinkItem1");
    const engine::Vector3 place = first.LocalPosition();
    const Links& links = m_tmpRelation[ToNumber(m_currentSelectSpecial)];
    ForTargets([&](TBlockColor color, int index) {
        const engine::Object row = RowNamed(first, "LinkItem" + std::to_string(ToNumber(color)));
        row.SetLocalPosition({place.x + Width * static_cast<float>(index % PerLine),
                              place.y - Height * static_cast<float>(index / PerLine), 0});
        row.Get<engine::Sprite>("Img")->SetSprite(GameUitil::CollectColorToIcon(color, false));
        const auto* link = links.TryGet(color);
        WriteNumber(row, "DestoryNum", link != nullptr ? link->destoryCount : 0);
        WriteNumber(row, "LeftNum", link != nullptr ? link->leftCount : 0);
    });
}

void LevelForm::BindTargets() {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        m_window.AddButtonClick("CollectChooseBtn" + std::to_string(slot), [this, slot] {
            m_selectIndex = slot;
            ShowCollectSelector();
        });
    m_window.AddButtonClick("TargetSelectBtn", [this] { TakeTarget(); });
    m_window.AddButtonClick("CollectJellyBtn", [this] { CollectJelly(); });
}

void LevelForm::ShowCollectSelector() {
    constexpr int PerLine = 6;
    constexpr float Width = 80, Height = 42;
    ShowBoard("TargetSelect", true);
    m_select = TBlockColor::None;
    m_selectNum = 0;
    const engine::Object first = m_window.mUIObject.Find("BlockType1");
    const engine::Vector3 place = first.LocalPosition();
    ForTargets([&](TBlockColor color, int index) {
        const engine::Object button = RowNamed(first, "BlockType" + std::to_string(ToNumber(color)));
        button.SetLocalPosition({place.x + Width * static_cast<float>(index % PerLine),
                                 place.y - Height * static_cast<float>(index / PerLine), 0});
        button.Get<engine::Sprite>("Picture")->SetSprite(GameUitil::CollectColorToIcon(color, false));
        const auto box = button.GetBelow<engine::Toggle>();
        const auto count = button.Get<engine::TextInput>("Num");
        box->SetQuietly(false);
        count->SetText(std::to_string(LevelEditor::Instance->GetBlockTypeCount(color)));
        box->SetChange([this, color, count](bool on) {
            m_select = on ? color : TBlockColor::None;
            m_selectNum = on ? TypeExtend::ToInt(count->Text()) : 0;
        });
        count->SetChange([this, box](const std::string& text) {
            if (box->IsOn() && !text.empty()) m_selectNum = TypeExtend::ToInt(text);
        });
    });
}

void LevelForm::TakeTarget() {
    ShowBoard("TargetSelect", false);
    const int slot = std::exchange(m_selectIndex, -1);
    if (m_select == TBlockColor::None || slot < 0) return;
    Input(Slot(slot, "Input"))->SetText(std::to_string(m_selectNum) + "," + std::to_string(ToNumber(m_select)));
    const auto icon = m_window.GetChildComponent<engine::Sprite>(Slot(slot, "Describe"));
    icon->Owner().SetActive(true);
    icon->SetSprite("UISingle", GameUitil::CollectColorToIcon(m_select, false));
}

// In the first slot that is free.
void LevelForm::CollectJelly() const {
    Level().RefreshJellyCount();
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const auto input = Input(Slot(slot, "Input"));
        if (!input->Text().starts_with("0")) continue;
        if (Level().JellyCount >= 1)
            input->SetText(std::to_string(Level().JellyCount) + "," + std::to_string(ToNumber(TBlockColor::Jelly)) +
                           ",0");
        return;
    }
}

void LevelForm::BindColorWeight() {
    m_window.AddButtonClick("WeightConfigBtn", [this] { ShowColorWeight(); });
    m_window.AddButtonClick("WeightResetBtn", [this] {
        for (int color = 1; color <= BoardGeometry::TotalColorCount; ++color)
            Write("WeightInput" + std::to_string(color), 0);
    });
    m_window.AddButtonClick("WeightCloseBtn", [this] {
        std::vector<TBlockColor> weights;
        for (int color = 1; color <= BoardGeometry::TotalColorCount; ++color)
            weights.insert(weights.end(), std::max(NumberIn("WeightInput" + std::to_string(color)), 0),
                           static_cast<TBlockColor>(color));
        Level().colorWeight = std::move(weights);
        ShowBoard("PanelWeight", false);
    });
}

void LevelForm::ShowColorWeight() const {
    ShowBoard("PanelWeight", true);
    for (int color = 1; color <= BoardGeometry::TotalColorCount; ++color) {
        const bool isUsed = color <= Level().ColorCount;
        Write("WeightInput" + std::to_string(color),
              isUsed ? std::ranges::count(Level().colorWeight, static_cast<TBlockColor>(color)) : 0);
        m_window.mUIObject.Find("Weight" + std::to_string(color)).SetActive(isUsed);
    }
}
