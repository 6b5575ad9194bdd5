#pragma once

namespace brawl {

/// One of the four parts of what the lobby client knows.
class IUmboModule {
public:
    virtual ~IUmboModule();

    /// Forgets everything: the session has ended.
    virtual void Destroy() = 0;

protected:
    IUmboModule();
};

}  // namespace brawl
