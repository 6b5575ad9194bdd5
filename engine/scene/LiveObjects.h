#pragma once
#include <cstddef>
#include <vector>

namespace brawl::engine {

class Object;
struct Type;

/// A list of all existing scene objects, components and assets, for debugging tools.
class LiveObjects {
public:
    /// Returns all objects of a class and its subclasses, including objects in templates. The oldest object comes
    /// first.
    static std::vector<Object*> Find(const Type& type);
    /// Returns the memory usage of an object in bytes. This includes its strings, its lists and the data of an asset,
    /// but not data that several objects share.
    static size_t GetMemoryUsage(Object& object);

private:
    friend class Object;
    static void Add(Object& object);
    static void Remove(Object& object);
};

}  // namespace brawl::engine
