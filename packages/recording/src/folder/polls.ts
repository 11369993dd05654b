import { isPlain } from '../normal/canonical.ts'
import { uuidsIn } from '../normal/ids.ts'
import type { CallSeam, FetchCall, RecordedCall } from '../types/index.ts'

/** Runware’s API: https://runware.ai/docs/en/getting-started/how-to-connect */
const HOST = /(?:^|\.)runware\.ai(?::\d+)?$/

/** Looked up once for each request: every poll asks all that came before it. */
const UUIDS = new WeakMap<object, Set<string>>()

/** The tasks that a request looks after; undefined when it is no such look. */
export function pollId(seam: CallSeam, request: unknown): string | undefined {
  if (seam !== 'fetch' || !isPlain(request)) return undefined
  const { host, body } = request
  if (typeof host !== 'string' || !HOST.test(host)) return undefined
  if (!Array.isArray(body) || body.length === 0) return undefined
  const tasks = body.map((task: unknown) =>
    isPlain(task) && task.taskType === 'getResponse' ? task.taskUUID : undefined,
  )
  return tasks.every((task) => typeof task === 'string') ? tasks.join(',') : undefined
}

/** The call that began these tasks, among those that began until `at`. */
export function originOf(calls: RecordedCall[], id: string, at: number): RecordedCall | undefined {
  const tasks = id.split(',')
  let origin: RecordedCall | undefined
  for (const call of calls) {
    if (call.at > at || call.at < (origin?.at ?? 0) || isPoll(call)) continue
    const uuids = UUIDS.get(call.request) ?? new Set(uuidsIn(call.request))
    UUIDS.set(call.request, uuids)
    if (tasks.every((task) => uuids.has(task))) origin = call
  }
  return origin
}

function isPoll(call: RecordedCall): boolean {
  return call.seam === 'fetch' && call.poll !== undefined
}

/** The latest look at or before `played` milliseconds since the tasks began, else the earliest. */
export function pollAnswer<Call extends Pick<FetchCall, 'poll'>>(
  polls: Call[],
  played: number,
): Call {
  const since = ({ poll }: Call) => poll?.since ?? 0
  const inOrder = polls.toSorted((a, b) => since(a) - since(b))
  const answer = inOrder.findLast((call) => since(call) <= played) ?? inOrder[0]
  if (!answer) throw new Error('no poll to answer with')
  return answer
}
