#pragma once
#include <deque>

#include "game/framework/debug/DebuggerManager.h"
#include "game/framework/debug/DebuggerMarkup.h"

namespace brawl::GameRuntime {

/// The debugger's page for commands. Sends each command to the Lua table "GMConsole", and shows the answers.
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
    /// Queues a command for the next update, so that an error in the command can't interrupt the drawing of the page.
    /// Returns false if the command is empty.
    bool SendCmd(const std::string& commandText);
    void RunQueuedCommands();

    // Functions that are called by the buttons of the page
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
    std::deque<InfoNode> output_node_list_;  // oldest first
    std::deque<std::string> input_list_;     // entered commands, oldest first
    std::string current_input_text_;
    int cur_select_input_list_node_ = -1;  // index in `input_list_` while the user browses the history, otherwise -1
    std::deque<std::string> queuedCommands;
    bool hasNewOutput = false;
    bool wantsFocus = false;  // gives the keyboard focus back to the input field after a command
};

}  // namespace brawl::GameRuntime
