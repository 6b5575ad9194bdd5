/*
 * Lets the running game call functions of global Lua tables, for updates, events, SDK results,
 * translation and the server connection. `Get` fetches a table by name on each use, and the
 * methods pass their arguments on through `Call`. Most calls only notify, but those of `ILanguage`
 * return a string from Lua.
 */
#include "game/framework/lua/LuaServiceInterfaces.h"

#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

ILuaModuleUpdate ILuaModuleUpdate::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaModuleUpdate>("ModuleManager");
}
// `LuaComponent::Update` passes the scaled frame time first and the unscaled one second.
void ILuaModuleUpdate::Update(float elapse_second, float real_elapse_second) const {
    Call("Update", elapse_second, real_elapse_second);
}

ILuaTickManager ILuaTickManager::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaTickManager>("TickSystem");
}
// Only the number crosses over, so the script must keep its own mapping from numbers to functions.
void ILuaTickManager::OnTick(uint32_t func_id) const { Call("OnTick", func_id); }

ILuaEventManager ILuaEventManager::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaEventManager>("EventManager");
}
// Carries no data besides the id, so subscribers must fetch details themselves.
void ILuaEventManager::FireFromCSharp(int event_id) const { Call("FireFromCSharp", event_id); }

IGMConsole IGMConsole::Get() { return LuaBehaviour::GetLuaEnv()->GetGlobalTable<IGMConsole>("GMConsole"); }
void IGMConsole::OnReceiveMsg(const std::string& msg) const { Call("OnReceiveMsg", msg); }

IPathLoading IPathLoading::Get() { return LuaBehaviour::GetLuaEnv()->GetGlobalTable<IPathLoading>("PathLoading"); }
void IPathLoading::SplashAnimTrigger(const std::string& msg) const { Call("SplashAnimTrigger", msg); }

ISDKManager ISDKManager::Get() { return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ISDKManager>("SDKCallbackManager"); }
void ISDKManager::SDKCallback_FinishInit(int code, const std::string& msg) const {
    Call("SDKCallback_FinishInit", code, msg);
}
void ISDKManager::SDKCallback_LoginDone(int code, const std::string& msg) const {
    Call("SDKCallback_LoginDone", code, msg);
}
void ISDKManager::SDKCallback_LoginOutDone(int code, const std::string& msg) const {
    Call("SDKCallback_LoginOutDone", code, msg);
}
// Returns nothing despite its name, so an answer from the script must take another way.
void ISDKManager::SDKCallback_GetAutoLoginValue() const { Call("SDKCallback_GetAutoLoginValue"); }

namespace Corvale {

ILanguage ILanguage::Get() { return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILanguage>("Language"); }
// Needs a result, unlike the notifications above, so the Lua function must return a string.
std::string ILanguage::GetLanguageResName(int text_type) const {
    return Call<std::string>("GetLanguageResName", text_type);
}
std::string ILanguage::GetLanguageContent(const std::string& origal_conent) const {
    return Call<std::string>("GetLanguageContent", origal_conent);
}

ICly2SvoConnMgr ICly2SvoConnMgr::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ICly2SvoConnMgr>("Cly2SvoConnection");
}
// The only one of the three connection callbacks with an argument: a disconnection reaches the
// script without a reason.
void ICly2SvoConnMgr::OnConnectFailed(int err_code) const { Call("OnConnectFailed", err_code); }
void ICly2SvoConnMgr::OnConnected() const { Call("OnConnected"); }
void ICly2SvoConnMgr::OnDisConnected() const { Call("OnDisConnected"); }

}  // namespace Corvale
}  // namespace brawl
