// Intentionally empty. The libraries that build the precompiled headers need a source file.
