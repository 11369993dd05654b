/** Registers who runs the quick tools and saves edits. */
export function registerTools() {}
