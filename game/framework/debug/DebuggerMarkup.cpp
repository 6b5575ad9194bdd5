#include "game/framework/debug/DebuggerMarkup.h"

#include <fmt/format.h>
#include <imgui.h>

#include <ctime>

#include "engine/render/Material.h"

namespace brawl::GameRuntime {
namespace {

Color32 ToColor32(engine::Color color) {
    auto byte = [](float channel) { return static_cast<uint8_t>(engine::Clamp01(channel) * 255 + 0.5f); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

ImVec2 GetTextSize(const std::vector<MarkupRun>& runs) {
    ImVec2 size(0, ImGui::GetTextLineHeight());
    for (const MarkupRun& run : runs) size.x += ImGui::CalcTextSize(run.text.c_str()).x;
    return size;
}

/// Draws the first line of a text at this position. Doesn't reserve space for it in the layout.
void DrawFirstLine(ImVec2 at, const std::vector<MarkupRun>& runs) {
    ImDrawList& list = *ImGui::GetWindowDrawList();
    for (const MarkupRun& run : runs) {
        size_t end = run.text.find('\n');
        std::string line = run.text.substr(0, end);
        ImU32 color = IM_COL32(run.color.r, run.color.g, run.color.b, run.color.a);
        list.AddText(at, color, line.c_str());
        if (run.bold) list.AddText({at.x + DebuggerMarkup::ScaleLength(1), at.y}, color, line.c_str());
        if (end != std::string::npos) return;
        at.x += ImGui::CalcTextSize(line.c_str()).x;
    }
}

void DrawCenteredInLastItem(const std::string& text) {
    std::vector<MarkupRun> runs = DebuggerMarkup::ParseMarkup(text);
    ImVec2 from = ImGui::GetItemRectMin(), to = ImGui::GetItemRectMax(), size = GetTextSize(runs);
    DrawFirstLine({(from.x + to.x - size.x) / 2, (from.y + to.y - size.y) / 2}, runs);
}

/// Returns where to split a text that begins at `from`. Long texts must be drawn in several parts, because ImGui
/// crashes if it has to wrap 16,384 characters.
size_t FindSplitPosition(const std::string& text, size_t from) {
    constexpr size_t kMaxCharacters = 10'000;
    if (text.size() - from <= kMaxCharacters) return text.size();
    const size_t blank = text.find_last_of(" \n", from + kMaxCharacters - 1);
    return blank == std::string::npos || blank < from ? from + kMaxCharacters : blank + 1;
}

}  // namespace

std::string Color32::ToHexText() const { return fmt::format("{:02x}{:02x}{:02x}{:02x}", r, g, b, a); }

std::vector<MarkupRun> DebuggerMarkup::ParseMarkup(const std::string& text) {
    std::vector<MarkupRun> runs;
    std::vector<Color32> colors = {Color32()};
    int bold = 0;
    MarkupRun run;
    auto next = [&] {
        if (!run.text.empty()) runs.push_back(run);
        run = {"", colors.back(), bold > 0};
    };
    for (size_t at = 0; at < text.size();) {
        size_t close = text[at] == '<' ? text.find('>', at) : std::string::npos;
        std::string tag = close == std::string::npos ? "" : text.substr(at + 1, close - at - 1);
        engine::Color color;
        if (tag == "b") {
            ++bold;
        } else if (tag == "/b" && bold > 0) {
            --bold;
        } else if (tag.starts_with("color=") && engine::ParseColor(tag.substr(6), color)) {
            colors.push_back(ToColor32(color));
        } else if (tag == "/color" && colors.size() > 1) {
            colors.pop_back();
        } else {
            run.text += text[at++];
            continue;
        }
        next();
        at = close + 1;
    }
    next();
    return runs;
}

float DebuggerMarkup::ScaleLength(float lengthAt720p) { return lengthAt720p * ImGui::GetIO().FontGlobalScale; }

void DebuggerMarkup::DrawLabel(const std::string& text) {
    std::vector<MarkupRun> runs = ParseMarkup(text);
    if (runs.size() == 1 && !runs.front().bold) {
        Color32 color = runs.front().color;
        ImGui::PushStyleColor(ImGuiCol_Text, IM_COL32(color.r, color.g, color.b, color.a));
        ImGui::PushTextWrapPos(0);
        const std::string& all = runs.front().text;
        for (size_t from = 0, to; from < all.size(); from = to) {
            to = FindSplitPosition(all, from);
            ImGui::TextUnformatted(all.c_str() + from, all.c_str() + to);
        }
        ImGui::PopTextWrapPos();
        ImGui::PopStyleColor();
        return;
    }
    DrawFirstLine(ImGui::GetCursorScreenPos(), runs);
    ImGui::Dummy(GetTextSize(runs));
}

bool DebuggerMarkup::DrawButton(const std::string& text, float width, float height) {
    bool pressed = ImGui::Button("##button", {ScaleLength(width), ScaleLength(height)});
    DrawCenteredInLastItem(text);
    return pressed;
}

int DebuggerMarkup::DrawToolbar(int selectedIndex, const std::vector<std::string>& texts, float height) {
    int picked = selectedIndex;
    for (int i = 0; i < static_cast<int>(texts.size()); ++i) {
        ImGui::PushID(i);
        if (i > 0) ImGui::SameLine(0, 2);
        ImGui::PushStyleColor(ImGuiCol_Button,
                              ImGui::GetStyleColorVec4(i == selectedIndex ? ImGuiCol_ButtonActive : ImGuiCol_Button));
        if (DrawButton(texts[i], GetTextSize(ParseMarkup(texts[i])).x / ScaleLength(1) + 32, height)) picked = i;
        ImGui::PopStyleColor();
        ImGui::PopID();
    }
    return picked;
}

bool DebuggerMarkup::DrawSelectableLine(bool isSelected, const std::string& text) {
    ImVec2 at = ImGui::GetCursorScreenPos();
    if (ImGui::Selectable("##toggle", isSelected)) isSelected = !isSelected;
    if (ImGui::IsItemVisible()) DrawFirstLine(at, ParseMarkup(text));
    return isSelected;
}

void DebuggerMarkup::ScrollPageToEnd() { ImGui::SetScrollHereY(1); }

std::string FormatLocalTime(LocalTime time, const char* format) {
    std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[64];
    return std::string(text, std::strftime(text, sizeof text, format, &local));
}

}  // namespace brawl::GameRuntime
