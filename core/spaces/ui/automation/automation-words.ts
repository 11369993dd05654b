import type { AutomationView } from '../../engine/types.ts'

/** Under an automation’s title: what waits for the person, else when it runs and what it does. */
export function lineOf(automation: AutomationView): string {
  const { cutOff, last, gate, state, paused, when, about, title } = automation
  const parts = [
    cutOff?.line ?? (last?.ended === 'failed' && 'Its last run failed'),
    (gate !== 'approved' || paused) && state,
    when,
    about !== title && about,
  ]
  return parts.filter(Boolean).join(' · ')
}
