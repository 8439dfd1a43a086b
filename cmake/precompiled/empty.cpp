// Gives each precompiled header a library to be built for.
