import type { Door } from '#packages/engine'
import { notHereYet } from './not-here-yet.ts'

export function routes(_door: Door): void {
  notHereYet('routes')
}
