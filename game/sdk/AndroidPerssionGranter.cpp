#include "game/sdk/AndroidPerssionGranter.h"

namespace brawl {

Callback<bool> AndroidPerssionGranter::PermissionRequestCallback;
Ref<AndroidPerssionGranter> AndroidPerssionGranter::instance_;
JavaValue AndroidPerssionGranter::activity_;
bool AndroidPerssionGranter::enable_logging_ = true;
bool AndroidPerssionGranter::initialized_ = false;

namespace {

constexpr const char* kObject = "AndroidPermissionGranter";

}  // namespace

void AndroidPerssionGranter::GrantPermission(AndroidPermission permission) {
    if (!initialized_ || !instance_) Initialize();
    JavaClass("com.corvale.ventrelplugins.PermissionGranter")
        .Call("grantPermission", {activity_, static_cast<int>(permission), enable_logging_});
}

void AndroidPerssionGranter::Initialize() {
    if (!instance_) Scene::New(kObject)->AddComponent<AndroidPerssionGranter>();
    activity_ = JavaClass("com.ventrel3d.player.VentrelPlayer").Call("currentActivity");
    initialized_ = true;
}

void AndroidPerssionGranter::Created() {
    instance_ = this;
    Scene::KeepAcrossScenes(get_object());
    get_object()->set_name(kObject);
}

void AndroidPerssionGranter::PermissionRequestCallbackInternal(const std::string& message) {
    PermissionRequestCallback(message == "PERMISSION_GRANTED");
}

}  // namespace brawl
