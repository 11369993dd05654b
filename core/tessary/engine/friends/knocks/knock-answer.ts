import { type Frame, isRecord, present } from '#packages/contracts'
import type { ChainDevice } from '#packages/contracts/tessary-crypto.ts'
import { changed, log } from '../../device/told.ts'
import { heardFrom } from '../../frames/heard.ts'
import { count } from '../../frames/send.ts'
import { takeFrame } from '../../frames/take-frame.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Knock } from '../../types/friends.ts'
import { ackAnswer, gotAnswer } from '../answers/got.ts'
import { oweAnswer } from '../answers/owe.ts'
import { answersHeard } from '../answers/send.ts'
import { compareWith, pressedOf } from '../compare.ts'
import { computersOn } from '../devices.ts'
import { isDeviceId } from '../friend-check.ts'
import { befriend } from './befriend.ts'
import { changeKnocks, knocksOf } from './records.ts'

/** The knock between this person and whoever has that computer. */
export function knockOfDevice(n: FeatureState, device: string): Knock | undefined {
  return knocksOf(n).find(({ head }) => computersOn(head).some(({ id }) => id === device))
}

/** What a computer answers to a knock, or to a press on one. */
export function knockAnswer(n: FeatureState, knock: Knock, frame: Frame) {
  const device = knock.head.devices.find(({ id }) => id === frame.from)
  if (!device || (frame.kind !== 'friend' && frame.kind !== 'handshake')) {
    return count(n, 'untrusted')
  }
  const body = takeFrame(n, device, frame)
  if (body === undefined) return
  heardFrom(n, device.id)
  if (frame.kind === 'handshake') return
  answersHeard(n, device.id)
  if (!gotAnswer(n, device.id, body)) takeKnockAnswer(n, knock, device, body)
}

export function takeKnockAnswer(n: FeatureState, knock: Knock, device: ChainDevice, body: unknown) {
  if (!isRecord(body) || !takeKnockWord(n, knock, body)) count(n, 'knock')
  else if (body.ask) {
    const { mine = null } = knock.compare ?? {}
    oweAnswer(n, device, { said: 'compare', key: knock.root, pressed: mine })
  }
  // Only once it is kept: until then it is sent again.
  ackAnswer(n, device, body)
}

/** False for what says nothing to the knock. */
function takeKnockWord(n: FeatureState, knock: Knock, body: Record<string, unknown>): boolean {
  if (body.said === 'revoked' && knock.dir === 'out') {
    changeKnocks(n, knock, { heard: true, gone: true })
    log(n, 'a knock this Mac sent was on an old link: it knocks no more')
    changed(n)
    return true
  }
  const { said, key, pressed } = body
  if (said !== 'compare' || !isDeviceId(key)) return false
  const { mine, theirs } = compareWith(n, knock.compare, { theirs: pressedOf(pressed) })
  const knockAfter = { ...knock, compare: { mine, theirs }, key }
  if (mine === 'same' && theirs === 'same') {
    befriend(n, knockAfter)
  } else {
    changeKnocks(n, knock, { compare: present({ mine, theirs }), key, heard: true })
    changed(n)
  }
  return true
}
