#pragma once
#include <deque>

#include "game/framework/debug/DebuggerManager.h"
#include "game/framework/debug/DebuggerMarkup.h"

namespace brawl::GameRuntime {

/// Takes a developer's commands, hands them to the scripts' table "GMConsole", and shows what they answer.
class GMWindow : public IDebuggerWindow {
public:
    struct InfoNode {
        LocalTime InfoTime;
        std::string InfoContent;
        bool Selected = false;
    };

    GMWindow();
    void Shutdown() override;
    void OnDraw() override;

    void AddToOutput(const std::string& text);
    /// False for an empty command. It runs with the next `RunCommands`, so that its errors leave no page half written.
    bool SendCmd(const std::string& command);
    void RunCommands();

    // What the buttons do
    void Enter();
    void SelectLast();
    void SelectNext();
    void CopyToInput();
    void Clear();

    const std::deque<InfoNode>& get_Output();
    const std::deque<std::string>& get_History();
    const std::string& get_Input();
    void set_Input(const std::string& to);

private:
    void DrawOutput();
    void DrawInput();

    int max_node_ = 100;
    std::deque<InfoNode> output_node_list_;  // oldest first, as well as the history
    std::deque<std::string> input_list_;
    std::string current_input_text_;
    int cur_select_input_list_node_ = -1;  // while browsing the history
    std::deque<std::string> sent;
    bool outputGrew = false;
    bool wantsFocus = false;  // back to the input after a command
};

}  // namespace brawl::GameRuntime
