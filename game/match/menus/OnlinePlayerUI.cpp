/*
 * Places a header with name, title and flag over each visible fighter and moves emoticons along
 * with their fighters. Init fetches the fighters, and Update calls Populate on each frame.
 * Populate fills and positions the headers, hides the unused ones and finally pushes overlapping
 * names apart. Emoticons take a separate path: SetTarget stores an object in one of four places,
 * Update moves it, and a routine destroys it after three seconds.
 */
#include "game/match/menus/OnlinePlayerUI.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Rectangle.h"
#include "engine/canvas/Text.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/TimeHandler.h"
#include "game/framework/util/UIExtension.h"
#include "game/presentation/motion/CodeStateAnimation.h"
#include "game/social_ui/core/UmboTool.h"

namespace brawl {

Ref<OnlinePlayerUI> OnlinePlayerUI::instance;

Ref<OnlinePlayerUI> OnlinePlayerUI::get_instance() { return instance; }

void OnlinePlayerUI::Created() {
    instance = this;
    for (size_t i = 0; i < mPlayerTexts.size() && i < mPlayerColors.size(); ++i)
        mPlayerTexts[i]->color = mPlayerColors[i];
}

// The list of fighters is filled only here. Until then, no names appear and emoticon positions are
// zero.
void OnlinePlayerUI::Init() {
    mClients = Corvale::ISceneManager::Get().GetAllPlayerList();
    Populate();
}

void OnlinePlayerUI::OnUpdated() { Populate(); }

void OnlinePlayerUI::SetActive(bool active) {
    mIsActive = active;
    // With true, all headers appear at first, and the next Populate hides those without a fighter
    // to show.
    for (const Ref<SceneObject>& header : mPlayerHeaders) header->SetActive(active);
}

void OnlinePlayerUI::Populate() {
    std::vector<bool> isShown(mPlayerHeaders.size());
    if (mIsActive && TimeHandler::pauseTime > 0)  // hides the names during a pause, but not in online matches
        for (const Ref<Controller>& fighter : mClients) {
            // The slot comes from the fighter's playerID and not from its place in the list. An ID
            // without a header is skipped.
            if (!fighter || fighter->playerID < 0 || fighter->playerID >= static_cast<int>(isShown.size())) continue;
            if (fighter->player_name.empty()) continue;                     // the bots of local matches have no name
            if (!fighter->get_object()->get_activeInHierarchy()) continue;  // the fighter is hidden
            auto slot = static_cast<size_t>(fighter->playerID);
            isShown[slot] = true;
            ShowNameAboveFighter(slot, *fighter);
        }
    std::vector<size_t> slots;
    for (size_t i = 0; i < isShown.size(); ++i) {
        mPlayerHeaders[i]->SetActive(isShown[i]);
        if (isShown[i]) slots.push_back(i);
    }
    // Has to come last, because it compares the positions that the names have received in this
    // frame.
    SeparateOverlappingNames(slots);
}

void OnlinePlayerUI::SeparateOverlappingNames(const std::vector<size_t>& slots) {
    constexpr float kGap = 2;
    // Corner 0 is used as the lower left and corner 2 as the upper right.
    auto cornersOf = [&](size_t slot) {
        return mPlayerTexts[slot]->get_object()->get_parent()->GetComponent<engine::Rectangle>()->get_worldCorners();
    };
    // Each name is compared with those of earlier slots, which stay in place. If another name's
    // top is at 130 and this one's bottom is at 120, this one moves up by 130 - 120 + 2 = 12 and
    // ends 2 above it. Names only move upwards, so the repeated search comes to an end. Edges that
    // merely touch don't count as an overlap.
    for (size_t i = 0, below = 0; i < slots.size(); below = 0, ++i)
        while (below < i) {
            auto own = cornersOf(slots[i]), other = cornersOf(slots[below++]);
            bool isBeside = own[0].x >= other[2].x || own[2].x <= other[0].x;
            if (isBeside || own[0].y >= other[2].y || own[2].y <= other[0].y) continue;
            const Ref<SceneObject>& header = mPlayerHeaders[slots[i]];
            header->set_position(header->get_position() + Vector3(0, other[2].y - own[0].y + kGap, 0));
            below = 0;  // start again, because the name may now overlap with another one
        }
}

void OnlinePlayerUI::ShowNameAboveFighter(size_t slot, Controller& fighter) {
    constexpr float kMaxNameWidth = 170;  // longer names would cover other fighters
    Ref<Camera> camera = Camera::get_main();
    if (camera && fighter.get_Torso())
        mPlayerHeaders[slot]->set_position(
            camera->WorldToScreenPoint(fighter.get_Torso()->get_position() + Vector3(0, 1.5f, 0)));
    UIExtension::SetTextAutoAdaptLength(mPlayerTexts.at(slot), fighter.player_name, kMaxNameWidth);
    Ref<Material> fighterMaterial = fighter.info ? fighter.info->GetCharMaterial() : nullptr;
    // Mixes 35 percent of white into the fighter's color, so a channel of 0.2 becomes 0.48.
    if (fighterMaterial) mPlayerTexts[slot]->color = Lerp(fighterMaterial->get_color(), Color(1, 1, 1), 0.35f);
    mPlayerTitleTexts.at(slot)->text = fighter.player_title;
    mCodeStateAnimation.at(slot)->state1 = true;
    // This runs on every frame, so the flag is updated only when the nation differs from the
    // stored one.
    if (flags[slot] != fighter.nation) ShowFlag(slot, fighter.nation);
}

/// Shows the flag of a nation, or hides it if "nation" is empty. If the nation is unknown, the previous flag remains.
void OnlinePlayerUI::ShowFlag(size_t slot, const std::string& nation) {
    // Stored before the lookup, so that an unknown nation isn't looked up again on each frame.
    flags[slot] = nation;
    Ref<engine::Image> flag = mCodeStateAnimation[slot]->GetComponent<engine::Image>();
    if (!flag) return;
    if (nation.empty() || UmboTool::ShowNation(flag, nation)) flag->get_object()->SetActive(!nation.empty());
}

// --- Emoticons

Vector3 OnlinePlayerUI::getEmoticonPos(int id) {
    // An ID without a fighter or torso gives the zero vector instead of an error.
    if (id < 0 || id >= static_cast<int>(mClients.size()) || !mClients[id] || !mClients[id]->get_Torso()) return {};
    return mClients[id]->get_Torso()->get_position() + Vector3(0, 3, 0);
}

bool OnlinePlayerUI::isShowing(int id) { return id >= 0 && id < 4 && targets[id]; }

void OnlinePlayerUI::SetTarget(Ref<SceneObject> target, int id) {
    // If the place is taken, the new object is neither moved nor stored nor destroyed, so it
    // remains the caller's concern.
    if (id < 0 || id >= 4 || targets[id]) return;
    target->set_position(getEmoticonPos(id));
    targets[id] = target;
    StartRoutine(RemoveEmoticonLater(static_cast<size_t>(id)));
}

Routine OnlinePlayerUI::RemoveEmoticonLater(size_t slot) {
    co_await Seconds{3};
    // SetTarget refuses a place that is in use, so this is still the object for which the routine
    // was started. Clearing the entry makes the place available again.
    Scene::Destroy(targets[slot]);
    targets[slot] = nullptr;
}

void OnlinePlayerUI::Update() {
    Populate();
    // While the display is inactive, emoticons stop following their fighters, but their three
    // seconds continue.
    if (!mIsActive) return;
    for (int id = 0; id < 4; ++id) {
        if (!targets[id]) continue;
        Vector3 position = getEmoticonPos(id);
        // Only the height and depth follow the fighter; x is fixed.
        targets[id]->set_position({-9, position.y, position.z});
        targets[id]->SetActive(true);
    }
}

}  // namespace brawl
