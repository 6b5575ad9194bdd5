/*
 * Loads an asset in steps, one for each call of `ContinueLoading`. First, a thread reads files in
 * rounds, each round fetching what the previous one refers to, until nothing new is found. Then
 * each call creates one referenced asset, and the main asset comes last. Errors of the main asset
 * are kept for `get_asset`.
 */
#include "engine/assets/AssetLoad.h"

#include "engine/assets/BackgroundReading.h"
#include "engine/assets/ContentReferences.h"

namespace brawl::engine {

std::shared_ptr<AssetLoad> AssetLoad::Start(std::string_view name, const Type* type) {
    static std::map<std::pair<std::string, const Type*>, std::weak_ptr<AssetLoad>> running;
    std::erase_if(running, [](const auto& entry) { return entry.second.expired(); });
    std::weak_ptr<AssetLoad>& place = running[{std::string(name), type}];
    auto load = place.lock();
    // A finished load isn't shared, so a new request can try again after a failure.
    if (!load || load->done) place = load = std::make_shared<AssetLoad>(name, type);
    return load;
}

AssetLoad::AssetLoad(std::string_view name, const Type* type) : name(name), type(type) {
    try {
        if (auto file = Assets::FindContentToLoad(name, type))
            StartReading({*file});
        else
            CreateMainAsset();
    } catch (const std::exception&) {
        // For a missing asset, this fails with the same error but stores it in `problem`, so the
        // constructor doesn't throw.
        CreateMainAsset();
    }
}

void AssetLoad::StartReading(std::vector<ContentFile> files) {
    // `insert` returns false for names that were already requested. This ends the rounds even if
    // two files refer to each other.
    std::erase_if(files, [&](const ContentFile& file) { return !requestedFiles.insert(file.name).second; });
    if (!files.empty()) reading = std::async(std::launch::async, ReadFiles, std::move(files));
}

std::vector<AssetLoad::ReadFileResult> AssetLoad::ReadFiles(std::vector<ContentFile> files) {
    std::vector<ReadFileResult> read;
    for (const ContentFile& file : files) {
        try {
            std::string bytes = file.source->Read(file.name);
            std::vector<std::string> references = FindReferencedAssets(file.name, bytes);
            read.push_back({file.name, std::move(bytes), std::move(references)});
        } catch (const std::exception&) {
            // Ignore the error here. Creating the asset will fail with the same error, and report it.
        }
    }
    return read;
}

bool AssetLoad::ContinueLoading() {
    if (done) return true;
    if (reading.valid())
        TakeFilesReadByThread();
    else if (!filesToCreate.empty())
        CreateNextReferencedAsset();
    else
        CreateMainAsset();
    return done;
}

/// Takes the files that the reading thread has finished, and starts reading the files to which they refer.
void AssetLoad::TakeFilesReadByThread() {
    if (!HasFinishedReading(reading)) return;
    // Only the first round has a single requested file, which is the asset's own.
    bool first = requestedFiles.size() == 1;
    std::vector<ContentFile> next;
    for (ReadFileResult& file : reading.get()) {
        for (const std::string& reference : file.references)
            for (ContentFile& found : Assets::FindContentToLoad(reference)) next.push_back(std::move(found));
        if (first)
            bytes = std::move(file.bytes);
        else
            filesToCreate.push_back(std::move(file));
    }
    StartReading(std::move(next));
}

void AssetLoad::CreateNextReferencedAsset() {
    // Starts with the file found last: if the main asset refers to b, and b to c, then c is
    // created before b needs it.
    ReadFileResult file = std::move(filesToCreate.back());
    filesToCreate.pop_back();
    loadedReferences.push_back(file.name);
    try {
        referencedAssets.push_back(Assets::LoadFromFileOrBytes(file.name, nullptr, &file.bytes));
    } catch (const std::exception&) {
        // Ignore the error here. Creating the main asset will fail with the same error, and report it.
    }
}

void AssetLoad::CreateMainAsset() {
    try {
        // Without bytes, for example after a failed read, `Assets` reads the file itself and
        // reports the error.
        asset = Assets::LoadFromFileOrBytes(name, type, bytes.empty() ? nullptr : &bytes);
    } catch (const std::exception&) {
        problem = std::current_exception();
    }
    done = true;
    // Until here, these references prevent `Assets::UnloadUnused` from destroying the assets.
    referencedAssets.clear();
    bytes.clear();
}

float AssetLoad::get_progress() const {
    if (done) return 1;
    // Adds 1 for the main asset: after two of three references, the result is 2 / 4 = 0.5.
    return static_cast<float>(loadedReferences.size()) / static_cast<float>(get_referenceCount() + 1);
}

Ref<Asset> AssetLoad::get_asset() const {
    if (problem) std::rethrow_exception(problem);
    return asset;
}

}  // namespace brawl::engine
