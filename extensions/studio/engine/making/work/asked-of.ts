import { byOf, present } from '#packages/contracts'
import { paramsOf } from '../records/options.ts'
import { refOfId } from '../records/ref-of-id.ts'
import { refuseTooMany } from '../send/prepare.ts'
import type { MakingAsk } from '../types/ask.ts'
import type { MakingKind } from '../types/grid.ts'
import type { InputGiven, MakingInputFields } from '../types/options.ts'
import type { MakingAttachment } from '../types/records.ts'
import { partNamed } from './part-named.ts'

/** A making function’s input as an ask. Throws 400 for what isn’t there. */
export function askedOf(kind: MakingKind, input: MakingInputFields): MakingAsk {
  const { prompt = '', inputs = [], via, project } = input
  const { id: part } = partNamed(kind, input)
  // Each is looked up while all else waits.
  refuseTooMany(inputs)
  return present({
    part,
    by: byOf(input),
    prompt,
    attachments: inputs.map((given) => attachmentOf(given, project)),
    params: paramsOf(part, input),
    via,
    project,
    versionOf: input.version_of,
  })
}

function attachmentOf(given: InputGiven, project: string | undefined): MakingAttachment {
  if (typeof given === 'string') return refOfId(given, project)
  const { id, slot, role } = given
  return present({ ...refOfId(id, project), slot, role })
}
