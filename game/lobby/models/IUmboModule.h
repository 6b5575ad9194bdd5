#pragma once

namespace brawl {

/// Base class of the lobby client's modules for the local user, friends, chats and teams.
class IUmboModule {
public:
    virtual ~IUmboModule();

    /// Deletes the data of the session. Called when the session ends.
    virtual void Destroy() = 0;

protected:
    IUmboModule();
};

}  // namespace brawl
