import { notBuilt } from '../../state/not-built.ts'

/** Stops a request; false when there was nothing to stop. */
export function cancelRequest(id: string): boolean {
  return notBuilt('stopping', id)
}
