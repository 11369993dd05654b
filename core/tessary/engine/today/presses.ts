import {
  type Caller,
  missing,
  present,
  SNOOZE_UNTIL,
  START,
  TessaryError,
} from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'
import { today } from './today.ts'

/** Starts a job that a phone’s words asked for, and that spends. */
export function startAsk({ e }: FeatureState, { origin, device }: Caller, id: string) {
  const ask = e.asks.get(id)
  if (!ask) throw missing('There is no such ask.')
  if (!ask.start) {
    throw new TessaryError('There is nothing to start here: answer it as it asks.', { status: 409 })
  }
  if (ask.state !== 'waiting') {
    const started = ask.answer?.value === START
    const line = started ? 'It has started already.' : 'It was answered already.'
    throw new TessaryError(line, { status: 409 })
  }
  const by = origin === 'device' && device ? { device } : undefined
  e.asks.answer(id, START, undefined, by)
  return { said: 'Started', ask: id }
}

/** Marks a message of the Inbox as done, or puts it off. */
export async function markNeed(
  n: FeatureState,
  caller: Caller,
  item: string,
  as: 'done' | 'snooze',
  until?: unknown,
) {
  const { registry, dispatch } = n.e
  if (!registry.get('inbox.mark')) throw missing('Inbox isn’t on this Mac.')
  const when = SNOOZE_UNTIL.find((one) => one === until) ?? 'later-today'
  const card = await dispatch(
    'inbox.mark',
    present({ item, as, until: as === 'snooze' ? when : undefined }),
    // A phone may press this one button, as the person that it is.
    caller.origin === 'device' ? { ...caller, user: true } : caller,
  )
  if (card.state === 'failed') {
    const { line = 'Inbox couldn’t do that.', ...more } = card.error ?? {}
    throw new TessaryError(line, { ...more, status: 400 })
  }
  return { said: card.summary, today: await today(n, caller) }
}
