import { badInput, present } from '#packages/contracts'

/** Seconds; 0 is none. */
export interface Trim {
  start?: number
  end?: number
}

export interface TrimArgs {
  before: string[]
  after: string[]
  length?: number
}

/** ffmpeg’s arguments before and after the input, and the seconds that come out. Throws 400. */
export function trimArgs({ start = 0, end = 0 }: Trim, seconds?: number): TrimArgs {
  if (end > 0 && end <= start) throw badInput('The trim ends before it starts.')
  if (seconds !== undefined && start > 0 && start >= seconds) {
    const length = `${Math.round(seconds)} seconds long`
    throw badInput(`The trim starts after the end (it is ${length}).`)
  }
  const stop = end > 0 ? Math.min(end, seconds ?? end) : undefined
  const until = stop ?? seconds
  return present({
    before: start > 0 ? ['-ss', plain(start)] : [],
    after: stop === undefined ? [] : ['-t', plain(stop - start)],
    length: until === undefined ? undefined : until - start,
  })
}

/** To the millisecond: 7.8 less 5.5 is a hair less than 2.3. */
function plain(seconds: number): string {
  return String(Number(seconds.toFixed(3)))
}
