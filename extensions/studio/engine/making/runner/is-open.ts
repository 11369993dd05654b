import type { MakingRequest, RequestStatus } from '../types/records.ts'

const OPEN: readonly RequestStatus[] = ['asking', 'queued', 'running']

/** Whether it is still to end. */
export function isOpen({ status }: Pick<MakingRequest, 'status'>): boolean {
  return OPEN.includes(status)
}
