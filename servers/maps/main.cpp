#include <cstdlib>
#include <exception>
#include <iostream>

#include "servers/maps/MapStore.h"

int main(int count, char** arguments) {
    if (count > 3 || (count > 1 && arguments[1][0] == '-')) {
        std::cerr << "map_store [FOLDER] [PORT]    keeps shared maps; port 8090 unless told otherwise\n";
        return 2;
    }
    try {
        brawl::MapStore store(count > 1 ? arguments[1] : "maps", count > 2 ? std::atoi(arguments[2]) : 8090);
        std::cout << "Maps are at " << store.Url("/maps") << std::endl;
        store.Wait();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
