import { notBuilt } from '../not-built.ts'

/** Whether a program’s run may be asked any number of times, whatever was recorded. */
export function isStatusRead(request: unknown): boolean {
  return notBuilt('isStatusRead', request)
}
