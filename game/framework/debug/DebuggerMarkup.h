#pragma once
#include <chrono>
#include <cstdint>
#include <string>
#include <vector>

namespace brawl::GameRuntime {

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Color32&) const = default;
    /// Returns the color as hexadecimal digits, for example "ffeb04ff".
    std::string ToHexText() const;
};

/// A part of a text in which all characters have the same format.
struct MarkupRun {
    std::string text;
    Color32 color;
    bool bold = false;
    bool operator==(const MarkupRun&) const = default;
};

/// Draws the texts and controls of the debugger. Texts can contain the tags <b> and <color=…>. Other tags are shown as
/// text.
class DebuggerMarkup {
public:
    /// Multiplies a length by the debugger's scale, which is 1 on a screen of 1280 x 720 and also on 1920 x 1080.
    static float ScaleLength(float lengthAt720p);
    /// Splits a text with tags into parts with the same format.
    static std::vector<MarkupRun> ParseMarkup(const std::string& text);

    /// Draws a text. Wraps long lines if the whole text has the same color and isn't bold. Otherwise, draws only the
    /// first line of the text.
    static void DrawLabel(const std::string& text);
    /// Draws a button and returns whether it was pressed. The size refers to a screen of 1280 x 720.
    static bool DrawButton(const std::string& text, float width, float height);
    /// Draws a row of buttons and highlights the one with the index `selectedIndex`. Returns the index of the button
    /// that was pressed, or `selectedIndex`.
    static int DrawToolbar(int selectedIndex, const std::vector<std::string>& texts, float height);
    /// Draws a line that can be selected with a click. Returns whether it is selected now.
    static bool DrawSelectableLine(bool isSelected, const std::string& text);
    /// Scrolls the current page to the line that was drawn last.
    static void ScrollPageToEnd();
};

using LocalTime = std::chrono::system_clock::time_point;
/// Converts a time into text. `format` is the same as for the function `strftime`.
std::string FormatLocalTime(LocalTime time, const char* format);

}  // namespace brawl::GameRuntime
