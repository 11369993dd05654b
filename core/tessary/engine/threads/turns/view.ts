import { stat } from 'node:fs/promises'
import { ANSWER_BYTES, type Caller, TURNS_MOST } from '#packages/contracts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { ThreadTurn, ThreadView } from '../../types/threads.ts'
import { isLab } from '../kinds.ts'
import { lookAt } from '../look.ts'
import { noThread, threadRow } from '../rows.ts'
import { type Built, lastExchange } from './built.ts'
import { labTurnsOf } from './lab.ts'
import { turnsOf } from './turns-of.ts'
import { withWork } from './work.ts'

/** One thread with its last turns; with a time, those that changed since and the last exchange. */
export async function threadView(
  n: FeatureState,
  caller: Caller,
  id: string,
  from?: number,
): Promise<ThreadView> {
  const since = Number.isFinite(from) ? from : undefined
  const look = lookAt(n)
  const thread = await threadRow(n, caller, id, look)
  const session = look.session(id)
  if (!session) throw noThread()
  const turns = isLab(session)
    ? await labTurnsOf(n, caller, session)
    : await withWork(n, turnsOf(n, look, session, thread, since))
  const page = since === undefined ? turns.slice(-TURNS_MOST) : changedSince(turns, since)
  return fitView({
    thread,
    turns: await Promise.all(page.map(withFile)),
    earlier: since === undefined ? turns.length - page.length : 0,
    at: n.sw.now(),
  })
}

function changedSince(turns: readonly Built[], since: number): Built[] {
  const last = lastExchange(turns)
  return turns.filter(({ upd, exchange }) => upd >= since || exchange === last)
}

async function withFile({ turn, path }: Built): Promise<ThreadTurn> {
  if (!path || !('file' in turn)) return turn
  return { ...turn, file: { ...turn.file, size: await fileSizeOf(path) } }
}

async function fileSizeOf(path: string): Promise<number | null> {
  try {
    return (await stat(path)).size
  } catch {
    return null
  }
}

/** The view without its oldest turns, as long as it is more than one answer may be. */
export function fitView(view: ThreadView): ThreadView {
  let size = jsonBytes(view)
  let dropped = 0
  for (const turn of view.turns.slice(0, -1)) {
    if (size <= ANSWER_BYTES) break
    size -= jsonBytes(turn) + 1
    dropped++
  }
  if (dropped === 0) return view
  return { ...view, turns: view.turns.slice(dropped), earlier: view.earlier + dropped }
}

function jsonBytes(value: object): number {
  return Buffer.byteLength(JSON.stringify(value))
}
