import { createHash } from 'node:crypto'
import { TessaryError } from '#packages/contracts'
import type { ProgramRecord } from '#packages/workflow'
import type { Gate, GateLook } from '../types.ts'

/**
 * Names what the person is shown of an automation, which is what their yes covers: its working files
 * and its values. Screens send it back with an approval.
 */
export function shownHash({ hash, rec }: Pick<GateLook, 'hash' | 'rec'>): string {
  const values = Object.entries(rec.values).sort(([one], [other]) => (one < other ? -1 : 1))
  return createHash('sha256')
    .update(`${hash}\0${JSON.stringify(values)}`)
    .digest('hex')
}

/** Approves what was shown. Throws a 409 when it isn’t that any more; without a hash it approves. */
export function approveShown<Rec extends ProgramRecord>(
  gate: Gate<Rec>,
  record: Rec,
  shown?: string,
): ReturnType<Gate<Rec>['approve']> {
  const looked = gate.look(record)
  if (shown !== undefined && shown !== shownHash(looked)) {
    throw new TessaryError('It changed since you opened it: look again.', { status: 409 })
  }
  return gate.approve(looked.rec)
}
