import { Logo } from '#packages/ui'

/** The mark of a service that messages come from. */
export function ServiceLogo({ service, size }: { service: string; size?: number }) {
  // Calendar is read through Google, and has no mark of its own.
  return <Logo id={service === 'calendar' ? 'google' : service} size={size} />
}
