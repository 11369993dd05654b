import { notBuilt } from '../state/not-built.ts'
import type { LibraryItem, NewItem } from '../types/item.ts'
import type { JobContext } from '../types/job.ts'

/** Saving ends the job’s work: it names the result itself, and saves nothing after a stop. */
export type SavingJob = Pick<JobContext, 'setResult' | 'signal'>

interface Result {
  /** With its dot. */
  ending: string
  /** Writes the result to the path given. */
  produce(out: string): Promise<void>
}

export interface NewResult extends Result {
  kind: 'image' | 'video'
  /** Ends the new item’s title: "speed2x". */
  suffix: string
  fields?: NewItem
}

export interface Replacement extends Result {
  /** Endings of the item’s file that it may keep. */
  keeps: string[]
  /** The result’s length, when it is another. */
  seconds?: number
}

/** Takes a result into the Library as a new item, on the Stash when its source is there. */
export async function saveAsNew(
  item: LibraryItem,
  result: NewResult,
  job: SavingJob,
): Promise<LibraryItem> {
  return notBuilt('saveAsNew', item, result, job)
}

/** Puts a result in place of an item’s file, which becomes an item of its own in the Trash. */
export async function replaceOriginal(
  item: LibraryItem,
  result: Replacement,
  job: SavingJob,
): Promise<LibraryItem> {
  return notBuilt('replaceOriginal', item, result, job)
}
