import type { Logo } from '#packages/contracts'

/** The marks of the services that have no connector folder. */
export const SERVICE_LOGOS: Record<string, Logo> = {}
