// The configured tutorials: what the text "Ftue" says of each. Its members are named "12_0" for the level of stage 12
// and "12_1" for its arrival on the map.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/services/JsonRecord.h"
#include "leveldata/Position.h"

enum class FtueType : int { Game, Map };
enum class DialogType : int { Text, Button };

// Something that is said, and what it points at.
struct FtueItem {
    struct Cell : Position {
        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("x", x);
            fields("y", y);
        }
    };
    struct Vector : engine::Vector3 {
        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("x", x);
            fields("y", y);
            fields("z", z);
        }
        bool IsZero() const { return x == 0 && y == 0 && z == 0; }
    };
    // The loops in which a raised object moves.
    enum Animation { None, Scale, Move, Rock, Fade };

    int moveStep = 0;      // of a level
    int arrivedStage = 0;  // the newest stage, on the map
    std::string triggerWindow;
    int windowAction = 0;  // it comes when that window opens, or with 1 when it has closed
    float delyTime = 0;

    std::string dialog;  // its pages are parted by '@'
    DialogType dialogType = DialogType::Text;
    int dialogPos = 0;  // from the top, in fifteenths of the screen
    std::string headImage, pic;
    int picturePos = 0;

    Cell from, to;  // the swap that is asked for
    std::vector<Cell> highlightArea;
    int highlightType = 0;

    std::string pointToObject;
    Vector pointArea, pointAreaPos;  // the frame around it; without one the object itself is raised
    Vector point;                    // from the object to the hand
    bool displayPoint = false, lockEvent = false;
    int pointToObjAnim = None;
    Vector animRange;
    bool camMoveBackOpenStage = false;  // the newest stage opens in the end

    // A swap of two neighbours. Items that ask for none often name no cells, which reads as (0, 0).
    bool HasSwap() const { return Position::GetSqrtDistance(from, to) == 1; }

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("moveStep", moveStep);
        fields("arrivedStage", arrivedStage);
        fields("triggerWindow", triggerWindow);
        fields("windowAction", windowAction);
        fields("delyTime", delyTime);
        fields("dialog", dialog);
        fields("dialogType", dialogType);
        fields("dialogPos", dialogPos);
        fields("headImage", headImage);
        fields("pic", pic);
        fields("picturePos", picturePos);
        fields("from", from);
        fields("to", to);
        fields("highlightArea", highlightArea);
        fields("highlightType", highlightType);
        fields("pointToObject", pointToObject);
        fields("pointArea", pointArea);
        fields("pointAreaPos", pointAreaPos);
        fields("point", point);
        fields("displayPoint", displayPoint);
        fields("lockEvent", lockEvent);
        fields("pointToObjAnim", pointToObjAnim);
        fields("animRange", animRange);
        fields("camMoveBackOpenStage", camMoveBackOpenStage);
    }
};

struct FtueProgress {
    using Items = std::vector<FtueItem>;

    bool finished = false;
    bool checkNet = false;  // due only for a player who is logged in
    int triggerStage = 0;
    FtueType ftueType = FtueType::Game;
    Items ftueItems;

    Items GetGameFtue(int step) const;
    Items GetWindowFtue(const std::string& window, int action) const;
    bool HasPopWindowFtue(const std::string& window) const { return !GetWindowFtue(window, 0).empty(); }
    bool HasCloseWindowFtue(const std::string& window) const { return !GetWindowFtue(window, 1).empty(); }
    Items GetArrivedFtue() const;
    bool IsEndFtue(const FtueItem& item) const;

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("finished", finished);
        fields("checkNet", checkNet);
        fields("triggerStage", triggerStage);
        fields("ftueType", ftueType);
        fields("ftueItems", ftueItems);
    }
};
