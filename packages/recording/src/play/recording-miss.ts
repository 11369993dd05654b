import { isPlain } from '../normal/canonical.ts'
import type { CallSeam, Difference } from '../types/index.ts'

const MOST_DIFFERENCES = 6
const MOST_ARGUMENTS = 160
const MOST_VALUE = 120

export interface Miss {
  seam: CallSeam
  request: unknown
  /** The recorded request that is most alike. */
  nearest?: unknown
  diff: Difference[]
  /** What was asked, in place of the request in words. */
  detail?: string
}

/** Something was asked that the recording doesn’t hold. */
export class RecordingMiss extends Error {
  override name = 'RecordingMiss'
  readonly seam: CallSeam
  readonly request: unknown
  readonly nearest: unknown
  readonly diff: Difference[]

  constructor(miss: Miss) {
    super(missWords(miss))
    this.seam = miss.seam
    this.request = miss.request
    this.nearest = miss.nearest
    this.diff = miss.diff
  }
}

function missWords({ seam, request, nearest, diff, detail }: Miss): string {
  return `Not in the recording (${seam}): ${detail ?? askedWords(seam, request)}${ending(nearest, diff)}`
}

function ending(nearest: unknown, diff: Difference[]): string {
  if (nearest === undefined) return ' — nothing like it was recorded'
  if (diff.length === 0) return ' — asked more often than it was recorded'
  const places = diff
    .slice(0, MOST_DIFFERENCES)
    .map(({ path, recorded, now }) => `${path}: was ${short(recorded)}, now ${short(now)}`)
  return ` — the nearest recorded differs at ${places.join('; ')}`
}

function askedWords(seam: CallSeam, request: unknown): string {
  if (!isPlain(request)) return short(request)
  const { method, host, path, cmd, args, kind, experiment } = request
  if (seam === 'fetch') return `${method} ${host}${path}`
  if (seam === 'bench') return `${kind} in ${experiment}`
  if ((seam === 'exec' || seam === 'spawn') && Array.isArray(args)) {
    return `${cmd} ${args.join(' ')}`.slice(0, MOST_ARGUMENTS)
  }
  return short(request)
}

/** A value in one short line; also what a wrapper tells of a line. */
export function short(value: unknown): string {
  const json = JSON.stringify(value) ?? 'nothing'
  return json.length > MOST_VALUE ? `${json.slice(0, MOST_VALUE - 3)}…` : json
}
