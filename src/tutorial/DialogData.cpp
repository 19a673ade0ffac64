/*
 * Reads the story tables once, in the constructor, into a map of events by stage and moment and
 * into groups of lines by number. An event names its group, and FindEvent checks that the group is
 * there before it answers. Effects keep their values as text, which ColorParam and SpeedParam read
 * anew at each call; ReadEffects therefore tries them while loading.
 */
#include "tutorial/DialogData.h"

#include "core/ConfigOperator.h"
#include "core/GameEnviroment.h"
#include "core/ResourceManager.h"
#include "leveldata/ConfigTable.h"

namespace {

ActiveHead ReadSpeaker(const std::string& text) {
    if (text == "L") return ActiveHead::Left;
    if (text == "R") return ActiveHead::Right;
    // Any text but L, R or B counts as nobody speaking and is no error.
    return text == "B" ? ActiveHead::Both : ActiveHead::None;
}

// "2,255,180,180,3-4,Thunder": effects of a number and its values. What can't be read must not fail in the story.
std::vector<EffectData> ReadEffects(const std::string& text) {
    std::vector<EffectData> effects;
    if (text == "None") return effects;
    // The example above gives two effects: number 2 with the values 255, 180, 180 and 3, and
    // number 4 with "Thunder". As '-' parts the effects, no value can be negative or hold a '-'
    // itself.
    for (const std::string_view one : Split(text, "-", Pieces::Filled)) {
        const std::vector<std::string_view> fields = Split(one, ",", Pieces::Filled);
        EffectData effect{.m_effectCase = static_cast<DialogEffectCase>(ReadInt(fields.at(0))),
                          .effectCaseParam = {fields.begin() + 1, fields.end()}};
        using enum DialogEffectCase;
        const DialogEffectCase kind = effect.m_effectCase;
        // The cast accepts any number, so the range is checked here. It relies on
        // FlashFrontColorIn being the first kind and FlashColorOut the last; a kind added outside
        // them would be refused.
        if (kind < FlashFrontColorIn || kind > FlashColorOut) throw engine::Error("there is no such effect");
        if (kind == FlashFrontColorIn || kind == ChangeColorTo || kind == FlashColorIn) {
            // The results are dropped on purpose: a colour with fewer than three values throws
            // here, at loading, and not when the line is played.
            effect.ColorParam();
            effect.SpeedParam();
        } else if (kind == ChangeMusic || kind == PlaySound) {
            effect.effectCaseParam.at(0);
        }
        effects.push_back(std::move(effect));
    }
    return effects;
}

// Chinese stands in a column of its own, all other languages after a '#'.
std::string ReadContent(const TableRow& row, std::string_view line) {
    constexpr size_t Chinese = 7;
    // Shorter rows have no such column, and one that starts with '#' already holds the text for
    // the other languages; both fall through to the search below.
    if (GameEnviroment::Instance().CurLanguage == Language::Chinese && row.Size() > Chinese &&
        !row.Text(Chinese).starts_with('#'))
        return row.Words(Chinese);
    // The whole line is searched, not the fields, so the text runs from the first '#' to the end
    // and may contain further ones. Without a mark the content is empty.
    const size_t mark = line.find('#');
    return mark == line.npos ? "" : WithBlanks(std::string(line.substr(mark + 1)));
}

}  // namespace

engine::Color EffectData::ColorParam() const {
    constexpr float Most = 255;
    // Brings 0 to 255 down to 0 to 1, so 180 becomes about 0.71. A missing value throws in at().
    const auto part = [this](size_t index) { return static_cast<float>(ReadInt(effectCaseParam.at(index))) / Most; };
    return {part(0), part(1), part(2), 1};
}

float EffectData::SpeedParam() const {
    constexpr size_t Speed = 3;
    // The speed follows the three colour values at index 3: 255, 180, 180, 3 gives 3, and 255,
    // 180, 180 gives 1.
    return effectCaseParam.size() > Speed ? ReadFloat(effectCaseParam[Speed]) : 1;
}

DialogTables::DialogTables() {
    ReadEvents();
    ReadLines();
}

void DialogTables::ReadEvents() {
    ConfigTable("DialogEvent").Each([this](const TableRow& row) {
        const std::pair moment(row.Int(0), row.Enum<DialogTriggerPos>(1));
        const DialogEvent event{.backPic = row.Text(3), .dialogGroupNum = row.Int(2), .triggerPos = moment.second};
        // emplace keeps the first entry of a stage and moment, so a second one would be lost
        // silently without this error.
        if (!m_dialogEventMap.emplace(moment, event).second) throw engine::Error("something is told then already");
    });
}

void DialogTables::ReadLines() {
    const std::string text = ResourceManager::LoadTextFile("Dialog");
    // Rows are parsed one line at a time because both the guard's message and ReadContent need the
    // raw line.
    for (const std::string_view line : ConfigOperator::SplitLines(text))
        for (std::vector<std::string>& fields : ConfigOperator::ReadTextTable(line, {"\t", " "}))
            engine::Guard("a row of Dialog, " + std::string(line), [&] {
                const TableRow row(std::move(fields));
                m_dialogGroupMap.Add(row.Int(0), {.headLeft = row.Text(2),
                                                  .headRight = row.Text(3),
                                                  .activeHead = ReadSpeaker(row.Text(1)),
                                                  .itemSprite = row.Text(4),
                                                  .waitTime = row.Float(6),
                                                  .content = ReadContent(row, line),
                                                  .effects = ReadEffects(row.Text(5))});
            });
}

const DialogEvent* DialogTables::FindEvent(int stage, DialogTriggerPos position) const {
    const auto found = m_dialogEventMap.find({stage, position});
    // An event whose group has no lines counts as none, so whoever gets an event will also find
    // its lines. The pointer lasts as long as the tables, which don't change after construction.
    if (found == m_dialogEventMap.end() || FindLines(found->second.dialogGroupNum) == nullptr) return nullptr;
    return &found->second;
}
