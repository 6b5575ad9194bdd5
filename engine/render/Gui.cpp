#include "engine/render/Gui.h"

#include <SDL2/SDL.h>
#include <imgui.h>
#include <imgui_internal.h>
#if __has_include(<backends/imgui_impl_sdl2.h>)
#include <backends/imgui_impl_sdl2.h>
#else
#include <backends/imgui_impl_sdl.h>  // the file's name in Debian 12
#endif

#include <filesystem>
#include <memory>
#include <utility>
#include <vector>

#include "engine/input/Input.h"
#include "engine/render/Painter.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"

namespace brawl::engine {

namespace {

std::unique_ptr<Texture> fontTexture;
std::vector<Painter::Corner> corners;  // static, so that their memory is reused in each frame
std::vector<uint32_t> triangles;
std::vector<SDL_Event> releasedKeys;  // the events since the last frame
bool inFrame = false, hasContent = false;

void SetStyle() {
    ImGui::StyleColorsDark();
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowRounding = 6;
    style.FrameRounding = 4;
    style.GrabRounding = 4;
    style.WindowBorderSize = 0;
    style.FramePadding = {8, 4};
    style.ItemSpacing = {8, 6};
    style.Colors[ImGuiCol_WindowBg] = {0.1f, 0.11f, 0.13f, 0.94f};
    style.Colors[ImGuiCol_TitleBgActive] = {0.2f, 0.23f, 0.29f, 1};
    style.Colors[ImGuiCol_Text] = {0.93f, 0.94f, 0.96f, 1};
}

/// Takes the pointer from the game's input, so that touches and simulated mouse events also reach the debugging tools.
void UpdatePointer() {
    ImGuiIO& io = ImGui::GetIO();
    Vector2 pointer = Input::get_mousePosition();
    io.MousePos = {pointer.x / io.DisplayFramebufferScale.x,
                   io.DisplaySize.y - pointer.y / io.DisplayFramebufferScale.y};
    for (int button = 0; button < 3; ++button) io.MouseDown[button] = Input::IsMouseHeld(button);
}

/// Switches text input on while the debugging tools need it. If an input field of the game is selected, text input is
/// already on, and must stay on afterwards.
void SwitchTextInput(bool isNeeded) {
    static bool wasSwitchedOnHere = false;
    if (isNeeded && !SDL_IsTextInputActive()) {
        SDL_StartTextInput();
        wasSwitchedOnHere = true;
    } else if (!isNeeded && std::exchange(wasSwitchedOnHere, false)) {
        SDL_StopTextInput();
    }
}

}  // namespace

void Gui::Open() {
    if (ImGui::GetCurrentContext()) return;
    ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;
    io.BackendFlags |= ImGuiBackendFlags_RendererHasVtxOffset;  // `Paint` supports the vertex offset of draw commands
    constexpr const char* kFont = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    if (std::filesystem::exists(kFont)) io.Fonts->AddFontFromFileTTF(kFont, 16);
    SetStyle();
    ImGui_ImplSDL2_InitForOpenGL(Window::get_handle(), nullptr);

    unsigned char* pixels;
    int width, height;
    io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
    Picture picture(width, height);
    std::copy(pixels, pixels + size_t(width) * height * 4, picture.get_data());
    fontTexture = std::make_unique<Texture>(std::move(picture));
    fontTexture->set_pointFiltered(true);
    fontTexture->set_name("font of the debugging tools");
}

void Gui::Close() {
    if (!ImGui::GetCurrentContext()) return;
    fontTexture.reset();
    ImGui_ImplSDL2_Shutdown();
    ImGui::DestroyContext();
    inFrame = hasContent = false;
}

void Gui::HandleEvent(const SDL_Event& event) {
    if (!ImGui::GetCurrentContext()) return;
    // Report released keys at the end of the frame, so that a key that is pressed and released within one frame has an
    // effect. ImGui 1.87 and newer do this themselves.
    if (event.type == SDL_KEYUP)
        releasedKeys.push_back(event);
    else
        ImGui_ImplSDL2_ProcessEvent(&event);
}

void Gui::BeginFrame() {
    if (!ImGui::GetCurrentContext()) return;
    if (inFrame) ImGui::EndFrame();  // an exception ended the previous frame early
    ImGui_ImplSDL2_NewFrame();
    UpdatePointer();
    ImGui::NewFrame();
    SwitchTextInput(ImGui::GetIO().WantTextInput);
    inFrame = true;
}

void Gui::EndFrame() {
    if (!inFrame) return;
#if IMGUI_VERSION_NUM < 19150
    // Closes windows that an exception left open. Newer versions of the library do this automatically.
    ImGui::ErrorCheckEndFrameRecover(nullptr);
#endif
    ImGui::Render();
    for (const SDL_Event& event : releasedKeys) ImGui_ImplSDL2_ProcessEvent(&event);
    releasedKeys.clear();
    inFrame = false;
    hasContent = true;
}

void Gui::Paint(Painter& painter, int screenHeight) {
    if (!hasContent || inFrame) return;
    const ImDrawData* data = ImGui::GetDrawData();
    Vector2 scale(data->FramebufferScale.x, data->FramebufferScale.y);
    for (int i = 0; i < data->CmdListsCount; ++i) {
        const ImDrawList& list = *data->CmdLists[i];
        for (const ImDrawCmd& command : list.CmdBuffer) {
            if (command.UserCallback || command.ElemCount == 0) continue;
            corners.clear();
            triangles.clear();
            // Each command uses only a part of the list's vertices.
            uint32_t first = ~0u, last = 0;
            for (unsigned k = 0; k < command.ElemCount; ++k) {
                uint32_t corner = list.IdxBuffer[command.IdxOffset + k];
                first = std::min(first, corner), last = std::max(last, corner);
            }
            for (uint32_t k = first; k <= last; ++k) {
                const ImDrawVert& corner = list.VtxBuffer[command.VtxOffset + k];
                corners.push_back({{corner.pos.x * scale.x, screenHeight - corner.pos.y * scale.y},
                                   {corner.uv.x, corner.uv.y},
                                   corner.col});
            }
            for (unsigned k = 0; k < command.ElemCount; ++k)
                triangles.push_back(list.IdxBuffer[command.IdxOffset + k] - first);
            const ImVec4& clip = command.ClipRect;
            painter.PushClip({clip.x * scale.x, screenHeight - clip.w * scale.y, (clip.z - clip.x) * scale.x,
                              (clip.w - clip.y) * scale.y});
            painter.DrawTriangles(corners, triangles, fontTexture.get());
            painter.PopClip();
        }
    }
}

bool Gui::get_wantsMouse() { return ImGui::GetCurrentContext() && ImGui::GetIO().WantCaptureMouse; }

bool Gui::get_wantsKeyboard() { return ImGui::GetCurrentContext() && ImGui::GetIO().WantCaptureKeyboard; }

}  // namespace brawl::engine
