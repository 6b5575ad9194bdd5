#include "game/framework/debug/GMWindow.h"

#include <imgui.h>
#include <imgui_stdlib.h>

#include "game/framework/lua/LuaServiceInterfaces.h"

namespace brawl::GameRuntime {

static constexpr float kInputHeight = 150;
static constexpr ImU32 kSelectedBackground = IM_COL32(18, 18, 18, 255);

static std::string Trim(const std::string& text) {
    constexpr const char* kBlanks = " \t\r\n\v\f";
    size_t first = text.find_first_not_of(kBlanks);
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

GMWindow::GMWindow() = default;

void GMWindow::Shutdown() { Clear(); }
void GMWindow::Clear() { output_node_list_.clear(); }

const std::deque<GMWindow::InfoNode>& GMWindow::get_Output() { return output_node_list_; }
const std::deque<std::string>& GMWindow::get_History() { return input_list_; }
const std::string& GMWindow::get_Input() { return current_input_text_; }
void GMWindow::set_Input(const std::string& to) { current_input_text_ = to; }

void GMWindow::AddToOutput(const std::string& text) {
    std::string content = Trim(text);
    if (content.empty()) return;
    output_node_list_.push_back({LocalTime::clock::now(), content});
    while (static_cast<int>(output_node_list_.size()) > max_node_) output_node_list_.pop_front();
    hasNewOutput = true;
}

bool GMWindow::SendCmd(const std::string& commandText) {
    std::string command = Trim(commandText);
    if (command.empty()) return false;
    AddToOutput(command);
    queuedCommands.push_back(command);
    return true;
}

void GMWindow::RunQueuedCommands() {
    while (!queuedCommands.empty()) {
        std::string command = queuedCommands.front();
        queuedCommands.pop_front();
        IGMConsole::Get().OnReceiveMsg(command);
    }
}

void GMWindow::Enter() {
    if (!SendCmd(current_input_text_)) return;
    if (input_list_.empty() || input_list_.back() != current_input_text_) input_list_.push_back(current_input_text_);
    while (static_cast<int>(input_list_.size()) > max_node_) input_list_.pop_front();
    cur_select_input_list_node_ = -1;
    current_input_text_.clear();
}

void GMWindow::SelectLast() {
    if (input_list_.empty()) return;
    int index = cur_select_input_list_node_ < 0 ? static_cast<int>(input_list_.size()) : cur_select_input_list_node_;
    cur_select_input_list_node_ = std::max(index - 1, 0);
    current_input_text_ = input_list_[cur_select_input_list_node_];
}

void GMWindow::SelectNext() {
    int next = cur_select_input_list_node_ + 1;
    if (cur_select_input_list_node_ < 0 || next >= static_cast<int>(input_list_.size())) return;
    cur_select_input_list_node_ = next;
    current_input_text_ = input_list_[next];
}

void GMWindow::CopyToInput() {
    std::string all;
    for (const InfoNode& node : output_node_list_) {
        if (!node.Selected) continue;
        for (const MarkupRun& run : DebuggerMarkup::ParseMarkup(node.InfoContent)) all += run.text;
        all += "\n";
    }
    current_input_text_ = Trim(all);
}

// --- Drawing

void GMWindow::OnDraw() {
    if (ImGui::Button("Clear All", {DebuggerMarkup::ScaleLength(100), 0})) Clear();
    ImGui::SameLine(0, DebuggerMarkup::ScaleLength(50));
    if (ImGui::Button("Copy Selected")) CopyToInput();
    DrawOutput();
    DrawInput();
}

void GMWindow::DrawOutput() {
    const float inputHeight = DebuggerMarkup::ScaleLength(kInputHeight) + ImGui::GetStyle().ItemSpacing.y;
    ImGui::BeginChild("output", {0, -inputHeight}, true);
    for (InfoNode& node : output_node_list_) {
        ImGui::PushID(&node);
        ImGui::Checkbox("##selected", &node.Selected);
        ImGui::SameLine();
        ImGui::AlignTextToFramePadding();
        if (node.Selected) {
            ImVec2 from = ImGui::GetCursorScreenPos(), size = ImGui::CalcTextSize(node.InfoContent.c_str());
            ImVec2 to = {from.x + size.x, from.y + std::max(size.y, ImGui::GetFrameHeight())};
            ImGui::GetWindowDrawList()->AddRectFilled(from, to, kSelectedBackground);
        }
        DebuggerMarkup::DrawLabel(node.InfoContent);
        ImGui::PopID();
    }
    if (std::exchange(hasNewOutput, false)) DebuggerMarkup::ScrollPageToEnd();
    ImGui::EndChild();
}

void GMWindow::DrawInput() {
    constexpr float kArrowWidth = 36, kEnterWidth = 140;
    const float buttonsWidth =
        DebuggerMarkup::ScaleLength(kArrowWidth + kEnterWidth) + 2 * ImGui::GetStyle().ItemSpacing.x;
    if (std::exchange(wantsFocus, false) || ImGui::IsWindowAppearing()) ImGui::SetKeyboardFocusHere();
    // The Return key sends the command. Ctrl+Return inserts a line break.
    bool entered = ImGui::InputTextMultiline(
        "##input", &current_input_text_, {-buttonsWidth, DebuggerMarkup::ScaleLength(kInputHeight)},
        ImGuiInputTextFlags_EnterReturnsTrue | ImGuiInputTextFlags_CtrlEnterForNewLine);
    ImGui::SameLine();
    ImGui::BeginGroup();
    ImGui::Dummy({0, DebuggerMarkup::ScaleLength(15)});
    if (ImGui::Button("<<", {DebuggerMarkup::ScaleLength(kArrowWidth), DebuggerMarkup::ScaleLength(50)})) SelectLast();
    ImGui::Dummy({0, DebuggerMarkup::ScaleLength(5)});
    if (ImGui::Button(">>", {DebuggerMarkup::ScaleLength(kArrowWidth), DebuggerMarkup::ScaleLength(50)})) SelectNext();
    ImGui::EndGroup();
    ImGui::SameLine();
    if (DebuggerMarkup::DrawButton("Enter", kEnterWidth, kInputHeight) || entered) {
        Enter();
        wantsFocus = true;
    }
}

}  // namespace brawl::GameRuntime
