// Plays a level in the terminal, by moves that are given or typed, or lets a simple bot play it many times.
#include <fstream>
#include <iostream>
#include <iterator>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "leveldata/StageData.h"
#include "play/LevelPrinter.h"
#include "play/LevelRunner.h"

namespace {

constexpr const char* Usage =
    "play-level FILE [--seed N] [--moves \"3,4 4,4; ...\"] [--bot N]\n"
    "  plays a level: the moves that are given, else those typed, each as two cells \"column,row column,row\"\n"
    "  --seed  decides every draw; without it the level's own seed does\n"
    "  --bot   lets a bot play so many games, the first with that seed, each next one with a seed that is one higher\n";

struct Options {
    std::string file;
    std::optional<int> seed;
    std::optional<std::string> moves;
    int games = 0;
};

int ReadNumber(std::string_view text) {
    const std::optional<int> number = engine::ParseNumber<int>(text);
    if (!number) throw std::invalid_argument(std::string(text) + " is no number");
    return *number;
}

Options ReadOptions(std::span<char* const> words) {
    Options options;
    for (size_t i = 0; i < words.size(); ++i) {
        const std::string_view word = words[i];
        if (!word.starts_with("--")) {
            if (!options.file.empty()) throw std::invalid_argument("more than one level");
            options.file = word;
            continue;
        }
        if (++i == words.size()) throw std::invalid_argument(std::string(word) + " lacks its value");
        if (word == "--seed")
            options.seed = ReadNumber(words[i]);
        else if (word == "--moves")
            options.moves = words[i];
        else if (word == "--bot")
            options.games = ReadNumber(words[i]);
        else
            throw std::invalid_argument("unknown option " + std::string(word));
    }
    if (options.file.empty()) throw std::invalid_argument("no level");
    return options;
}

std::shared_ptr<StageData> ReadLevel(const std::string& name) {
    std::ifstream file(name);
    if (!file) throw std::runtime_error(name + ": can't be opened");
    std::shared_ptr<StageData> level = StageData::CreateStageData();
    level->ReadText(std::string(std::istreambuf_iterator<char>(file), {}));
    return level;
}

// "3,4 4,4"
std::optional<BoardMove> ReadMove(const std::string& text) {
    BoardMove move;
    std::istringstream words(text);
    char comma1 = 0, comma2 = 0;
    std::string rest;
    words >> move.from.x >> comma1 >> move.from.y >> move.to.x >> comma2 >> move.to.y;
    if (!words || comma1 != ',' || comma2 != ',' || words >> rest) return std::nullopt;
    return move;
}

void PrintGame(const LevelRunner& game) {
    LevelPrinter::PrintState(std::cout, game);
    if (game.LevelOutcome() == LevelRunner::Outcome::Running)
        LevelPrinter::PrintBoard(std::cout, game.Logic.m_blockArea);
    else
        std::cout << (game.LevelOutcome() == LevelRunner::Outcome::Won ? "  Won\n" : "  Lost\n");
    std::cout << std::flush;
}

// Plays one move after the other until the level is over or there are no more. False after a move that is no move.
bool PlayMoves(LevelRunner& game, std::istream& moves, char separator) {
    PrintGame(game);
    for (std::string text;
         game.LevelOutcome() == LevelRunner::Outcome::Running && std::getline(moves, text, separator);) {
        if (text.find_first_not_of(" \t\r\n") == std::string::npos) continue;
        const std::optional<BoardMove> move = ReadMove(text);
        if (!move || !game.Swap(move->from, move->to)) {
            std::cout << "No move: " << text << "\n";
            if (separator == ';') return false;
            continue;
        }
        std::cout << "\n" << text << "\n";
        PrintGame(game);
    }
    return true;
}

void PlayByBot(LevelRunner& game, const std::string& file, int firstSeed, int games) {
    int won = 0;
    double movesLeft = 0, points = 0, wonPoints = 0;
    std::array<int, 3> reached{};  // games won with at least so many stars, less one
    for (int i = 0; i < games; ++i) {
        game.Start(ReadLevel(file), firstSeed + i);
        while (game.LevelOutcome() == LevelRunner::Outcome::Running)
            if (!game.SwapByHint()) throw std::runtime_error("stuck with seed " + std::to_string(firstSeed + i));
        const int score = game.Logic.GetProgress();
        points += score;
        if (game.LevelOutcome() != LevelRunner::Outcome::Won) continue;
        ++won;
        movesLeft += game.MovesLeft();
        wonPoints += score;
        for (size_t star = 0; star < reached.size(); ++star)
            reached[star] += score >= game.Logic.LoadedLevel()->StarScore[star];
    }
    std::cout << "Won " << won << " of " << games << " games";
    if (won > 0)
        std::cout << ", with " << movesLeft / won << " moves left and " << wonPoints / won << " points; "
                  << reached[0] - reached[1] << " with one star, " << reached[1] - reached[2] << " with two, "
                  << reached[2] << " with three";
    std::cout << "; " << points / games << " points in all games\n";
}

}  // namespace

int main(int argc, char** argv) {
    Options options;
    try {
        options = ReadOptions({argv + 1, argv + argc});
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n" << Usage;
        return 2;
    }
    // The log is for errors only; what happens in the level is printed.
    engine::Log::SetSink([](engine::Log::Level level, std::string_view message) {
        if (level == engine::Log::Level::Error) std::cerr << message << "\n";
    });
    try {
        const std::shared_ptr<StageData> level = ReadLevel(options.file);
        const int seed = options.seed.value_or(level->Seed != 0 ? level->Seed : 1);
        LevelRunner game(PROJECT_ROOT "/assets");
        if (options.games > 0) {
            PlayByBot(game, options.file, seed, options.games);
            return 0;
        }
        LevelPrinter::PrintLevel(std::cout, *level);
        LevelPrinter::PrintLegend(std::cout);
        std::cout << "\n";
        game.Start(level, seed);
        if (!options.moves) return PlayMoves(game, std::cin, '\n') ? 0 : 1;
        std::istringstream moves(*options.moves);
        return PlayMoves(game, moves, ';') ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << options.file << ": " << error.what() << "\n";
        return 1;
    }
}
