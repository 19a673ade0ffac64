// The game's tables: their files, rows and look-ups.
#include "core/BaseApplication.h"
#include "core/ConfigOperator.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/TextValues.h"

namespace {

using Row = std::vector<std::string>;

std::vector<Row> ReadRows(const std::string& text) {
    return ConfigOperator::ReadTextTable(text, {"\t", " "});
}

// The fields of a row by number; a missing one throws.
const std::string& Text(const Row& row, size_t field) {
    if (field >= row.size()) throw engine::Error("the row of " + row[0] + " has no field " + std::to_string(field));
    return row[field];
}
int Int(const Row& row, size_t field) {
    return ReadInt(Text(row, field));
}
float Float(const Row& row, size_t field) {
    return TypeExtend::ToSingle(Text(row, field));
}
bool Flag(const Row& row, size_t field) {
    return Int(row, field) > 0;
}

// Empties the table and fills it row by row, unless there is no text.
template <typename Table, typename AddRow>
void ReplaceByFile(const char* name, Table& table, const AddRow& addRow) {
    const std::string text = ResourceManager::LoadTextFile(name);
    if (text.empty()) return;
    table.Clear();
    for (const Row& row : ReadRows(text)) addRow(row);
}

template <typename Signal>
void LoadScores(const char* name, engine::OrderedMap<Signal, ScoreItem>& scores) {
    ReplaceByFile(name, scores, [&](const Row& row) {
        ScoreItem item;
        item.val = Float(row, 2);
        if (row.size() > 3) item.valWhenRepeat = Float(row, 3);
        scores.Add(static_cast<Signal>(Int(row, 0)), item);
    });
}

// "5:2/12:1": items and their counts.
engine::OrderedMap<PurchasedItem, int> ReadPiggyReward(const std::string& text) {
    engine::OrderedMap<PurchasedItem, int> items;
    for (std::string_view entry : Split(text, "/", Pieces::All)) {
        const std::vector<int> numbers = ReadInts(entry, ":", Pieces::All);
        items.Add(static_cast<PurchasedItem>(numbers.at(0)), numbers.at(1));
    }
    return items;
}

Position ReadPair(const std::string& text) {
    const std::vector<int> numbers = ReadInts(text, ",", Pieces::All);
    return {numbers.at(0), numbers.at(1)};
}

GiftBag ReadGiftBag(const Row& row) {
    GiftBag bag;
    bag.Id = Int(row, 0);
    bag.PayIndex = Int(row, 1);
    bag.Name = WithBlanks(Text(row, 2));
    bag.IsOpen = Flag(row, 3);
    bag.Price = Float(row, 4);
    bag.PayPrice = Float(row, 5);
    bag.Rewards = CapsConfig::TranslateStrToRewards(Text(row, 6));
    bag.type = Int(row, 7);
    bag.BuyCount = Int(row, 8);
    bag.Order = Int(row, 9);
    bag.PayType = Int(row, 10);
    bag.ShowInStore = Flag(row, 11);
    bag.ImgBg = Text(row, 12);
    return bag;
}

GameItem ReadItem(const Row& row) {
    GameItem item;
    item.Item = static_cast<PurchasedItem>(Int(row, 0));
    item.IsStore = Flag(row, 2);
    item.StoreOrder = Int(row, 3);
    item.UseInBag = Flag(row, 4);
    item.BagOrder = Int(row, 5);
    item.Price = Int(row, 6);
    item.UnLockStage = Int(row, 7);
    item.UnLockNum = Int(row, 8);
    return item;
}

BigGridData ReadBigGrid(const Row& row) {
    BigGridData grid;
    grid.ID = Int(row, 0);
    const std::vector<std::string_view> cells = Split(Text(row, 1), ",|", Pieces::All);
    for (size_t i = 0; i + 1 < cells.size(); i += 2)
        grid.PositionArray.emplace_back(ReadInt(cells[i]), ReadInt(cells[i + 1]));
    grid.SpriteName = Text(row, 2);
    grid.Strenth = Int(row, 3);
    grid.SpriteSize = ReadPair(Text(row, 4));
    grid.SpriteOffset = ReadPair(Text(row, 5));
    grid.EditImg = Text(row, 6);
    return grid;
}

// None of these may touch a table that is in use: they run on background threads.

std::vector<GiftBag> ParseGiftBags(const std::string& text) {
    std::vector<GiftBag> bags;
    for (const Row& row : ReadRows(text)) engine::Guard("a row of GiftBag", [&] { bags.push_back(ReadGiftBag(row)); });
    return bags;
}

// The item's number is its place in the table, so one bad row would give every later item the wrong price.
std::vector<GameItem> ParseItems(const std::string& text) {
    std::vector<GameItem> items;
    for (const Row& row : ReadRows(text)) {
        items.push_back(ReadItem(row));
        if (static_cast<size_t>(items.back().Item) + 1 != items.size())
            throw engine::Error("the items are out of order at " + row[0]);
    }
    return items;
}

engine::OrderedMap<int, BigGridData> ParseBigGrids(const std::string& text) {
    engine::OrderedMap<int, BigGridData> grids;
    for (const Row& row : ReadRows(text))
        engine::Guard("a row of BigGrids", [&] {
            BigGridData grid = ReadBigGrid(row);
            grids.Add(grid.ID, std::move(grid));
        });
    return grids;
}

// Parses a text in the background and hands the table over on the main thread. A text that can't be parsed is logged,
// and nothing is handed over. Of two loads of one table at the same time the later one counts.
template <typename Table>
void LoadInBackground(const char* name, Table (*parse)(const std::string&), std::function<void(Table&&)> replace,
                      std::function<void()> completed = {}) {
    static int lastLoad = 0;
    const int load = ++lastLoad;
    auto table = std::make_shared<std::optional<Table>>();
    BaseApplication::RunAsync(
        [=, text = ResourceManager::LoadTextFile(name)] { engine::Guard(name, [&] { *table = parse(text); }); },
        engine::Free([=] {
            if (*table && load == lastLoad) replace(std::move(**table));
            if (completed) completed();
        }));
}

// The template before or after another, in the order of the file.
std::optional<BigGridData> Neighbour(int num, int step) {
    if (!CapsConfig::Instance) return std::nullopt;
    std::vector<const BigGridData*> grids;
    int place = -1;
    for (const auto& [id, grid] : CapsConfig::Instance->m_bigGridDataMap) {
        if (id == num) place = static_cast<int>(grids.size());
        grids.push_back(&grid);
    }
    const int neighbour = place + step;
    if (place < 0 || neighbour < 0 || neighbour >= static_cast<int>(grids.size())) return std::nullopt;
    return *grids[neighbour];
}

}  // namespace

void CapsConfig::LoadLevelMap() {
    ReplaceByFile("LevelMap", LevelMap, [this](const Row& row) {
        const std::string& fileName = Text(row, 1);
        try {
            LevelMap.Add(row[0], {fileName, row.size() > 2 ? Int(row, 2) : 0});
        } catch (const std::exception&) {
            engine::Log::Error("LevelMap Error:" + row[0] + " " + fileName + " ");
        }
    });
}

void CapsConfig::LoadFailedTime() {
    ReplaceByFile("FailedTimesMap", FaiedTimesMap,
                  [this](const Row& row) { FaiedTimesMap.Add(Int(row, 0), Float(row, 1)); });
}

void CapsConfig::LoadHardScores() {
    LoadScores("HardScores", HardScoresMap);
}
void CapsConfig::LoadPayScores() {
    LoadScores("PayScores", PayScoresMap);
}

void CapsConfig::LoadVIPRewardsMap() {
    ReplaceByFile("VipRewards", VipRewardsMap,
                  [this](const Row& row) { VipRewardsMap.Add(Int(row, 0), TranslateStrToRewards(Text(row, 1))); });
}

void CapsConfig::LoadPiggyConfig() {
    ReplaceByFile("PiggyConfig", PiggyConfigMap, [this](const Row& row) {
        PiggyData piggy;
        piggy.id = Int(row, 0);
        piggy.openLevel = Int(row, 1);
        piggy.minOpenCoin = Int(row, 2);
        piggy.maxCoin = Int(row, 3);
        piggy.unFullReward = ReadPiggyReward(Text(row, 4));
        piggy.fullReward = ReadPiggyReward(Text(row, 5));
        piggy.stars = Int(row, 6);
        piggy.price = Float(row, 7);
        piggy.timeLimit = Int(row, 8);
        PiggyConfigMap.Add(static_cast<PiggyType>(piggy.id), std::move(piggy));
    });
}

void CapsConfig::LoadBlockerDatas() {
    Blockers.clear();
    MapBlockers.Clear();
    for (const Row& row : ReadRows(ResourceManager::LoadTextFile("Blocker"))) {
        std::string area = row[0];
        for (size_t at = area.find("Map"); at != std::string::npos; at = area.find("Map")) area.erase(at, 3);
        const BlockerData blocker{ReadInt(area) - 1, Int(row, 1), Int(row, 2), Int(row, 3)};
        Blockers.push_back(blocker);
        MapBlockers[blocker.MapIndex].push_back(blocker);
    }
}

void CapsConfig::LoadGameDifficultys() {
    GameDifficultys.clear();
    for (const Row& row : ReadRows(ResourceManager::LoadTextFile("GameDifficulty"))) {
        const std::vector<int> levels = ReadInts(row[0], "-", Pieces::All);
        for (std::string_view entry : Split(Text(row, 1), "|", Pieces::All)) {
            const std::vector<int> numbers = ReadInts(entry, ",", Pieces::All);
            GameDifficultys.push_back({levels.at(0), levels.at(1), numbers.at(0), static_cast<float>(numbers.at(1))});
        }
    }
}

void CapsConfig::LoadHardLevel() {
    HardStages.clear();
    for (const Row& row : ReadRows(ResourceManager::LoadTextFile("HardLevel")))
        HardStages.push_back({Int(row, 0), TranslateStrToRewards(Text(row, 1))});
}

void CapsConfig::LoadAreaTips() {
    AreaTips.clear();
    for (const Row& row : ReadRows(ResourceManager::LoadTextFile("AreaTip")))
        AreaTips.push_back({Int(row, 0), Text(row, 1), WithBlanks(Text(row, 2))});
}

void CapsConfig::LoadItemPacks() {
    GameItemPacks.clear();
    LoadConfigFile("ItemPacks", [](const Row& row) {
        GameItemPacks.push_back({Int(row, 2), Float(row, 3), Int(row, 4), TranslateStrToRewards(Text(row, 5))});
    });
}

void CapsConfig::LoadOldGiftBag(std::function<void()> completed) {
    LoadInBackground<std::vector<GiftBag>>(
        "GiftBag", &ParseGiftBags, [](std::vector<GiftBag>&& bags) { GiftBags = std::move(bags); },
        std::move(completed));
}

void CapsConfig::LoadItems() {
    LoadInBackground<std::vector<GameItem>>("Items", &ParseItems,
                                            [](std::vector<GameItem>&& items) { GameItems = std::move(items); });
}

void CapsConfig::LoadBigGridsData() {
    LoadInBackground<engine::OrderedMap<int, BigGridData>>("BigGrids", &ParseBigGrids,
                                                           [](engine::OrderedMap<int, BigGridData>&& grids) {
                                                               if (Instance && !grids.Empty())
                                                                   Instance->m_bigGridDataMap = std::move(grids);
                                                           });
}

void CapsConfig::LoadConfigFile(const std::string& name, const RowAction& row, const CommentAction& comment) {
    const std::string text = ResourceManager::LoadTextFile(name);
    for (std::string_view line : ConfigOperator::SplitLines(text)) {
        if (line.starts_with("//")) {
            if (comment) comment(std::string(line));
            continue;
        }
        const std::vector<std::string_view> fields = Split(line, "\t ", Pieces::Filled);
        if (!fields.empty()) row(Row(fields.begin(), fields.end()));
    }
}

bool CapsConfig::IsNextToBlocker(int curStageNum) {
    return std::any_of(Blockers.begin(), Blockers.end(),
                       [&](const BlockerData& blocker) { return blocker.Stage == curStageNum; });
}

const HardStage* CapsConfig::GetHardStage(int stageNum) {
    if (GlobalVars::CurAppFlow() == TAppFlow::GameMode_Riddle) return nullptr;
    const auto stage = std::find_if(HardStages.begin(), HardStages.end(),
                                    [&](const HardStage& hard) { return hard.StageNum == stageNum; });
    return stage == HardStages.end() ? nullptr : &*stage;
}

const StoryData* CapsConfig::GetBlockData(int stage) {
    const auto tip = std::find_if(BlockerTips.begin(), BlockerTips.end(),
                                  [&](const StoryData& story) { return story.BlockStage == stage; });
    return tip == BlockerTips.end() ? nullptr : &*tip;
}

std::optional<BigGridData> CapsConfig::GetBigGridData(int num) {
    const BigGridData* found = Instance ? Instance->m_bigGridDataMap.TryGet(num) : nullptr;
    if (found == nullptr) return std::nullopt;
    BigGridData grid = *found;
    grid.GenObj = 1;
    grid.GenType = 1;
    return grid;
}

std::optional<BigGridData> CapsConfig::GetNextBigGridData(int num) {
    return Neighbour(num, 1);
}
std::optional<BigGridData> CapsConfig::GetPreBigGridData(int num) {
    return Neighbour(num, -1);
}
