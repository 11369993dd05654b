import { rmSync } from 'node:fs'
import { perEngine } from '#packages/engine'
import { textIn, writeChanged } from '../folder/write-changed.ts'

/*
 * Some edits are on disk while the design is rendered with them, to see whether they break it. A
 * design has one such trial at a time, and no draw begins before it has ended: the drawer would
 * take the text over, or be blamed when it goes.
 */

/** By design: settles once its last trial has ended. */
const last = perEngine(() => new Map<string, Promise<void>>())

/** Has a trial run after those before it. */
export function runTrial<Result>(project: string, trial: () => Promise<Result>): Promise<Result> {
  const line = last()
  const result = (line.get(project) ?? Promise.resolve()).then(trial)
  const leave = () => {
    if (line.get(project) === ended) line.delete(project)
  }
  const ended: Promise<void> = result.then(leave, leave)
  line.set(project, ended)
  return result
}

/** By path: the text that is only there to be judged. */
const onTrial = perEngine(() => new Map<string, string | undefined>())

/** Whether nobody means a file to stay as it is. */
export function isOnTrial(file: string): boolean {
  return onTrial().has(file) && textIn(file) === onTrial().get(file)
}

export async function trialsEnded(project: string): Promise<void> {
  await last().get(project)
}

/** Writes a file and has work judge it. When that throws, the file is as it was. */
export async function tryOut<Result>(
  file: string,
  write: () => void,
  work: () => Promise<Result>,
): Promise<Result> {
  const before = textIn(file)
  write()
  const trial = textIn(file)
  onTrial().set(file, trial)
  try {
    return await work()
  } catch (error) {
    // Whoever wrote it meanwhile keeps their text.
    if (textIn(file) === trial) {
      if (before === undefined) rmSync(file)
      else writeChanged(file, before)
    }
    throw error
  } finally {
    onTrial().delete(file)
  }
}
