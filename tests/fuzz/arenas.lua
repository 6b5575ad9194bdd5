-- An empty place, where the fuzzer builds its maps.
require("test").Arena()
