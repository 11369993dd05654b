import { took, upperFirst } from '#packages/contracts'
import type { ModelFacts, Reach } from '#packages/models'

const MAKES: Partial<Record<string, string>> = { choice: 'decisions', model: '3D models' }

/** "words, pictures" */
export function thingWords(things: readonly string[]): string {
  return things.map((thing) => MAKES[thing] ?? thing).join(', ')
}

/** How much a model takes or makes at most. */
export function reachWords({ n, per, min, steps }: Reach): string {
  const most = n.toLocaleString('en')
  if (per === 'dots') return `${most} dots wide`
  if (steps && steps.length > 1) return `${steps.slice(0, -1).join(', ')} or ${steps.at(-1)} ${per}`
  return min === undefined ? `${most} ${per}` : `${min} to ${most} ${per}`
}

/** "quick, about 6.2 s" */
export function speedWords({ speed, secs }: Partial<Pick<ModelFacts, 'speed' | 'secs'>>) {
  // A unit never begins a line of its own.
  const measured = secs && `about ${took(secs)}`.replaceAll(' ', '\u00a0')
  return upperFirst([speed, measured].filter(Boolean).join(', '))
}
