import { notBuilt } from '../not-built.ts'
import type { CallSeam, FetchCall, RecordedCall } from '../types/index.ts'

/** The tasks that a request looks after; undefined when it is no such look. */
export function pollId(seam: CallSeam, request: unknown): string | undefined {
  return notBuilt('pollId', seam, request)
}

/** The call that began these tasks, among those that began until `at`. */
export function originOf(calls: RecordedCall[], id: string, at: number): RecordedCall | undefined {
  return notBuilt('originOf', calls, id, at)
}

/** The latest look at or before `played` milliseconds since the tasks began, else the earliest. */
export function pollAnswer<Call extends Pick<FetchCall, 'poll'>>(
  polls: Call[],
  played: number,
): Call {
  return notBuilt('pollAnswer', polls, played)
}
