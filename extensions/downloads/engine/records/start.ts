/**
 * The records’ side of the start: has `work` carry out the jobs `downloads.save`, fails the downloads
 * whose job is gone, stops one whose run was stopped (`e.runs.onEnded`), and takes off the list what
 * left the Library.
 */
export function startRecords() {}

/** Ends what is running and removes every record and its picture; what was saved stays. */
export async function resetRecords() {}
