// Plays a level in the terminal, by moves that are given or typed, or lets a bot or a hasty player play levels many
// times.
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <set>

#include "boardview/BoardRehearsal.h"
#include "engine/base/Log.h"
#include "engine/base/Place.h"
#include "engine/base/Text.h"
#include "leveldata/StageData.h"
#include "play/AnswerSearch.h"
#include "play/LevelPrinter.h"
#include "play/LevelRunner.h"
#include "play/LevelRush.h"
#include "play/LevelTrial.h"

namespace {

// Printed to standard output on --help, and to standard error after the message about a wrong
// command line.
constexpr const char* Usage =
    "play-level FILE [--seed N] [--moves \"3,4 4,4; ...\"]\n"
    "  plays a level: the moves that are given, else those typed, each as two cells \"column,row column,row\"\n"
    "  --seed  decides every draw; without it the level's own seed does\n"
    "play-level FILE... --bot N [--seed N]\n"
    "  lets a bot play each level so often, the first game with that seed, each next one with a seed that is one "
    "higher\n"
    "  and prints, a line a level: games won, moves used and left, seconds of the end bonus (of every second win, and "
    "the\n"
    "  most), games with a shuffle, what lost games lacked, and the star scores that follow\n"
    "play-level FILE... --rush N [--seed N]\n"
    "  lets a hasty player with boosters rush through each level so often, at three paces: at four frame rates, and "
    "once\n"
    "  more with all pictures; and tells which rule broke and which piece was not seen\n"
    "play-level FILE --answers N [--seed N]\n"
    "  draws so many openings for the file's board, the first with that seed, and prints those that are riddles: "
    "hardly\n"
    "  any way but the answer wins, and that one with a move to spare, whatever falls\n"
    "--fewer N with any of them\n"
    "  takes so many moves away, as the daily challenge does with 4\n";

// Zero in games, rushes and openings means that this mode was not asked for. main looks at rushes
// first, then at openings, and lets the player play by hand only if games is 0 as well. The seed
// stays empty unless it is given, so that each mode can fall back on a default of its own.
struct Options {
    std::vector<std::string> files;
    std::optional<int> seed;
    std::optional<std::string> moves;
    int games = 0;     // of the bot
    int rushes = 0;    // of the hasty player
    int openings = 0;  // to search for riddles
    int fewer = 0;     // moves than the file says
};

// What it throws ends the reading of the options: main prints the message with the usage and exits
// with 2.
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
            options.files.emplace_back(word);
            continue;
        }
        // Each option takes a value, so the index moves on to it before the option's name is
        // looked at. A "--seed" at the very end throws here, and so does an unknown option without
        // a word after it.
        if (++i == words.size()) throw std::invalid_argument(std::string(word) + " lacks its value");
        if (word == "--seed")
            options.seed = ReadNumber(words[i]);
        else if (word == "--moves")
            options.moves = words[i];
        else if (word == "--bot")
            options.games = ReadNumber(words[i]);
        else if (word == "--rush")
            options.rushes = ReadNumber(words[i]);
        else if (word == "--answers")
            options.openings = ReadNumber(words[i]);
        else if (word == "--fewer")
            options.fewer = ReadNumber(words[i]);
        else
            throw std::invalid_argument("unknown option " + std::string(word));
    }
    if (options.files.empty()) throw std::invalid_argument("no level");
    // Only the bot and the hasty player go through all files; play by hand and the search for
    // riddles read files[0] alone, so further files are refused instead of being passed over.
    if (options.files.size() > 1 && options.games + options.rushes == 0)
        throw std::invalid_argument("more than one level");
    return options;
}

// Each call reads the file again and makes a new StageData. The bot and the rush get this as a
// function, so that what one game does to its level can't reach a level from a later call.
std::shared_ptr<StageData> ReadLevel(const std::string& name, const Options& options) {
    std::ifstream file(name);
    if (!file) throw std::runtime_error(name + ": can't be opened");
    std::shared_ptr<StageData> level = StageData::CreateStageData();
    level->ReadText(std::string(std::istreambuf_iterator<char>(file), {}));
    // Has to come after ReadText, as it takes from the limit that the file gives: a level of 30
    // moves with --fewer 4 is played with 26.
    level->ConstStepLimit -= options.fewer;
    return level;
}

// "3,4 4,4"
std::optional<BoardMove> ReadMove(const std::string& text) {
    BoardMove move;
    std::istringstream words(text);
    char comma1 = 0, comma2 = 0;
    std::string rest;
    words >> move.from.x >> comma1 >> move.from.y >> move.to.x >> comma2 >> move.to.y;
    // The stream fails when a number is missing, as in "3,4 4". The last test looks for anything
    // after the second cell, so "3,4 4,4 5" is no move either, while blanks at the end do no harm.
    if (!words || comma1 != ',' || comma2 != ',' || words >> rest) return std::nullopt;
    return move;
}

void PrintGame(const LevelRunner& game) {
    LevelPrinter::PrintState(std::cout, game);
    // The board is shown only while there is a move to choose; after the end the outcome takes its
    // place.
    if (game.LevelOutcome() == LevelRunner::Outcome::Running)
        LevelPrinter::PrintBoard(std::cout, game.Logic.m_blockArea);
    else
        std::cout << (game.LevelOutcome() == LevelRunner::Outcome::Won ? "  Won\n" : "  Lost\n");
    // The player has to see the board before the program waits for the next line.
    std::cout << std::flush;
}

// Plays one move after the other until the level is over or there are no more. False after a move that is no move.
bool PlayMoves(LevelRunner& game, std::istream& moves, char separator) {
    PrintGame(game);
    // The outcome is tested before the next piece is read, so nothing more is taken from the input
    // once the level is over; moves left over are ignored.
    for (std::string text;
         game.LevelOutcome() == LevelRunner::Outcome::Running && std::getline(moves, text, separator);) {
        // Text such as "3,4 4,4; " leaves a blank piece behind its last semicolon, which must not
        // count as a wrong move. The same goes for empty lines when typing.
        if (text.find_first_not_of(" \t\r\n") == std::string::npos) continue;
        const std::optional<BoardMove> move = ReadMove(text);
        if (!move || !game.Swap(move->from, move->to)) {
            std::cout << "No move: " << text << "\n";
            // The separator also tells where the moves come from. Given moves stop at the first
            // wrong one, as those after it would meet another board than they were meant for; a
            // player who types may try again.
            if (separator == ';') return false;
            continue;
        }
        std::cout << "\n" << text << "\n";
        PrintGame(game);
    }
    return true;
}

void PlayByBot(const Options& options) {
    LevelRunner game(engine::InProject("assets"));
    LevelTrial::PrintHead(std::cout);
    for (const std::string& file : options.files) {
        // The runner serves all files, but each file has its own trial, so that the figures of one
        // level don't run into the next.
        LevelTrial trial(game);
        // Without --seed the games begin at seed 1; the level's own seed is not asked for here.
        trial.Play([&] { return ReadLevel(file, options); }, options.seed.value_or(1), options.games);
        trial.Print(std::cout, std::filesystem::path(file).stem());
        std::cout << std::flush;
    }
}

using PlayRush = std::function<void(LevelRush& rush, int seed, LevelRush::Pace pace)>;

// Answers the seeds whose games were not sound, and prints why.
std::set<int> RushThrough(const std::string& file, const Options& options, const LevelRunner::MakeView& makeView,
                          const PlayRush& play) {
    // Each call has a runner of its own, because the view is chosen when the runner is made. Rush
    // passes an empty makeView for its first round and one that makes a BoardRehearsal for its
    // second.
    LevelRunner game(engine::InProject("assets"), makeView);
    LevelRush rush(game);
    std::set<int> unsound;
    const int firstSeed = options.seed.value_or(1);
    for (int seed = firstSeed; seed < firstSeed + options.rushes; ++seed) {
        // Caught game by game, so that one failure is noted with its seed and the other seeds are
        // still played.
        try {
            // The pace follows from the seed, so a seed that failed can be played again alone at
            // the same pace. Seeds 1, 2 and 3 get the paces 1, 2 and 0.
            play(rush, seed, static_cast<LevelRush::Pace>(seed % 3));
        } catch (const std::exception& error) {
            std::cout << file << " with seed " << seed << ": " << error.what() << std::endl;
            unsound.insert(seed);
        }
    }
    return unsound;
}

// False when something went wrong.
bool Rush(const Options& options) {
    bool isSound = true;
    for (const std::string& file : options.files) {
        // Holds the record of each seed from the round without pictures, for the second round to
        // compare with. A game that throws leaves no entry, since the right side of the assignment
        // runs before games[seed] is made.
        std::map<int, LevelRush::Record> games;
        const auto readLevel = [&] { return ReadLevel(file, options); };
        std::set<int> unsound = RushThrough(file, options, {}, [&](LevelRush& rush, int seed, LevelRush::Pace pace) {
            games[seed] = rush.Play(readLevel, seed, pace);
        });
        const auto makeScreen = [] {
            return std::make_unique<BoardRehearsal>(engine::InProject("assets"), engine::InBuild("assets/atlas"));
        };
        unsound.merge(RushThrough(file, options, makeScreen, [&](LevelRush& rush, int seed, LevelRush::Pace pace) {
            // Three seeds in a row share a frame rate: 3 to 5 take the second, 6 to 8 the third,
            // 12 to 14 the first again. As the pace changes with each seed, twelve seeds in a row,
            // counted from 0 or higher, meet each pace at each frame rate.
            const LevelRush::Record game =
                rush.PlayGame(readLevel(), seed, pace, LevelRush::FrameRates[static_cast<size_t>(seed / 3) % 4]);
            // Pictures must not change how a game goes, so the same seed has to give the same
            // record in both rounds. Where the first round left none, there is nothing to compare.
            if (games.contains(seed) && games[seed] != game) throw engine::Error("another game with pictures");
        }));
        // The set holds a seed once even if it failed in both rounds. Of 10 games with seed 4
        // failing twice and seed 7 once, 8 were sound.
        std::cout << file << ": " << options.rushes - static_cast<int>(unsound.size()) << " of " << options.rushes
                  << " games were sound" << std::endl;
        // One unsound file decides the answer, but the files after it are still played.
        isSound = isSound && unsound.empty();
    }
    return isSound;
}

// As the first line of a level file tells them.
std::string SwapsOf(const AnswerSearch::Moves& moves) {
    std::ostringstream text;
    for (const BoardMove& move : moves)
        text << (text.tellp() > 0 ? ", " : "") << move.from.x << "," << move.from.y << " to " << move.to.x << ","
             << move.to.y;
    return text.str();
}

// An opening with its answer, and what stands in a level file to have it.
void PrintRiddle(LevelRunner& game, const std::shared_ptr<StageData>& level, AnswerSearch& search,
                 const std::vector<AnswerSearch::Moves>& answers) {
    constexpr int BotGames = 200;
    LevelTrial trial(game);
    // The bot's games run on the same runner as the search, so they have to be over before the
    // answer is played below.
    trial.Play([&] { return level; }, 1, BotGames);
    // Plays the answer on the shared runner, which is then left at its end; the points must be
    // read before the next Play replaces that state.
    search.Play(level, answers[0], level->Seed);
    const int points = game.Logic.GetProgress();
    std::cout << SwapsOf(answers[0]) << "\n  " << answers.size() << " ways to win, the bot wins "
              << std::lround(100 * trial.WonShare()) << " %, the answer brings " << points << " points\n";
    // Played without moves, the runner stands at the opening again, which is the board to print.
    search.Play(level, {}, level->Seed);
    LevelPrinter::PrintBoard(std::cout, game.Logic.m_blockArea);
    std::cout << "ColorArray\t";
    // Each cell becomes "column,row,color,", with a comma after the last one too.
    for (const auto& [cell, color] : level->ColorArray) {
        const Position position = Position::CreatePosition(cell);
        std::cout << position.x << "," << position.y << "," << ToNumber(color) << ",";
    }
    std::cout << "\n" << std::endl;
}

void SearchRiddles(const Options& options) {
    LevelRunner game(engine::InProject("assets"));
    AnswerSearch search(game);
    const std::shared_ptr<StageData> level = ReadLevel(options.files[0], options);
    // PrintRiddle plays each answer again with the level's own seed, and 0 stands for having none.
    if (level->Seed == 0) throw std::runtime_error("the level has no seed of its own");
    const int firstSeed = options.seed.value_or(1);
    int found = 0;
    for (int seed = firstSeed; seed < firstSeed + options.openings; ++seed) {
        // Each opening is drawn into the same level object, so a riddle has to be printed before
        // the next draw.
        search.DrawOpening(level, seed);
        const std::vector<AnswerSearch::Moves> answers = search.FindAnswers(level);
        if (answers.empty()) continue;
        ++found;
        std::cout << "Opening " << seed << ": ";
        PrintRiddle(game, level, search, answers);
    }
    std::cout << found << " of " << options.openings << " openings are riddles\n";
}

// False after a move that is no move.
bool PlayByHand(const Options& options) {
    const std::shared_ptr<StageData> level = ReadLevel(options.files[0], options);
    // With --seed 5 the seed is 5, whatever the file says; without it the level's own counts, and
    // 1 where that is 0.
    const int seed = options.seed.value_or(level->Seed != 0 ? level->Seed : 1);
    LevelRunner game(engine::InProject("assets"));
    LevelPrinter::PrintLevel(std::cout, *level);
    LevelPrinter::PrintLegend(std::cout);
    std::cout << "\n";
    game.Start(level, seed);
    if (!options.moves) return PlayMoves(game, std::cin, '\n');
    std::istringstream moves(*options.moves);
    return PlayMoves(game, moves, ';');
}

}  // namespace

int main(int argc, char** argv) {
    // Compared as a std::string, since two char pointers would be compared by address.
    if (argc == 2 && argv[1] == std::string("--help")) {
        std::cout << Usage;
        return 0;
    }
    Options options;
    try {
        options = ReadOptions({argv + 1, argv + argc});
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n" << Usage;
        // Exit code 2 stands for a wrong command line; 1 for a game or file that failed, an
        // unsound rush or a wrong given move. A level that is lost by hand still ends with 0.
        return 2;
    }
    // The log is for errors only; what happens in the level is printed.
    engine::Log::SetSink([](engine::Log::Level level, std::string_view message) {
        if (level == engine::Log::Level::Error) std::cerr << message << "\n";
    });
    try {
        if (options.rushes > 0) return Rush(options) ? 0 : 1;
        if (options.openings > 0) {
            SearchRiddles(options);
            return 0;
        }
        if (options.games == 0) return PlayByHand(options) ? 0 : 1;
        PlayByBot(options);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
