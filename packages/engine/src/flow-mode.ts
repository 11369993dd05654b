import type { FlowMode } from './types/engine.ts'

/**
 * Whether all that comes from the world is kept or played back. What would reach it past the
 * recording is refused then: a replay couldn’t have it.
 */
export function isRecorded(flow: FlowMode | undefined): flow is 'record' | 'replay' {
  return flow === 'record' || flow === 'replay'
}
