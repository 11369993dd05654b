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

/** When its clock starts it next. One that waits for news only looks then. */
export function nextRunOf({ trigger, next }: AutomationView): number | undefined {
  return trigger?.every ? next : undefined
}

/** The first line of a program’s own words, where nobody said what it is for. */
const PROGRAM_WORDS = /^(Starts:|Params$|Nodes, by wave$)/

/** What it is for. */
export function aboutOf({ about, title }: AutomationView): string | undefined {
  return about === title || PROGRAM_WORDS.test(about) ? undefined : about
}
