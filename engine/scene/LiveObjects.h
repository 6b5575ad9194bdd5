#pragma once
#include <cstddef>
#include <vector>

namespace brawl::engine {

class Object;
struct Type;

/// A list of all existing scene objects, components and assets, for debugging tools.
class LiveObjects {
public:
    /// Returns all objects of a class and its subclasses, including those in templates, starting with the oldest.
    static std::vector<Object*> Find(const Type& type);
    /// Returns the memory usage of an object in bytes, including its strings and lists, and data that an asset stores
    /// elsewhere. Data that it shares with other objects isn't included.
    static size_t GetMemoryUsage(Object& object);

private:
    friend class Object;
    static void Add(Object& object);
    static void Remove(Object& object);
};

}  // namespace brawl::engine
