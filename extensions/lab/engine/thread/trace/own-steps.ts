import { basename, join } from 'node:path'
import { present } from '#packages/contracts'
import { givenWords } from '#packages/engine'
import { targetOf } from '#packages/helpers'
import { pileOf } from '../../places/place-records.ts'
import { lab } from '../../state/lab.ts'
import type { OwnStep, TraceLine } from '../../types/trace.ts'
import { foldersOf } from '../shown-in-place.ts'
import { tenths } from './seconds.ts'
import { readSteps } from './trace-file.ts'

/** By a trace’s lines, to which more are only added. */
const stepsMade = new WeakMap<readonly TraceLine[], { through: number; steps: OwnStep[] }>()

/** The coding helper’s own steps in turn `n` of the chat whose record this folder is. */
export function ownSteps(folder: string, n: number): OwnStep[] {
  const lines = readSteps(folder, n)
  if (!lines) return []
  const before = stepsMade.get(lines)
  if (before?.through === lines.length) return before.steps
  // An experiment’s record is named by its id. Beside a tab, a helper works in the record’s desk.
  const pile = pileOf(lab().root, basename(folder))
  const steps = stepsIn(lines, [...foldersOf(pile), join(folder, 'desk')])
  stepsMade.set(lines, { through: lines.length, steps })
  return steps
}

/** `folders` are those that the helper may have worked in. */
function stepsIn(lines: readonly TraceLine[], folders: readonly string[]): OwnStep[] {
  const handed = new Set(lines.flatMap((line) => (line.kind === 'agent' ? (line.step ?? []) : [])))
  const backs = new Map(
    lines.flatMap((line) => (line.kind === 'back' ? [[line.id, line] as const] : [])),
  )
  return lines.flatMap((line) => {
    if (line.kind !== 'call' || !line.own || handed.has(line.id)) return []
    const { id, t: at, tool, args } = line
    const target =
      shortest(folders.map((folder) => targetOf(tool, args, folder))) || givenWords(args)
    const back = backs.get(id)
    if (!back) return { id, at, tool, target, state: 'doing' }
    const state = back.failed ? 'failed' : 'done'
    return present({ id, at, tool, target, state, secs: tenths(back.t - at), exit: back.exit })
  })
}

/** A path reads so from the folder that it lies in. */
function shortest(targets: readonly string[]): string {
  return targets.reduce((one, other) => (other.length < one.length ? other : one))
}
