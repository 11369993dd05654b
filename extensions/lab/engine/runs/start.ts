/** Ends the runs that a quit or crash left marked as running (`leftBehind`). */
export async function startRuns() {}

/** Stops all runs at once. */
export function stopRuns() {}
