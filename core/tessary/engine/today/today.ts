import { type Ask, type Caller, isRecord, present, usd } from '#packages/contracts'
import { lineOf } from '../threads/line-of.ts'
import { type Look, lookAt } from '../threads/look.ts'
import { own } from '../threads/own.ts'
import { macOf, titleOf } from '../threads/rows.ts'
import { optionsOf } from '../threads/turns/ask-turn.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { TodayAsk, TodayView } from '../types/threads.ts'

/** What a phone opens on: what waits for the person, and what this computer does. */
export async function today(n: FeatureState, caller: Caller): Promise<TodayView> {
  const look = lookAt(n)
  const asks = n.e.asks
    .waiting()
    .map((ask) => todayAsk(n, look, ask))
    .sort((a, b) => b.at - a.at)
  const working = [...look.working().keys()]
  const line = workingLine(n, look, working)
  const waiting = look.waiting().size
  const lastLook = await lastLookOf(n, caller)
  const also = await alsoOf(n, caller)
  const ownMac = { ...macOf(n), on: true as const, line, working: working.length, waiting }
  const macs = [also.length > 0 ? { ...ownMac, also } : ownMac]
  return { asks, needs: [], macs, lastLook, at: n.sw.now() }
}

function todayAsk(n: FeatureState, look: Look, ask: Ask): TodayAsk {
  const { id, app, who, title, sub, quote, cost, at, onDevice, start } = ask
  const thread = look.session(look.threadOfAsk(ask) ?? '')
  return present({
    id,
    app,
    who,
    line: title,
    sub: sub || undefined,
    detail: quote?.text || undefined,
    cost: typeof cost === 'number' ? usd(cost) : undefined,
    options: optionsOf(ask),
    at,
    thread: thread && { id: thread.id, title: titleOf(n, thread), kind: thread.kind },
    onDevice: onDevice ? true : undefined,
    start: start ? true : undefined,
  })
}

function workingLine(n: FeatureState, look: Look, [first, ...others]: readonly string[]): string {
  if (first === undefined) return 'nothing running now'
  if (others.length > 0) return `${others.length + 1} threads working`
  const thread = look.session(first)
  return `working on “${thread ? titleOf(n, thread) : ''}”`
}

/** When the Inbox last looked for messages. */
async function lastLookOf(n: FeatureState, caller: Caller): Promise<number | null> {
  const looked = (await readOwn(n, caller, '/inbox/organize/new?limit=1'))?.looked
  return typeof looked === 'number' ? looked : null
}

/** What apps have to say of the day. */
async function alsoOf(n: FeatureState, caller: Caller): Promise<string[]> {
  const lines = (await readOwn(n, caller, '/signals'))?.today
  if (!isRecord(lines)) return []
  return Object.values(lines)
    .flat()
    .filter((line): line is string => typeof line === 'string' && line !== '')
    .map((line) => lineOf(line, 200))
}

/** An app that can’t answer holds nothing else of the day back. */
async function readOwn(n: FeatureState, caller: Caller, path: string) {
  try {
    const { status, body } = await own(n, caller, 'GET', path)
    return status === 200 && isRecord(body) ? body : undefined
  } catch {
    return undefined
  }
}
