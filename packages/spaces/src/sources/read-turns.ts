import { dirname } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { within } from '#packages/os'

/** How many sources are read at a time, in all spaces. */
const AT_ONCE = 4

/** How many of them on this computer. */
const AT_ONCE_HERE = 2
const HERE_MS = 30_000

/** A service that takes longer keeps nobody else waiting. */
const SLOW_MS = 120_000

/** In seconds: a service that asks for a longer wait has had enough for now. */
const LONGEST_WAIT = 600
const WAIT_UNSAID = 30
const RETRIES = 5

/** A drive’s folder, as systems name it. */
const DRIVE = /^\/(?:Volumes|mnt|(?:run\/)?media\/[^/]+)\/[^/]+/

/** Where a source is read. */
export interface ReadPlace {
  /** On this computer a path, or the id of an app’s thing; elsewhere the service that is asked. */
  at: string
  isHere: boolean
}

interface Turn extends ReadPlace {
  hangs?: true
}

interface WaitingTurn {
  place: ReadPlace
  begin(turn: Turn): void
  refuse(error: Error): void
}

export interface ReadTurnsDeps {
  /** Does work after so many milliseconds, unless the answer is called before. */
  after(ms: number, what: string, work: () => void): () => void
  /** The seconds that a service asks to wait; undefined for any other failure. */
  retryAfterOf(error: unknown): number | undefined
}

/**
 * Lets few sources be read at a time. Node has four threads for all files and names, and a file on a
 * drive that no longer answers holds one for good: so only two are read here at a time, and one that
 * hangs keeps its turn. A service that asks for a pause gets one from all reads of it.
 */
export function readTurns({ after, retryAfterOf }: ReadTurnsDeps) {
  const going = new Set<Turn>()
  const pauses = new Set<{ at: string }>()
  let waiting: WaitingTurn[] = []

  function next() {
    waiting = waiting.filter(({ place, begin, refuse }) => {
      const here = [...going].filter(({ isHere }) => isHere)
      const refusal = place.isHere ? hanging(place, here) : undefined
      if (refusal) {
        refuse(refusal)
        return false
      }
      const isPaused = [...pauses].some(({ at }) => at === place.at)
      if (isPaused || going.size >= AT_ONCE) return true
      if (place.isHere && here.length >= AT_ONCE_HERE) return true
      const turn = { ...place }
      going.add(turn)
      begin(turn)
      return false
    })
  }

  async function inTurn<Answer>(place: ReadPlace, read: () => Promise<Answer>): Promise<Answer> {
    const turn = await new Promise<Turn>((begin, refuse) => {
      waiting.push({ place, begin, refuse })
      next()
    })
    const end = () => {
      going.delete(turn)
      next()
    }
    const reading = read().finally(end)
    if (place.isHere) return untilItHangs(turn, reading)
    return reading.finally(after(SLOW_MS, 'spaces: reading the next source', end))
  }

  function untilItHangs<Answer>(turn: Turn, reading: Promise<Answer>): Promise<Answer> {
    return new Promise((resolve, reject) => {
      const stop = after(HERE_MS, 'spaces: giving up a file', () => {
        turn.hangs = true
        reject(noAnswer())
        next()
      })
      reading.then(resolve, reject).finally(stop)
    })
  }

  function pause({ at }: ReadPlace, seconds: number) {
    const its = { at }
    pauses.add(its)
    after(seconds * 1000, 'spaces: reading on', () => {
      pauses.delete(its)
      next()
    })
  }

  return async function read<Answer>(
    place: ReadPlace,
    work: () => Promise<Answer>,
  ): Promise<Answer> {
    for (let retries = 0; ; retries++) {
      try {
        return await inTurn(place, work)
      } catch (error) {
        const wait = retryAfterOf(error)
        if (wait === undefined || wait > LONGEST_WAIT || retries === RETRIES) throw error
        pause(place, wait || WAIT_UNSAID)
      }
    }
  }
}

/** Why a file isn’t begun now, if it isn’t. */
function hanging({ at }: ReadPlace, here: Turn[]): TessaryError | undefined {
  const stuck = here.filter(({ hangs }) => hangs)
  if (stuck.some((turn) => within(at, driveOf(turn.at)))) return noAnswer()
  if (stuck.length < AT_ONCE_HERE) return undefined
  return new TessaryError('Another drive doesn’t answer, and keeps files from being read.', {
    fix: 'Connect that drive again or start The Tessary anew, then read it again.',
    detail: stuck.map((turn) => turn.at).join(', '),
    status: 504,
  })
}

/** The part of this computer that hangs with a path, as far as the path tells. */
function driveOf(path: string): string {
  return DRIVE.exec(path)?.[0] ?? (path.startsWith('/') ? dirname(path) : path)
}

function noAnswer() {
  return new TessaryError('The drive that it is on doesn’t answer.', {
    fix: 'Connect the drive again, then read it again.',
    status: 504,
  })
}
