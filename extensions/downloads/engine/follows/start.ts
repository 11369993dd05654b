/**
 * Has looks carried out by the jobs `downloads.follow` (on schedule) and `downloads.check` (at once),
 * and schedules again each follow whose job is gone.
 */
export function startFollows() {}

/** Ends the looks and removes every follow with its folder. */
export async function resetFollows() {}
