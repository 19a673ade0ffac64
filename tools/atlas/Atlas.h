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
        int page = 0, x = 0, y = 0;
    };
    struct PageSize {
        int width = 0, height = 0;
    };

    void Pack();
    // Gives them their places on one page. False where it is too small for them.
    static bool Place(std::vector<Sprite*> sprites);
    void ClosePage(std::vector<Sprite*>& sprites);

    std::string m_family;
    double m_scale;
    std::vector<Sprite> m_sprites;
    std::vector<PageSize> m_pages;
};

// Draws one entry and checks that its line gives no value that nobody uses.
DrawnPicture DrawEntry(const PictureEntry& entry, DrawingReader& drawings, double scale);
