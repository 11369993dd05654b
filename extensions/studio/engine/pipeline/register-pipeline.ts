/** Registers who reads new items, cuts videos and looks for duplicates. */
export function registerPipeline() {}
