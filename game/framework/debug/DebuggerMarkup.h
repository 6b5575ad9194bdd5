#pragma once
#include <chrono>
#include <cstdint>
#include <string>
#include <vector>

namespace brawl::GameRuntime {

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Color32&) const = default;
    /// "ffeb04ff"
    std::string ToText() const;
};

/// A stretch of text that looks the same.
struct MarkupRun {
    std::string text;
    Color32 color;
    bool bold = false;
    bool operator==(const MarkupRun&) const = default;
};

/// What the debugger's pages are made of. Texts may have <b> and <color=…>; any other tag is text.
class DebuggerMarkup {
public:
    /// Pixels for a length on a screen of 1280 x 720.
    static float Pixels(float length);
    static std::vector<MarkupRun> Read(const std::string& text);

    /// Long lines are broken when all of the text has one colour.
    static void Label(const std::string& text);
    /// Sizes are lengths as above.
    static bool Button(const std::string& text, float width, float height);
    /// Buttons side by side of which one is marked; returns the marked or the pressed one.
    static int Toolbar(int selected, const std::vector<std::string>& texts, float height);
    /// A line that can be chosen; returns whether it is afterwards.
    static bool Toggle(bool on, const std::string& text);
    /// Scrolls the page that is being written down to its last line.
    static void ScrollToEnd();
};

using LocalTime = std::chrono::system_clock::time_point;
/// By the formats of `strftime`.
std::string FormatLocalTime(LocalTime time, const char* format);

}  // namespace brawl::GameRuntime
