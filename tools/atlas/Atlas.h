#pragma once

#include "Manifest.h"
#include "Picture.h"

// Draws a family's pictures, packs them into pages and writes both the pages and their index.
class Atlas {
public:
    Atlas(const Manifest& manifest, DrawingReader& drawings);

    // Writes <Family>.json and the pages that it names into `folder`.
    void Write(const std::filesystem::path& folder) const;

private:
    struct Sprite {
        std::string name;
        Picture picture;
        double width, height;
        Borders borders;
        int paragraph;
        int page = 0, x = 0, y = 0;
    };
    struct PageSize {
        int width = 0, height = 0;
    };

    void Pack();
    // Gives them their places on one page of at most that width, where they fit into it, and answers how large it is.
    static PageSize Place(std::vector<Sprite*> sprites, int mostWidth);
    // With which they take the least room on a large page, or 0 if it can't hold them.
    static int BestWidth(const std::vector<Sprite*>& sprites);
    void AddPage(const std::vector<Sprite*>& sprites, int width);

    std::string m_family;
    double m_scale;
    std::vector<Sprite> m_sprites;
    std::vector<PageSize> m_pages;
};

// Draws one entry and checks that its line gives no value that nobody uses.
DrawnPicture DrawEntry(const PictureEntry& entry, DrawingReader& drawings, double scale);
