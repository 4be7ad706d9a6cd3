// There is nothing here but the precompiled header.
