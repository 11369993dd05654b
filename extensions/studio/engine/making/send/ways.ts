import { notBuilt } from '../../state/not-built.ts'
import type { AttachmentFacts, PreparedRequest, Way } from '../types/ask.ts'
import type { InputRole } from '../types/records.ts'

/** Settles which of two services runs it. */
export async function routed(
  prepared: PreparedRequest,
  strict: boolean,
  about: {
    facts: readonly AttachmentFacts[]
    roles: readonly (InputRole | undefined)[]
    /** The service that the ask names. */
    want?: Way
  },
): Promise<PreparedRequest> {
  return notBuilt('choosing services', prepared, strict, about)
}

/** The refusal of a request that both can take and for which nobody picked. */
export function pickWay(prepared: PreparedRequest): { line: string; fix: string } {
  return notBuilt('choosing services', prepared)
}

/** US dollars left at the service, at most a minute old; undefined when nobody can tell. */
export async function balanceAt(way: Way): Promise<number | undefined> {
  return notBuilt('balances', way)
}
