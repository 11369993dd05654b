/** Moves an experiment of the old layout into Documents; `hooks.moveOld` is this. */
export function moveOld(_id: string) {}
