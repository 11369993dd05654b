/** With which a helper is asked to end. */
export const SIGNALS = ['SIGTERM', 'SIGINT', 'SIGHUP'] as const
