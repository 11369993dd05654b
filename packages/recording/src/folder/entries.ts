/* What a flow’s folder holds. */

export const HEAD = 'flow.json'
export const CALLS = 'calls.jsonl'
/** Bodies, outputs and files, each named by its digest. */
export const FILES = 'files'
export const HELPERS = 'helpers'
/** The home as it ended, added by whoever records for others. */
export const HOME_END = 'home-end.zip'
/** Which process records there; only while it does. */
export const RECORDER = 'recorder.pid'
