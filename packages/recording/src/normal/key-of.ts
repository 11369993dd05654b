import { canonical } from './canonical.ts'
import { digest } from './digest.ts'
import { standStill } from './ids.ts'

/** The same for two requests that differ in ids of ours and UUIDs alone. */
export function keyOf(request: unknown): string {
  return digest(canonical(standStill(request)))
}
