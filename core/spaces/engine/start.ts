/** Makes Spaces work in its engine. Wired up as its parts arrive. */
export function start() {}
