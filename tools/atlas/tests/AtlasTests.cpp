/*
 * Builds small families from start to end in a temporary folder and checks what comes out. A test
 * puts drawings and a manifest named Toys.pictures there, then Build runs the atlas and returns
 * the index it wrote, and ReadPage decodes a page that the index speaks of. Tests of mistakes go
 * through Complaint instead, which turns the thrown ArtError into text.
 */
#include <fstream>
#include <nlohmann/json.hpp>

#include <gtest/gtest.h>
#include <unistd.h>
#include <webp/decode.h>

#include "Atlas.h"

namespace {

// A folder of drawings that goes away with the test.
class AtlasTest : public testing::Test {
protected:
    // mkdtemp writes the folder's final name over the X's, so it needs a string that can be
    // changed and that lives until the path is copied from it.
    AtlasTest() {
        std::string name = (std::filesystem::temp_directory_path() / "atlas-test-XXXXXX").string();
        m_folder = mkdtemp(name.data());
    }
    ~AtlasTest() override { std::filesystem::remove_all(m_folder); }

    // The stream is a temporary, closed at the end of the statement, so the text is on disk before
    // a build reads it. Putting the same name again replaces the file.
    void Put(const std::string& name, const std::string& text) { std::ofstream(m_folder / name) << text; }

    nlohmann::json Build() {
        DrawingReader drawings(m_folder);
        Atlas(Manifest(m_folder / "Toys.pictures"), drawings).Write(m_folder / "out");
        return nlohmann::json::parse(std::ifstream(m_folder / "out/Toys.json"));
    }

    // What the build says about a mistake.
    std::string Complaint() {
        try {
            Build();
        } catch (const ArtError& error) {
            // Only ArtError counts as a complaint. Another exception leaves here and fails the
            // test.
            return error.what();
        }
        return "";
    }

    // Gives the page as straight RGBA, the layout of Picture. The size is read from the header
    // first, because the decoder needs a buffer that is already large enough.
    Picture ReadPage(const std::string& name) {
        std::ifstream stream(m_folder / "out" / name, std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(stream), {});
        const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
        int width = 0, height = 0;
        WebPGetInfo(data, bytes.size(), &width, &height);
        Picture page(width, height);
        WebPDecodeRGBAInto(data, bytes.size(), page.pixels.data(), page.pixels.size(), width * 4);
        return page;
    }

    std::filesystem::path m_folder;
};

// The width falls back to 10 when the manifest gives no size, but fill has no such default and
// must come from the manifest or a table.
const char* const Square =
    "<svg xmlns='http://www.w3.org/2000/svg' width='{{size|10}}' height='10'>"
    "<rect width='100%' height='10' fill='{{fill}}'/></svg>";

// Six sprites: Toy1 and Toy2 from the table's two rows, an additive twin for each of them, Long
// and Wide.
TEST_F(AtlasTest, PacksEveryVariantWithItsEdgeRepeatedAroundIt) {
    Put("square.svg", Square);
    Put("Toys.pictures",
        "table tone fill\n"
        "  1 #ff0000\n"
        "  2 #0000ff\n"
        "Toy{tone} square.svg additive border=1,2,3,4\n"
        "Long square.svg tone=2 size=700\n"
        "Wide square.svg tone=1 size=700\n");
    const auto index = Build();
    ASSERT_EQ(index["sprites"].size(), 6u);
    std::map<std::string, nlohmann::json> sprites;
    for (const auto& sprite : index["sprites"]) sprites[sprite["name"]] = sprite;

    const auto& toy = sprites.at("Toy2");
    // Pixels against logical units: 10 units become 20 pixels, so a manifest that says nothing
    // about scale gets two pixels a unit.
    EXPECT_EQ(toy["w"], 20);
    EXPECT_EQ(toy["width"], 10);
    // The second of the four border numbers.
    EXPECT_EQ(toy["top"], 2);
    EXPECT_TRUE(sprites.contains("Toy2Additive"));

    // Beyond each edge of a sprite there is still its own colour, whatever lies beside it.
    for (const auto& [name, fill] : std::map<std::string, int>{{"Toy1", 0}, {"Toy2", 2}, {"Long", 2}, {"Wide", 0}}) {
        const auto& sprite = sprites.at(name);
        const Picture page = ReadPage(index["pages"][sprite["page"].get<int>()]);
        const int x = sprite["x"], y = sprite["y"], w = sprite["w"], h = sprite["h"];
        // The four pixels diagonally outside the corners. They have the sprite's colour only if
        // the edge is repeated both sideways and up or down.
        for (const auto& [px, py] : {std::pair{x - 1, y - 1}, {x + w, y - 1}, {x - 1, y + h}, {x + w, y + h}}) {
            constexpr int Unseen = 12;  // what compression may change
            // The map's number is the channel that should be full, 0 for red and 2 for blue, so 2
            // - fill is the one that should be empty.
            const uint8_t* pixel = page.At(px, py);
            EXPECT_NEAR(pixel[fill], 255, Unseen) << name;
            EXPECT_NEAR(pixel[2 - fill], 0, Unseen) << name;
            EXPECT_EQ(pixel[3], 255) << name;
        }
    }
}

// The empty line parts Large from the rest. Small has none before it, so it belongs to the
// paragraph of the doors and must share page 1 with them.
TEST_F(AtlasTest, AParagraphStaysOnOnePage) {
    Put("square.svg",
        "<svg xmlns='http://www.w3.org/2000/svg' width='{{size}}' height='{{size}}'>"
        "<rect width='{{size}}' height='{{size}}' fill='red'/></svg>");
    Put("Toys.pictures",
        "Large square.svg size=100\n"
        "\n"
        "list state 1 2 3 4\n"
        "Door{state} square.svg size=150\n"
        "Small square.svg size=10\n");
    std::map<std::string, int> pages;
    const auto index = Build();
    for (const auto& sprite : index["sprites"]) pages[sprite["name"]] = sprite["page"];
    const std::map<std::string, int> expected{{"Large", 0}, {"Door1", 1}, {"Door2", 1},
                                              {"Door3", 1}, {"Door4", 1}, {"Small", 1}};
    EXPECT_EQ(expected, pages);
}

// The file's name is put together first: kind=red makes it a-red.svg. Its fill comes from the
// include itself, as the manifest gives none.
TEST_F(AtlasTest, IncludesTakeValuesOfTheirOwnAndPartsOfTheirName) {
    Put("a-red.svg", "<rect width='4' height='4' fill='{{fill}}'/>");
    Put("toy.svg",
        "<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4'>{{include a-{{kind}}.svg fill=#00ff00}}</svg>");
    Put("Toys.pictures", "Toy toy.svg kind=red\n");
    // This copies the sprite, since the index it comes from is gone after the statement.
    const auto sprite = Build()["sprites"][0];
    const Picture page = ReadPage("Toys-0.webp");
    // Three pixels in from the corner is well inside a drawing of 4 units, and channel 1 is green.
    EXPECT_NEAR(page.At(sprite["x"].get<int>() + 3, sprite["y"].get<int>() + 3)[1], 255, 3);
}

// Each case is a drawing, a manifest, and two pieces that the message must contain. A mistake in
// the manifest is named with its line, so the second Toy is reported at Toys.pictures:2, while one
// in a drawing names the drawing.
TEST_F(AtlasTest, MistakesNameTheFileAndTheReason) {
    const struct {
        const char *drawing, *manifest, *file, *reason;
    } mistakes[] = {
        {Square, "Toy square.svg\n", "square.svg", "no value for {{fill}}"},
        {Square, "Toy square.svg fill=red colour=blue\n", "Toys.pictures:1", "doesn't use {{colour}}"},
        {Square, "Toy square.svg fill=red\nToy square.svg fill=blue\n", "Toys.pictures:2", "two pictures Toy"},
        {Square, "Toy{tone} square.svg fill=red\n", "Toys.pictures:1", "no table"},
        {Square, "Toy round.svg\n", "round.svg", "can't be read"},
        {"<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4'><rect", "Toy square.svg\n", "square.svg", ""},
        {"<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4'><rect width='4' height='4' "
         "fill='url(#no)'/></svg>",
         "Toy square.svg\n", "square.svg", "nothing has the id \"no\""},
        {"<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4'/>", "Toy square.svg\n", "square.svg",
         "can be seen"},
    };
    for (const auto& mistake : mistakes) {
        // The drawing is saved as square.svg in each case, which is why a manifest that asks for
        // round.svg finds no file.
        Put("square.svg", mistake.drawing);
        Put("Toys.pictures", mistake.manifest);
        const std::string complaint = Complaint();
        EXPECT_NE(complaint.find(mistake.file), std::string::npos) << complaint;
        EXPECT_NE(complaint.find(mistake.reason), std::string::npos) << complaint;
    }
}

}  // namespace
