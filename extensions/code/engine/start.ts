/** Wired up as its parts arrive. */
export function start() {}

/** Ends what Code started itself; the helpers’ programs end with the engine. */
export function stop() {}

/** In development: forgets every session and project. */
export async function reset() {}
