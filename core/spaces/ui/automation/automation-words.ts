import { inWords } from '#packages/contracts'
import type { AutomationView } from '../../engine/types.ts'

/** Under an automation’s title: what waits for the person, else when it runs and what it does. */
export function lineOf(automation: AutomationView): string {
  const { cutOff, last, gate, state, paused, when, needs, problems } = automation
  const parts = [
    cutOff?.line.replace(/\.$/, '') ?? (last?.ended === 'failed' && 'Its last run failed'),
    (gate !== 'approved' || paused) && state,
    problems && 'It can’t run as it is written',
    needs && `It needs to know: ${inWords(needs)}`,
    when,
    aboutOf(automation),
  ]
  return parts.filter(Boolean).join(' · ')
}

/** What it is for. A program without such words begins its own with what starts it. */
export function aboutOf({ about, title }: AutomationView): string | undefined {
  return about === title || about.startsWith('Starts:') ? undefined : about
}
