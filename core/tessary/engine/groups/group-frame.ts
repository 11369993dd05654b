import { isGroupId, isRecord, messageOf } from '#packages/contracts'
import { personOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import { count } from '../frames/send.ts'
import type { Sender } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { changesIn, recordAsked } from './changes/record-in.ts'
import { answerIn } from './inviting/answer-in.ts'
import { inviteIn } from './inviting/invite-in.ts'
import { meIn } from './members/introduce.ts'
import { serially } from './queue.ts'

/** Takes what a `group` frame says, after all that came before it. */
export async function groupFrame(n: FeatureState, from: Sender, body: unknown) {
  try {
    await serially(n, () => bodyIn(n, from, body))
  } catch (error) {
    if (n.closed.aborted) return
    log(n, `a group frame couldn’t be taken: ${messageOf(error) || 'unknown'}`)
  }
}

async function bodyIn(n: FeatureState, from: Sender, body: unknown) {
  // What still waited when the person left is nobody’s.
  if (!personOf(n)) return
  if (!isRecord(body) || !isGroupId(body.group)) return count(n, 'group')
  const { group: id, invite, answer, me, ask, change, changes } = body
  if (invite !== undefined) return inviteIn(n, from, id, invite)
  if (answer !== undefined) return answerIn(n, from, id, answer)
  if (me !== undefined) return meIn(n, from, id, me, body.reply === true)
  if (ask !== undefined) return recordAsked(n, from, id, ask)
  return changesIn(n, from, id, change === undefined ? changes : [change])
}
