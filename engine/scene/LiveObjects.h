#pragma once
#include <cstddef>
#include <vector>

namespace brawl::engine {

class Object;
struct Type;

/// Everything alive that references can point to: for tools that look into the running program.
class LiveObjects {
public:
    /// All of a class and those derived from it, oldest first; also those in templates.
    static std::vector<Object*> Find(const Type& type);
    /// Memory that the object takes, with its texts and lists, and with what an asset keeps elsewhere. What it shares
    /// with others isn't counted.
    static size_t GetBytes(Object& object);

private:
    friend class Object;
    static void Add(Object& object);
    static void Remove(Object& object);
};

}  // namespace brawl::engine
