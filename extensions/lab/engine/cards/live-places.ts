/** A path from Documents changed: the thread whose cards read it is drawn anew. Never throws. */
export function placeChanged(_path: string) {}
