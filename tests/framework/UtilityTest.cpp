/*
 * Pins down how paths are joined, prefixed and given extensions, and how scene names are cut from
 * paths, including empty input.
 */
#include "game/framework/util/Utility.h"

#include <gtest/gtest.h>

#include "game/framework/resources/ResourceComponent.h"

using namespace brawl;
using Utility::Path;

TEST(UtilityTest, JoinsPathsAndAddsExtensions) {
    EXPECT_EQ(Path::GetCombinePath({}), "");
    EXPECT_EQ(Path::GetCombinePath({"a\\b", "c\\d"}), "a/b/c/d");
    // A part that starts with a slash discards everything before it, so "/a" is lost.
    EXPECT_EQ(Path::GetCombinePath({"/a", "/b", "c"}), "/b/c");
    EXPECT_EQ(Path::GetRemotePath({"/sdcard", "x"}), "file:///sdcard/x");
    EXPECT_EQ(Path::GetRemotePath({"jar:file://app.apk!/assets", "x"}), "jar:file://app.apk!/assets/x");
    EXPECT_EQ(Path::GetResourceNameWithSuffix("game/lua/patch"), "game/lua/patch.dat");
    EXPECT_ANY_THROW(Path::GetResourceNameWithSuffix(""));
}

TEST(UtilityTest, RemovesPathAndExtensionFromSceneNames) {
    using GameRuntime::ResourceComponent;
    EXPECT_EQ(ResourceComponent::GetSceneName("Assets/Scenes/Arena.ventrel"), "Arena");
    EXPECT_EQ(ResourceComponent::GetSceneName("Arena"), "Arena");
    // A leading dot doesn't start an extension, so the name stays whole.
    EXPECT_EQ(ResourceComponent::GetSceneName(".ventrel"), ".ventrel");
    EXPECT_EQ(ResourceComponent::GetSceneName("Assets/Scenes/"), "");
    EXPECT_EQ(ResourceComponent::GetSceneName(""), "");
}
