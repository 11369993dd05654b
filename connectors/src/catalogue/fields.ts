import type { Way, WayStep } from '#packages/engine'

/** The steps that ask for something. Values are matched to them by position. */
export function fieldsOf(way: Pick<Way, 'steps'>): WayStep[] {
  return (way.steps ?? []).filter(({ field }) => field)
}

/** The name under which a field’s value is kept. */
export function nameOfField({ name }: WayStep, index: number) {
  return name ?? (index ? `field${index}` : 'token')
}
