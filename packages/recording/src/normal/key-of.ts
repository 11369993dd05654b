import { notBuilt } from '../not-built.ts'

/** The same for two requests that differ in ids of ours and UUIDs alone. */
export function keyOf(request: unknown): string {
  return notBuilt('keyOf', request)
}
