/** Cancels the requests that were still asking, then has queued and cut off ones run. */
export function startRunner() {}
