import type { Ask } from '#packages/contracts'
import { notBuilt } from '../../state/not-built.ts'
import type { MakingRequest, RequestStatus } from '../types/records.ts'
import type { RequestState, RunView } from '../types/views.ts'

/** The waiting ask of a run. */
export type AskOf = (run: string) => Ask | null

export const STATES: Record<RequestStatus, RequestState> = {
  asking: 'asking',
  queued: 'waiting',
  running: 'making',
  done: 'done',
  error: 'failed',
  canceled: 'canceled',
}

export function runView(request: MakingRequest, askOf: AskOf = () => null): RunView {
  return notBuilt('showing requests', request, askOf)
}
