import { count, STEPS_MOST, took } from '#packages/contracts'
import type { CallEntry } from '#packages/sessions'
import type { ThreadStep } from '../../types/threads.ts'
import { lineOf } from '../line-of.ts'
import { CHANGES } from './changes.ts'

/** The steps of one stretch of work, which a phone shows as one line until it is opened. */
export interface Fold {
  id: string
  at: number
  upd: number
  /** Those of a run carry no tool. */
  steps: (ThreadStep & { tool?: string })[]
  /** The files changed. */
  files: Set<string>
  plus: number
  minus: number
}

const READS = new Set(['Read', 'NotebookRead', 'read_file'])
const RUNS = new Set(['Bash', 'shell', 'run_command'])

/** One line for all of a fold. */
export function foldOf({ steps, files, at, upd }: Fold): string {
  const callsOf = (tools: ReadonlySet<string>) =>
    steps.filter(({ tool }) => tool !== undefined && tools.has(tool)).length
  const [reads, runs, changing] = [callsOf(READS), callsOf(RUNS), callsOf(CHANGES)]
  const changed = files.size || changing

  const parts: string[] = []
  if (reads > 0) parts.push(`Read ${count(reads, 'file')}`)
  if (changed > 0) parts.push(`Changed ${changed}`)
  if (runs > 0) parts.push(runs === 1 ? 'Ran a command' : `Ran ${runs} commands`)
  const rest = steps.length - reads - changing - runs
  if (parts.length === 0) {
    parts.push(...steps.slice(0, 2).map(({ text }) => lineOf(text, 60).replace(/\.$/, '')))
  } else if (rest > 0) parts.push(rest === 1 ? '1 more step' : `${rest} more steps`)
  if (!parts.some(Boolean)) parts.push(count(steps.length, 'step'))
  if (upd - at >= 1000) parts.push(tookWords(upd - at))
  return parts.filter(Boolean).join(' · ')
}

/** The steps of a fold as they are sent: only the last of very many. */
export function stepsShown(steps: readonly ThreadStep[]): ThreadStep[] {
  const lastSteps = steps.slice(-STEPS_MOST).map(({ text, state, detail }): ThreadStep => {
    const line = { text: lineOf(text, 200) || text.slice(0, 200), state }
    return detail ? { ...line, detail: lineOf(detail, 200) } : line
  })
  const more = steps.length - lastSteps.length
  return more > 0
    ? [{ text: `and ${more} more before these`, state: 'done' }, ...lastSteps]
    : lastSteps
}

/** What a tool call does, in a few words. */
export function stepOfCall({ text = '', call }: Pick<CallEntry, 'text' | 'call'>): string {
  const { name, args } = call
  if (text.trim()) return `${name} ${text.trim()}`.trim()
  if (name === 'call' && typeof args.name === 'string') return `Called ${args.name}`
  const firstWords = Object.values(args).find((value) => typeof value === 'string' && value !== '')
  return firstWords ? `${name} ${lineOf(String(firstWords), 80)}` : name
}

export function tookWords(ms: number): string {
  return took(ms / 1000)
}
