import { present, TessaryError } from '#packages/contracts'
import { changed } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Compare, Pressed } from '../types/friends.ts'
import { oweAll } from './answers/owe.ts'
import { computersOn } from './devices.ts'
import { friendOf, putFriend } from './records.ts'

/** The person’s press on a friend’s key pictures; without one it asks for the friend’s. */
export function compareKeys(n: FeatureState, handle: string, press: unknown) {
  const friend = friendOf(n, handle)
  if (friend.state !== 'pinned') {
    throw new TessaryError('Keys are compared once you are friends.', { status: 403 })
  }
  const pressed = pressedOf(press)
  const compare = compareWith(n, friend.compare, { mine: pressed })
  if (pressed) putFriend(n, { ...friend, compare })

  const asks = pressed ? {} : { ask: true as const }
  const mine = compare.mine ?? null
  oweAll(n, computersOn(friend.head), { said: 'compare', key: friend.root, pressed: mine, ...asks })
  changed(n)
}

export function pressedOf(value: unknown): Pressed | undefined {
  return value === 'same' || value === 'differ' ? value : undefined
}

/** A comparison with a new press in it; it holds when both first saw the same. */
export function compareWith(n: FeatureState, before: Compare = {}, press: Compare = {}): Compare {
  const now = n.sw.now()
  const times = { mineAt: press.mine && now, theirsAt: press.theirs && now }
  const compare = { ...before, ...present({ ...press, ...times }) }
  const agree = compare.mine === 'same' && compare.theirs === 'same'
  return agree && compare.at === undefined ? { ...compare, at: now } : compare
}
