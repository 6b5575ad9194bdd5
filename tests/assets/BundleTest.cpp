#include "engine/assets/Bundle.h"

#include <gmock/gmock.h>
#include <sodium.h>

#include <thread>

#include "engine/assets/AssetBundle.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleStorage.h"
#include "engine/scene/Loop.h"
#include "tests/TemporaryFolder.h"

using namespace brawl::engine;
using brawl::WriteFile;
using testing::HasSubstr;
using testing::ThrowsMessage;
namespace fs = std::filesystem;

namespace {

constexpr const char* kPatch = "game/lua/patch.dat";
constexpr const char* kIndex = "game/lua/patch_bundle_info.txt";
constexpr const char* kScript = "scripts/patch_patch_main.lua.bytes";

SecretKey CreateSecretKey() {
    PublicKey publicKey;
    SecretKey secretKey;
    crypto_sign_keypair(publicKey.data(), secretKey.data());
    return secretKey;
}

/// Each test has two versions of a bundle. Version 2 is in the folder `shipped`, like the content that is installed
/// with the game. Version 3 is in the folder `player`, like the content that an update has downloaded.
class BundleTest : public testing::Test {
protected:
    void SetUp() override {
        WriteBundleAndIndex(shipped, "return 'shipped'", 2, key);
        WriteBundleAndIndex(player, "return 'updated'", 3, key);
    }

    static void WriteBundleAndIndex(const fs::path& folder, const std::string& script, int64_t version,
                                    const SecretKey& key, const std::string& file = kPatch) {
        std::string bytes = Bundle::Pack({{kScript, script}});
        BundleList list{version, {{file, bytes.size(), Sha256(bytes), {kScript}, {}}}};
        WriteFile(folder / kPatch, bytes);
        WriteFile(folder / kIndex, list.CreateSignedIndexText(key));
    }
    std::string ReadScript() {
        return BundleStorage::OpenBundleWithIndex(kPatch, {player, shipped}, GetPublicKey(key))->Read(kScript);
    }

    SecretKey key = CreateSecretKey();
    brawl::TemporaryFolder root{"bundles"};
    fs::path shipped = root / "shipped", player = root / "player";
};

}  // namespace

TEST_F(BundleTest, UsesTheDownloadedBundleIfItIsUndamaged) {
    EXPECT_EQ(ReadScript(), "return 'updated'");
    fs::remove_all(player);
    EXPECT_EQ(ReadScript(), "return 'shipped'");
}

TEST_F(BundleTest, UsesTheInstalledBundleIfTheDownloadedOneIsDamaged) {
    std::string bundle = ReadFile(player / kPatch), index = ReadFile(player / kIndex);
    std::string otherIndex = ReadFile(shipped / kIndex);
    auto flipBit = [](std::string text, size_t at) {
        text[at] ^= 1;
        return text;
    };
    std::string unsignedIndex = index.substr(0, index.find("signature"));
    struct {
        const char* damage;
        std::function<void()> apply;
    } cases[] = {
        {"half a bundle", [&] { WriteFile(player / kPatch, bundle.substr(0, bundle.size() / 2)); }},
        {"one bit of the bundle", [&] { WriteFile(player / kPatch, flipBit(bundle, bundle.size() / 2)); }},
        {"an empty bundle", [&] { WriteFile(player / kPatch, ""); }},
        {"no bundle", [&] { fs::remove(player / kPatch); }},
        {"half an index", [&] { WriteFile(player / kIndex, index.substr(0, index.size() / 2)); }},
        {"a changed index", [&] { WriteFile(player / kIndex, flipBit(index, 0)); }},
        {"no signature", [&] { WriteFile(player / kIndex, unsignedIndex); }},
        {"the signature of another index",
         [&] { WriteFile(player / kIndex, unsignedIndex + otherIndex.substr(otherIndex.find("signature"))); }},
        {"the index of another bundle", [&] { WriteFile(player / kIndex, otherIndex); }},
        {"no index", [&] { fs::remove(player / kIndex); }},
        {"an index that was signed with another key",
         [&] { WriteBundleAndIndex(player, "return 'evil'", 9, CreateSecretKey()); }},
        {"another bundle under this name",
         [&] { WriteBundleAndIndex(player, "return 'other'", 9, key, "game/lua/other.dat"); }},
        {"an older version", [&] { WriteBundleAndIndex(player, "return 'old'", 1, key); }},
    };
    for (const auto& [damage, apply] : cases) {
        SCOPED_TRACE(damage);
        fs::remove_all(player);
        WriteBundleAndIndex(player, "return 'updated'", 3, key);
        apply();
        EXPECT_EQ(ReadScript(), "return 'shipped'");
    }
}

TEST_F(BundleTest, ReadsBundlesFromTheFirstFolderWithAnUndamagedCopy) {
    std::string bytes = Bundle::Pack({{"yard.txt", "grass"}, {"beach.txt", std::string(5000, 's')}});
    BundleList list{1, {{"maps.dat", bytes.size(), Sha256(bytes), {"beach.txt", "yard.txt"}, {}}}};
    WriteFile(shipped / "maps.dat", bytes);
    WriteFile(player / "maps.dat", bytes.substr(1));
    BundleStorage storage(list, {player, shipped});
    EXPECT_EQ(storage.Read("yard.txt"), "grass");
    EXPECT_EQ(storage.Read("beach.txt"), std::string(5000, 's'));

    WriteFile(shipped / "maps.dat", bytes + "!");
    storage.FreeUnusedMemory();
    EXPECT_THAT([&] { storage.Read("yard.txt"); }, ThrowsMessage<std::runtime_error>(HasSubstr("maps.dat")));
}

/// The game must still find complete content if an update was interrupted between two files, or if a file of the update
/// gets lost later.
TEST_F(BundleTest, UsesAnUpdateOnlyIfItIsComplete) {
    auto createRelease = [&](int64_t version, const std::map<std::string, std::string>& texts) {
        BundleList list{version, {}};
        std::map<std::string, std::string> files;
        for (const auto& [name, text] : texts) {
            std::string bytes = Bundle::Pack({{name + ".txt", text}});
            list.bundles.push_back({name + ".dat", bytes.size(), Sha256(bytes), {name + ".txt"}, {}});
            files[version == 1 ? name + ".dat" : list.bundles.back().get_updateFile()] = bytes;
        }
        return std::pair(files, list.Write(key));
    };
    auto getVersion = [&] { return BundleStorage::Open({player, shipped}, GetPublicKey(key))->get_list().version; };
    auto readTexts = [&] {
        auto storage = BundleStorage::Open({player, shipped}, GetPublicKey(key));
        return storage->Read("rules.txt") + storage->Read("maps.txt") + storage->Read("songs.txt");
    };
    auto [first, firstList] = createRelease(1, {{"rules", "1"}, {"maps", "1"}, {"songs", "1"}});
    for (const auto& [file, bytes] : first) WriteFile(shipped / file, bytes);
    WriteFile(shipped / BundleList::kFile, firstList);

    std::string expected = "111";
    for (int64_t version : {2, 3}) {
        std::string versionText = std::to_string(version);
        auto [files, list] = createRelease(version, {{"rules", versionText}, {"maps", versionText}, {"songs", "1"}});
        for (const auto& [file, bytes] : files) {
            WriteFile(player / file, bytes.substr(0, bytes.size() / 2));
            EXPECT_EQ(readTexts(), expected);
            WriteFile(player / file, bytes);
            EXPECT_EQ(readTexts(), expected);
        }
        WriteFile(player / BundleList::kFile, list);
        expected = versionText + versionText + "1";
        EXPECT_EQ(readTexts(), expected);
        for (const auto& [file, bytes] : files) {
            fs::remove(player / file);
            bool isShipped = file.starts_with("songs");  // the songs are the same in all versions
            EXPECT_EQ(getVersion(), isShipped ? version : 1) << file;
            WriteFile(player / file, bytes);
        }
    }
}

TEST_F(BundleTest, RefusesBundlesOutsideOfTheStorageFolder) {
    std::string bytes = Bundle::Pack({{"secret.txt", "x"}});
    WriteFile(root / "outside.dat", bytes);
    for (const std::string& file : {std::string("../outside.dat"), (root / "outside.dat").string()}) {
        BundleStorage storage({1, {{file, bytes.size(), Sha256(bytes), {"secret.txt"}, {}}}}, {player});
        EXPECT_THAT([&] { storage.Read("secret.txt"); }, ThrowsMessage<std::runtime_error>(HasSubstr("out of")));
    }
}

TEST_F(BundleTest, ListIsUnchangedAfterWritingAndReading) {
    BundleList list{7, {{"a.dat", 5'000'000'000, Sha256("a"), {"a.txt"}, {"b.dat"}}}};
    BundleList readList = BundleList::Read(list.Write(key), GetPublicKey(key));
    EXPECT_EQ(readList.version, 7);
    EXPECT_EQ(readList.bundles, list.bundles);
    EXPECT_THAT([&] { BundleList::Read(list.Write(CreateSecretKey()), GetPublicKey(key)); },
                ThrowsMessage<std::runtime_error>(HasSubstr("signature")));
}

TEST(SignatureTest, ErrorsDoNotContainDamagedKeys) {
    unsigned char key[2];
    for (const char* damagedKey : {"12ab3", "12ab34", "12ax", ""})
        EXPECT_THAT(
            [&] { FromHex(damagedKey, key, sizeof key); },
            ThrowsMessage<std::runtime_error>(testing::StrEq("expected a key or signature with 4 hexadecimal digits")));
}

TEST_F(BundleTest, IndexFilesMayHaveWindowsLineEnds) {
    BundleList list{7, {{"a.dat", 1, Sha256("a"), {"a.txt", "b.txt"}, {}}}};
    std::string text = list.CreateSignedIndexText(key), lines;
    for (char letter : text.substr(0, text.find("signature")))
        lines += letter == '\n' ? "\r\n" : std::string(1, letter);
    EXPECT_EQ(BundleList::ReadIndex(Sign(lines, key), GetPublicKey(key)).bundles, list.bundles);
}

TEST_F(BundleTest, ClosingABundleCanDestroyItsAssets) {
    std::string bytes = Bundle::Pack({{"maps/yard.txt", "grass"}});
    WriteFile(shipped / "maps.dat", bytes);
    auto storage = std::make_shared<BundleStorage>(
        BundleList{1, {{"maps.dat", bytes.size(), Sha256(bytes), {"maps/yard.txt"}, {}}}}, std::vector{shipped});
    Assets::AddSource(storage);

    BundleOpening opening(shipped / "maps.dat");
    while (!opening.get_done()) std::this_thread::yield();
    Ref<AssetBundle> bundle = opening.TakeBundle();
    Ref<Asset> yard = bundle->LoadAsset("yard");
    bundle->Close(false);
    EXPECT_FALSE(bundle);
    EXPECT_TRUE(yard);
    AssetBundle::Open(shipped / "maps.dat")->Close(true);
    EXPECT_FALSE(yard);

    BundleOpening missing(shipped / "beach.dat");
    EXPECT_THROW(missing.TakeBundle(), std::runtime_error);
    Assets::RemoveSource(storage);
    Loop::RunFrame();  // destroys the closed bundle
}
