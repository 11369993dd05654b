import { inbox } from '../../bound.ts'

/*
 * Up to which message, by when it was kept, an automation has been told of all that came. What came
 * after it still waits when the engine starts again.
 */

export function heardUntil(automation: string): number | undefined {
  return inbox().state.get<number | undefined>(heardKey(automation), undefined)
}

export function noteHeard(automation: string, until: number) {
  if (heardUntil(automation) !== until) inbox().state.set(heardKey(automation), until)
}

export function forgetHeard(automation: string) {
  inbox().state.del(heardKey(automation))
}

function heardKey(automation: string) {
  return `automation-heard:${automation}`
}
