/*
 * Collects the engine's log messages in a list of limited length and shows them in a debug window.
 * A listener adds messages between `Initialize` and `Shutdown`. Each draw counts the levels anew,
 * then draws the toolbar, the visible lines and the details of the selected message, in that
 * order, because each step uses results of the earlier ones.
 */
#include "game/framework/debug/ConsoleWindow.h"

#include <fmt/format.h>
#include <imgui.h>

#include <algorithm>

#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

using Level = engine::LogLevel;

static constexpr float kDetailHeight = 150;

ConsoleWindow::ConsoleWindow() = default;

void ConsoleWindow::Initialize(const std::vector<Ref<Object>>&) {
    // The listener captures `this`, so `Shutdown` must remove it before the window is destroyed.
    listener = engine::Log::AddListener([this](Level level, const std::string& message, const std::string& stack) {
        OnLogMessageReceived(level, message, stack);
    });
}

void ConsoleWindow::Shutdown() {
    // Removed before the list is cleared, so that later messages don't fill it again.
    engine::Log::RemoveListener(listener);
    Clear();
}

void ConsoleWindow::OnLogMessageReceived(Level level, const std::string& message, const std::string& stack) {
    // Asserts are stored as errors, so a search for `Level::Assert` in `FindNewestMessages`
    // doesn't find them.
    if (level == Level::Assert) level = Level::Error;
    // New messages go to the end and the oldest ones leave at the front once there are more than
    // `max_line_`.
    log_node_list_.push_back(std::make_shared<LogNode>(LogNode{LocalTime::clock::now(), level, message, stack}));
    while (static_cast<int>(log_node_list_.size()) > max_line_) log_node_list_.pop_front();
}

// These getters return the result of the last `RefreshCount`, so messages that arrived since then
// are not included.
int ConsoleWindow::get_InfoCount() { return info_count_; }
int ConsoleWindow::get_WarningCount() { return warnning_count_; }
int ConsoleWindow::get_ErrorCount() { return error_count_; }
int ConsoleWindow::get_FatalCount() { return fatal_count_; }

void ConsoleWindow::RefreshCount() {
    // Counts from zero instead of adding up, because old messages drop out of the list. Filters
    // have no influence on the numbers.
    info_count_ = warnning_count_ = error_count_ = fatal_count_ = 0;
    for (const auto& node : log_node_list_) {
        switch (node->LogType) {
            case Level::Info: ++info_count_; break;
            case Level::Warning: ++warnning_count_; break;
            case Level::Error:
            case Level::Assert: ++error_count_; break;
            case Level::Exception: ++fatal_count_; break;
        }
    }
}

void ConsoleWindow::Clear() { log_node_list_.clear(); }

// Walks from the newest message to the oldest and inserts at the front, so the result is in order
// of time. Of equal texts just the newest counts: for A, B, A, C and a `maxCount` of 3 the result
// is B, A, C.
std::vector<std::string> ConsoleWindow::FindNewestMessages(Level level, size_t maxCount, LocalTime sinceTime) {
    std::vector<std::string> found;
    for (auto node = log_node_list_.rbegin(); node != log_node_list_.rend() && found.size() < maxCount; ++node) {
        const std::string& text = (*node)->LogMessage;
        const bool isNew = (*node)->LogTime >= sinceTime && std::find(found.begin(), found.end(), text) == found.end();
        if ((*node)->LogType == level && isNew) found.insert(found.begin(), text);
    }
    return found;
}

Color32 ConsoleWindow::GetLogStringColor(Level level) {
    switch (level) {
        case Level::Info: return info_color_;
        case Level::Warning: return warning_color_;
        case Level::Error:
        case Level::Assert: return error_color_;
        case Level::Exception: return fatal_color_;
    }
    return {};
}

std::string ConsoleWindow::GetLogString(const LogNode& node) {
    // The time format below ends at whole seconds, so the milliseconds are added separately:
    // 1500045 ms leaves 45, which is shown as "045".
    auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(node.LogTime.time_since_epoch()).count();
    return fmt::format("<color=#{}>[{}.{:03}] {}</color>", GetLogStringColor(node.LogType).ToHexText(),
                       FormatLocalTime(node.LogTime, "%H:%M:%S"), milliseconds % 1000, node.LogMessage);
}

bool ConsoleWindow::IsLevelVisible(Level level) {
    switch (level) {
        case Level::Info: return info_filter_;
        case Level::Warning: return warning_filter_;
        case Level::Error:
        case Level::Assert: return error_filter_;
        case Level::Exception: return fatal_filter_;
    }
    // Levels without a filter of their own are shown.
    return true;
}

void ConsoleWindow::OnDraw() {
    // Runs before the toolbar, which shows these numbers. If "Clear All" is clicked, the old
    // counts therefore remain for the rest of this frame.
    RefreshCount();
    DrawToolbar();
    DrawMessages();
    DrawSelectedMessage();
}

void ConsoleWindow::DrawToolbar() {
    if (ImGui::Button("Clear All", {DebuggerMarkup::ScaleLength(100), 0})) Clear();
    ImGui::SameLine();
    ImGui::Checkbox("Lock Scroll", &lock_scroll_);

    struct Filter {
        const char* text;
        int count;
        // A reference, so the checkbox changes the member of the window directly.
        bool& on;
    } filters[] = {{"Info ({0})", info_count_, info_filter_},
                   {"Warning ({0})", warnning_count_, warning_filter_},
                   {"Error ({0})", error_count_, error_filter_},
                   {"Fatal ({0})", fatal_count_, fatal_filter_}};
    // Measured with a sample text instead of the real count, so that the checkboxes don't move
    // when the numbers grow.
    const float width = ImGui::CalcTextSize("Warning (300)").x + 2 * ImGui::GetFrameHeight();
    // Aligns the four columns to the right edge: with an edge at 1000 and a width of 150 they
    // begin at 400.
    float at = ImGui::GetWindowContentRegionMax().x - 4 * width;
    for (Filter& filter : filters) {
        ImGui::SameLine(at);
        // ImGui shows only the text before "###", and uses the rest as the id of the checkbox. The id must not contain
        // the count, because the count may change during a click.
        std::string label = Format(filter.text, {std::to_string(filter.count)}) + "###" + filter.text;
        ImGui::Checkbox(label.c_str(), &filter.on);
        at += width;
    }
}

void ConsoleWindow::DrawMessages() {
    const float spacing = ImGui::GetStyle().ItemSpacing.y;
    // A negative height makes ImGui leave that much space at the bottom, here for the detail area
    // and the gap above it.
    ImGui::BeginChild("lines", {0, -DebuggerMarkup::ScaleLength(kDetailHeight) - spacing}, true);
    std::shared_ptr<LogNode> selected;
    for (const auto& node : log_node_list_) {
        // A hidden line can't be chosen below, so filtering out the selected message also ends its
        // selection.
        if (!IsLevelVisible(node->LogType)) continue;
        // Lines with the same text would otherwise share an id in ImGui.
        ImGui::PushID(node.get());
        if (DebuggerMarkup::DrawSelectableLine(node == selected_node_, GetLogString(*node)) &&
            (!selected || node != selected_node_))  // a clicked line replaces the one that was selected before
            selected = node;
        ImGui::PopID();
    }
    // Assigned after the loop, because the lines are compared with the old selection while they
    // are drawn. If the old message has left the list, this resets the selection.
    selected_node_ = selected;
    if (lock_scroll_) DebuggerMarkup::ScrollPageToEnd();
    ImGui::EndChild();
}

void ConsoleWindow::DrawSelectedMessage() {
    ImGui::BeginChild("detail", {0, DebuggerMarkup::ScaleLength(kDetailHeight)}, true);
    if (const auto& node = selected_node_) {
        ImGui::PushID(node.get());  // each message has its own scroll position
        ImGui::PushStyleColor(ImGuiCol_ChildBg, {0, 0, 0, 0});
        ImGui::BeginChild("text", {-DebuggerMarkup::ScaleLength(70), 0});
        // ImGui reads the background color when the child begins, so it can be restored right
        // away.
        ImGui::PopStyleColor();
        DebuggerMarkup::DrawLabel(
            Format("<color=#{0}>{1}</color>", {GetLogStringColor(node->LogType).ToHexText(), node->LogMessage}));
        // Drawn without formatting, so percent signs in the stack trace have no effect.
        ImGui::TextUnformatted(node->StackTrack.c_str());
        ImGui::EndChild();
        ImGui::SameLine();
        if (DebuggerMarkup::DrawButton("COPY", 60, 30))
            ImGui::SetClipboardText((node->LogMessage + "\n\n" + node->StackTrack).c_str());
        ImGui::PopID();
    }
    // ImGui requires this call for each `BeginChild`, even if nothing was drawn inside.
    ImGui::EndChild();
}

}  // namespace brawl::GameRuntime
