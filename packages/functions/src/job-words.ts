import { type JobEnd, took, type Wake } from '#packages/contracts'
import type { Call } from './call.ts'
import { openEnded } from './wording.ts'

/** The most lines, and steps, that a job’s end and a peek show. */
export const WAKE_LINES = 20
const WAKE_LINE_CHARS = 400

const SAID = { worked: 'Done', stopped: 'Stopped', interrupted: 'Interrupted', failed: 'Failed' }

/** A short name for what the job does. What a call keeps secret, its job keeps secret too. */
export function jobWords({ fn, input, secret, words }: Call): string {
  const what = openEnded(words)
  try {
    return (!secret && fn.background?.words?.(input)) || what
  } catch {
    return what
  }
}

/** How a job ended, in one line. */
export function headOf(words: string, end: JobEnd, secs: number): string {
  const exit = typeof end.exit === 'number' ? `exit ${end.exit}` : ''
  const why = end.state === 'failed' ? openEnded(end.error?.line ?? end.summary ?? '') : ''
  return [SAID[end.state], words, took(secs), exit, why].filter(Boolean).join(' · ')
}

/** The end of an output, short enough for a model to read. */
export function lastLines(lines: string[]): string[] {
  const all = lines.slice(0, lines.findLastIndex((line) => line.trim()) + 1)
  const before = all.length - WAKE_LINES
  const last = all.slice(-WAKE_LINES).map((line) => {
    const more = line.length - WAKE_LINE_CHARS
    return more > 0 ? `${line.slice(0, WAKE_LINE_CHARS)}… [cut: ${more} characters more]` : line
  })
  return before > 0 ? [`… ${before} lines before`, ...last] : last
}

/** What the agent that started a job is woken with. */
export function wakeText({ job, fn, end, card }: Omit<Wake, 'head' | 'text'>): string {
  const summary = end.summary || card?.summary || ''
  const toldAlready = end.head.includes(openEnded(summary))
  const things = card?.made.map(({ kind, title }) => `${kind} "${title}"`) ?? []
  return [
    `Your background job ${job} (${fn}) ended.`,
    end.head,
    ...(toldAlready ? [] : [summary]),
    ...(things.length ? [`Made: ${things.join('; ')}`] : []),
    ...(end.lines?.length ? ['Its last lines:', ...end.lines] : []),
    `jobs.read { job: "${job}" } gives its whole result. Carry on with what you meant to do with it.`,
  ].join('\n')
}
