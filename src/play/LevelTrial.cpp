#include "play/LevelTrial.h"

#include <iomanip>
#include <numeric>

#include "play/LevelBot.h"

namespace {

constexpr int NameWidth = 24;

// The value that the given share of the list stays below.
template <typename Value>
Value Quantile(std::vector<Value> values, double share) {
    if (values.empty()) return {};
    const auto place = std::min(static_cast<size_t>(share * static_cast<double>(values.size())), values.size() - 1);
    std::nth_element(values.begin(), values.begin() + static_cast<std::ptrdiff_t>(place), values.end());
    return values[place];
}

template <typename Item, typename Value>
std::vector<Value> Column(const std::vector<Item>& items, Value Item::*field) {
    std::vector<Value> values;
    for (const Item& item : items) values.push_back(item.*field);
    return values;
}

template <typename Value>
double Average(const std::vector<Value>& values) {
    return values.empty() ? 0 : std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

int RoundScore(double points) {
    constexpr int Step = 500;
    return std::max(static_cast<int>(points / Step + 0.5), 1) * Step;
}

}  // namespace

LevelTrial::LevelTrial(LevelRunner& game) : m_game(game) {
    m_game.Logic.SetWindows(this);
    m_game.Logic.AddListener(this);
}

LevelTrial::~LevelTrial() {
    m_game.Logic.SetWindows(nullptr);
    m_game.Logic.RemoveListener(this);
}

void LevelTrial::Play(const std::function<std::shared_ptr<StageData>()>& read, int firstSeed, int games) {
    for (int seed = firstSeed; seed < firstSeed + games; ++seed) {
        std::shared_ptr<StageData> level = read();
        const int ownSeed = level->Seed;
        PlayGame(std::move(level), ownSeed != 0 ? ownSeed : seed, seed);
    }
}

void LevelTrial::PlayGame(std::shared_ptr<StageData> level, int seed, int botSeed) {
    m_win = {};
    m_bonusStart = 0;
    m_game.Start(std::move(level), seed);
    LevelBot bot(m_game.Logic, botSeed);
    bool shuffled = m_game.LastEvents().Shuffled;
    while (m_game.LevelOutcome() == LevelRunner::Outcome::Running) {
        const BoardMove move = bot.ChooseMove();
        if (!m_game.Swap(move.from, move.to)) throw engine::Error("stuck with seed " + std::to_string(botSeed));
        shuffled |= m_game.LastEvents().Shuffled;
    }
    ++m_games;
    m_shuffled += shuffled;
    if (m_game.LevelOutcome() == LevelRunner::Outcome::Won)
        m_wins.push_back(m_win);
    else
        m_lacking += Lacking();
}

void LevelTrial::ShowEndBonus(float) {
    m_bonusStart = m_game.PlayedTime();
    m_win.points = m_game.Logic.GetProgress();
    m_win.movesLeft = m_game.Logic.m_passStageLeftStep;
}

void LevelTrial::OnLevelWon() {
    m_win.finalPoints = m_game.Logic.GetProgress();
    m_win.movesUsed = m_game.Logic.LoadedLevel()->StepLimit - m_win.movesLeft;
    if (m_bonusStart > 0)
        m_win.bonusTime = m_game.PlayedTime() - m_bonusStart;
    else
        m_win.points = m_win.finalPoints;
}

double LevelTrial::Lacking() const {
    const StageData& loaded = *m_game.Logic.LoadedLevel();
    double lacking = 0;
    int targets = 0;
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const int asked = loaded.CollectCount[slot];
        if (asked <= 0) continue;
        ++targets;
        lacking += std::max(1 - static_cast<double>(m_game.Logic.PlayingStageData.CollectCount[slot]) / asked, 0.0);
    }
    return lacking / std::max(targets, 1);
}

// Half of the points that a win has when the bonus begins, all of them, and what one win in three ends with.
std::array<int, 3> LevelTrial::StarScores() const {
    const double points = Average(Column(m_wins, &Win::points));
    return {RoundScore(points / 2), RoundScore(points),
            RoundScore(Quantile(Column(m_wins, &Win::finalPoints), 2.0 / 3))};
}

void LevelTrial::PrintHead(std::ostream& out) {
    out << std::left << std::setw(NameWidth) << "level" << std::right
        << "  won%   used   left   bonus  longest  shuffled%  lacking%  star scores\n";
}

void LevelTrial::Print(std::ostream& out, const std::string& name) const {
    const auto percent = [](double part, double whole) { return whole == 0 ? 0 : 100 * part / whole; };
    const std::vector<double> bonus = Column(m_wins, &Win::bonusTime);
    const std::array<int, 3> stars = StarScores();
    const auto won = static_cast<double>(m_wins.size());
    out << std::left << std::setw(NameWidth) << name << std::right << std::fixed << std::setprecision(1)  //
        << std::setw(6) << percent(won, m_games)                                                          //
        << std::setw(7) << Average(Column(m_wins, &Win::movesUsed))                                       //
        << std::setw(7) << Average(Column(m_wins, &Win::movesLeft))                                       //
        << std::setw(7) << Quantile(bonus, 0.5) << "s"                                                    //
        << std::setw(8) << Quantile(bonus, 1) << "s"                                                      //
        << std::setw(11) << percent(m_shuffled, m_games)                                                  //
        << std::setw(10) << percent(m_lacking, m_games - won)                                             //
        << "  " << stars[0] << "," << stars[1] << "," << stars[2] << ",\n";
}
