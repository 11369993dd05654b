import type { SessionEntry } from '#packages/sessions'
import { THREAD, type ThreadArgs, type ThreadKind } from '../../types/thread.ts'
import type { TurnEvent } from '../../types/trace.ts'
import type { TurnCall } from './turn-calls.ts'

interface Mark<Kind extends ThreadKind> {
  at: number
  args: Partial<ThreadArgs[Kind]>
}

/** The Lab’s marks of these kinds, in order. */
export function marksIn<Kind extends ThreadKind>(
  entries: readonly SessionEntry[],
  ...kinds: Kind[]
): (Mark<Kind> & { kind: Kind })[] {
  return entries.flatMap((entry) => {
    if (entry.kind !== 'system' || !entry.call) return []
    const { name, args } = entry.call
    const kind = kinds.find((one) => one === name)
    return kind ? { kind, at: entry.at, args: args as Partial<ThreadArgs[Kind]> } : []
  })
}

/** What the person was asked, told on the call that most likely did. */
export function askEvents(
  entries: readonly SessionEntry[],
  calls: readonly TurnCall[],
  askingTool: string,
): TurnEvent[] {
  const marks = marksIn(entries, THREAD.box, THREAD.ask, THREAD.key)
  const asks = Map.groupBy(marks, ({ args }) => args.ask)
  return [...asks].flatMap(([ask, [first, ...later]]): TurnEvent[] => {
    if (!ask || !first) return []
    const open = openAt(calls, first.at)
    const call = open.findLast(({ tool }) => tool === askingTool) ?? open.at(-1)
    if (!call) return []
    const { id } = call
    const answer = [first, ...later].findLast(
      ({ args }) => 'pressed' in args || 'answer' in args || 'kept' in args,
    )
    return [
      { at: first.at, kind: 'ask', id },
      ...(answer ? [{ at: answer.at, kind: 'answer', id } as const] : []),
    ]
  })
}

/** The runs and results that calls made, and by the call’s id its first one. */
export function madeEvents(entries: readonly SessionEntry[], calls: readonly TurnCall[]) {
  const events: TurnEvent[] = []
  const anchors = new Map<string, string>()
  for (const { kind, at, args } of marksIn(entries, THREAD.run, THREAD.card)) {
    if (!args.n) continue
    const id = `${kind === THREAD.run ? 'run' : 'result'}:${args.n}`
    events.push({ at, kind: 'made', id })
    const call = openAt(calls, at).at(-1)
    if (call && !anchors.has(call.id)) anchors.set(call.id, id)
  }
  return { events, anchors }
}

/** Those that weren’t back yet. */
function openAt(calls: readonly TurnCall[], time: number): TurnCall[] {
  return calls.filter(({ at, back }) => at <= time && (back === undefined || back >= time))
}
