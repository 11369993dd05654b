import { notBuilt } from '../state/not-built.ts'

/*
 * Quiet snapshots of a place, in a bare git repository of its record. All of these wait for one
 * another, place by place, and none holds up the engine.
 */

/** Makes the repository when there is none, and the first snapshot; gives its id. */
export async function startSnapshots(
  pile: string,
  message = 'Lab: the question',
): Promise<string | undefined> {
  return notBuilt('startSnapshots', pile, message)
}

/** Undefined when nothing changed since the last one: then `head` names that. */
export async function snapshot(pile: string, message: string): Promise<string | undefined> {
  return notBuilt('snapshot', pile, message)
}

/** The latest snapshot’s id. */
export async function head(pile: string): Promise<string | undefined> {
  return notBuilt('head', pile)
}

/** The id of the place’s files as they are, which no snapshot has yet. */
export async function treeNow(pile: string): Promise<string> {
  return notBuilt('treeNow', pile)
}

/** The paths that differ between two trees or snapshots. */
export async function changedBetween(pile: string, from: string, to: string): Promise<string[]> {
  return notBuilt('changedBetween', pile, from, to)
}

/**
 * Puts the place back as a snapshot has it, and takes one before and one after. When that breaks off,
 * the place is as it was before, and it throws.
 */
export async function restoreTo(
  pile: string,
  id: string,
  message: string,
  before: string,
): Promise<{ before?: string; after?: string }> {
  return notBuilt('restoreTo', pile, id, message, before)
}
