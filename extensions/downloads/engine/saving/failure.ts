import { type Problem, present } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { lastError } from '../program/last-error.ts'
import { withoutKeys } from '../program/without-keys.ts'
import { problemOf, refusalKind } from '../reading/problems.ts'
import { SAY } from '../reading/words.ts'
import type { RunEnd } from '../types/program.ts'

/** Why a download failed; `done` is the share that had come, `siteName` the site’s name for people. */
export function failureOf(
  { code, err, missing, fix }: RunEnd,
  done: number,
  siteName: string,
): Problem {
  const detail =
    lastError(err) ?? (withoutKeys(err.trim().split('\n').at(-1) ?? '') || `exit ${code}`)
  if (missing !== undefined) return present({ line: missing, fix, detail })
  if (/no space left|disk full|errno 28/i.test(detail)) return diskFull(detail)
  const kind = problemOf(detail)
  const percent = Math.round(done * 100)
  if (kind === 'failed' && percent > 0) {
    const line = `The site stopped sending at ${percent}%.`
    return { line, fix: 'Start it again: it picks up where it stopped.', detail }
  }
  return { ...SAY[kind](siteName), detail }
}

export function diskFull(detail: string): Problem {
  const line = `Your ${platformWords().computer}’s disk is full.`
  return { line, fix: 'Make some room, then start it again.', detail }
}

/**
 * How many videos of a playlist the site won’t give, when nothing else went wrong; else nothing. They
 * fail at every try, and would keep the others from the Library.
 */
export function refusedIn(err: string): number | undefined {
  const errors = err.split('\n').filter((line) => line.startsWith('ERROR:'))
  const isRefused = (line: string) =>
    ['signin', 'gone'].includes(refusalKind(line)) || problemOf(line) === 'region'
  return errors.length > 0 && errors.every(isRefused) ? errors.length : undefined
}
