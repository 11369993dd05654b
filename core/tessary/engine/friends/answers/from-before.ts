import { isRecord } from '#packages/contracts'
import {
  type DevicePublic,
  isDevicePublic,
  makeMessageNonce,
} from '#packages/contracts/tessary-crypto.ts'
import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { FriendBody, OwedAnswer } from '../../types/friends.ts'
import { answersOwed, writeAnswers } from './records.ts'

/** Answers were once owed to several devices together, and kept elsewhere. */
export function answersFromBefore(n: FeatureState) {
  const oldAnswers = n.h.state.get<unknown>('owed', undefined)
  const entries = Array.isArray(oldAnswers) ? oldAnswers.filter(isRecord) : []
  if (entries.length === 0) return

  const at = n.sw.now()
  const owed = entries.flatMap(({ to, body }): OwedAnswer[] =>
    (Array.isArray(to) ? (to as DevicePublic[]) : []).filter(isDevicePublic).map((device) => ({
      id: makeMessageNonce(),
      to: device,
      body: body as FriendBody,
      at,
    })),
  )
  writeAnswers(n, [...answersOwed(n), ...owed])
  n.h.state.del('owed')
  log(n, 'answers owed from before are kept until they are answered')
}
