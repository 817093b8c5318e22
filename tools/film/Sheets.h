// Saves small copies of pictures side by side, and begins a new sheet when one is full.
#pragma once

#include "engine/render/Picture.h"

#include <filesystem>

class Sheets {
public:
    explicit Sheets(std::filesystem::path into) : folder(std::move(into)) {}
    ~Sheets() { Save(); }

    void Add(const Picture& picture)
    {
        Picture small = picture.Halved();
        if (sheet.rgba.empty())
            sheet = Picture(small.width * Across, small.height * Down);
        sheet.Paste(small, count % Across * small.width, count / Across * small.height);
        if (++count == Across * Down)
            Save();
    }

private:
    static constexpr int Across = 4, Down = 6;

    void Save()
    {
        if (count > 0) {
            sheet.height = sheet.height / Down * ((count + Across - 1) / Across); // no empty rows
            sheet.Save(folder / fmt::format("sheet-{:02}.png", ++number));
        }
        sheet = {};
        count = 0;
    }

    std::filesystem::path folder;
    Picture sheet;
    int count = 0, number = 0;
};
