import { isRecord } from '#packages/contracts'
import { call } from '../device/call.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Joining } from '../types/pairing.ts'
import { endJoining } from './end-joining.ts'
import { finishJoining } from './finish-joining.ts'
import { JOIN_SAYS } from './join-says.ts'
import { answerPairing } from './offer-device.ts'

export function pollLater(n: FeatureState, joining: Joining) {
  if (!n.started || !isStillJoining(n, joining)) return
  joining.timer?.()
  joining.timer = n.e.after(n.sw.poll, 'tessary: looking at a joining', () => poll(n, joining))
}

/** Asks the relay how the joining stands, does what follows from it, and asks again later. */
export async function poll(n: FeatureState, joining: Joining) {
  if (!isStillJoining(n, joining) || joining.busy) return
  joining.busy = true
  try {
    await look(n, joining)
  } finally {
    joining.busy = false
    pollLater(n, joining)
  }
}

function isStillJoining(n: FeatureState, joining: Joining): boolean {
  return n.joining === joining && joining.secret !== undefined
}

async function look(n: FeatureState, joining: Joining) {
  const answer = await call(n, 'GET', `/pair/${joining.hash}`).catch(() => undefined)
  if (!answer || n.joining !== joining) return
  const { status, body } = answer
  if (status === 404) return notThere(n, joining)
  if (status !== 200 || !isRecord(body)) return
  if (body.joined) return finishJoining(n, joining, body)
  if (body.state === 'refused') return endJoining(n, joining, refusedSays(joining))
  if (body.state === 'expired') {
    return endJoining(n, joining, joining.copied ? JOIN_SAYS.linkExpired : JOIN_SAYS.expired)
  }
  if (body.state === 'open' && joining.state === 'waiting' && isRecord(body.pairing)) {
    await answerPairing(n, joining, body.pairing)
  }
}

/** A link made here is unknown to the relay until it is pasted on another computer. */
function notThere(n: FeatureState, joining: Joining) {
  const { state, copied, machine } = joining
  if (copied) return endJoining(n, joining, JOIN_SAYS.linkEnded)
  if (state === 'pasted') return endJoining(n, joining, JOIN_SAYS.ended)
  if (machine) endJoining(n, joining, JOIN_SAYS.unknown)
}

function refusedSays({ mac, copied }: Joining): string {
  if (mac) return JOIN_SAYS.refused(mac.name || (copied ? 'Your computer' : 'Your Mac'))
  return copied ? JOIN_SAYS.linkEnded : JOIN_SAYS.ended
}
