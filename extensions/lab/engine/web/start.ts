/** Removes the browser profiles that a crash left (`sweepWeb`). */
export async function startWeb() {}

/** Closes the Lab’s Chrome (`closeWeb`). */
export function stopWeb() {}
