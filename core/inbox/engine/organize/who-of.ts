import { serviceName } from '../shared.ts'
import type { InboxItem } from '../types.ts'

/** Whom an item is from, in words. */
export function whoOf({ raised, from, service, bot }: InboxItem): string {
  if (from.name) return from.name
  if (raised) return serviceName(service)
  if (service === 'github') return 'GitHub'
  return bot ? 'a bot' : 'someone'
}
