import { notBuilt } from '../../state/not-built.ts'
import type { MakingRequest } from '../types/records.ts'
import type { StudioWorkCard } from '../types/views.ts'

/** A request as Chat’s work card shows it. */
export function workOf(request: MakingRequest): StudioWorkCard {
  return notBuilt('work cards', request)
}
