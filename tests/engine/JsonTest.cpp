#include <gtest/gtest.h>

#include "engine/base/Errors.h"
#include "engine/services/JsonRecord.h"

using namespace engine;

namespace {

enum class Colour { Red, Blue = 7 };

struct Point {
    int X = 0, Y = 0;
    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("x", X);
        fields("y", Y);
    }
};

struct Shape {
    virtual ~Shape() = default;
    Point Position;
    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("position", Position);
    }
    static const JsonTypes<Shape>& JsonTypesOf();
};

struct Circle : Shape {
    float Radius = 1;
    template <typename Fields>
    void DescribeJson(Fields& fields) {
        Shape::DescribeJson(fields);
        fields("radius", Radius);
    }
};

struct Square : Shape {};

const JsonTypes<Shape>& Shape::JsonTypesOf() {
    static const JsonTypes<Shape> types = JsonTypes<Shape>("Game").Add<Circle>("Circle").Add<Square>("Square");
    return types;
}

struct Drawing {
    std::string Name = "new";
    int64_t Id = 5;
    Colour Ink = Colour::Red;
    bool Open = true;
    std::optional<int> Limit;
    DateTime Created;
    std::vector<std::vector<std::unique_ptr<Shape>>> Shapes;
    OrderedMap<std::string, float> Weights;
    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("Name", Name);
        fields("Id", Id);
        fields("Ink", Ink);
        fields("Open", Open);
        fields("Limit", Limit);
        fields("Created", Created);
        fields("Shapes", Shapes);
        fields("Weights", Weights);
    }
};

}  // namespace

TEST(JsonRecord, ComesBackAsTheSameText) {
    const std::string text =
        R"({"Name":"a","Id":9007199254740993,"Ink":7,"Open":false,"Limit":null,"Created":"2026-12-22T10:00:00",)"
        R"("Shapes":[null,[{"$type":"Circle,Game","position":{"x":1,"y":2},"radius":0.1},null,)"
        R"({"$type":"Square,Game","position":{"x":0,"y":0}}]],"Weights":{"z":1e-5,"a":2.5}})";
    Drawing drawing = ReadRecord<Drawing>(ParseJson(text));
    ASSERT_EQ(drawing.Shapes.size(), 2u);
    EXPECT_EQ(dynamic_cast<Circle&>(*drawing.Shapes[1][0]).Radius, 0.1f);
    EXPECT_EQ(drawing.Id, 9007199254740993);
    std::string expected = text;
    expected.replace(expected.find("[null,["), 7, "[[],[");  // a list has no "none"
    expected.replace(expected.find("1e-5"), 4, "1e-05");
    EXPECT_EQ(PrintJson(WriteRecord(drawing)), expected);
}

TEST(JsonRecord, IgnoresLetterCaseAndKeepsDefaults) {
    const Drawing drawing = ReadRecord<Drawing>(ParseJson(
        R"({"NAME":"other","name":null,"id":null,"limit":3,"unknown":{},"shapes":[[{"position":{},"$type":"Square, Old"}]]})"));
    EXPECT_EQ(drawing.Name, "other");
    EXPECT_EQ(drawing.Id, 5);
    EXPECT_TRUE(drawing.Open);
    EXPECT_EQ(drawing.Limit, 3);
    EXPECT_NE(dynamic_cast<const Square*>(drawing.Shapes[0][0].get()), nullptr);
}

TEST(JsonRecord, RefusesWhatDoesNotFit) {
    for (const char* text :
         {R"([])", R"({"Id":"many"})", R"({"Shapes":[[{"$type":"Process,System"}]]})", R"({"Shapes":7})",
          R"({"Shapes":[[{}]]})", R"({"Ink":3000000000})", R"({"Created":"soon"})"})
        EXPECT_THROW(ReadRecord<Drawing>(ParseJson(text)), Error) << text;
}

TEST(Json, ConvertsValues) {
    const Json json = ParseJson(
        R"({"text":"12","long":5000000000,"half":2.5,"yes":true,"none":null,"huge":18446744073709551615,"date":"2026-01-02T03:04:05Z"})");
    EXPECT_EQ(GetMember<int>(json, "text"), 12);
    EXPECT_EQ(GetMember<int>(json, "Half"), 2);
    EXPECT_EQ(GetMember<int>(json, "none", 4), 4);
    EXPECT_EQ(GetMember<int>(json, "missing", 4), 4);
    EXPECT_EQ(GetMember<int64_t>(json, "long"), 5'000'000'000);
    EXPECT_THROW(GetMember<int>(json, "long"), Error);
    EXPECT_THROW(GetMember<int64_t>(json, "huge"), Error);
    EXPECT_EQ(GetMember<DateTime>(json, "date"), DateTime::From(2026, 1, 2, 3, 4, 5));
    EXPECT_EQ(JsonText(json["long"]) + JsonText(json["yes"]) + JsonText(json["none"]) + JsonText(json["half"]),
              "5000000000True2.5");
}

TEST(Json, SurvivesAnyText) {
    for (const std::string& text : {std::string(), std::string("{"), std::string("{} {}"), std::string(200000, '['),
                                    std::string("\"\xff\""), std::string("nul")})
        EXPECT_THROW(ParseJson(text), Error);
    EXPECT_EQ(PrintJson(Json("\xff")), "\"\xEF\xBF\xBD\"");
    EXPECT_EQ(PrintJson(ParseJson("\xEF\xBB\xBF{\"b\":[1,1.0],\"a\":\"[\\\"{\"}")), R"({"b":[1,1.0],"a":"[\"{"})");
}
