import type { ShownWay } from '#connectors/src'

export type WayStep = ShownWay['steps'][number]

/** The steps that ask for something: what the person gives goes by their order. */
export function fieldsOf(way: Pick<ShownWay, 'steps'>): WayStep[] {
  return way.steps.filter(({ field }) => field)
}

/** Why a value can’t be right; an empty one isn’t wrong yet. */
export function wrongValue({ starts }: WayStep, value: string): string | undefined {
  const text = value.trim()
  return starts && text && !text.startsWith(starts) ? `It begins with “${starts}”.` : undefined
}

/** Whether the way can be tried with these values, by the order of its fields. */
export function isWhole(way: Pick<ShownWay, 'steps'>, values: readonly string[]): boolean {
  return fieldsOf(way).every((step, at) => {
    const value = values[at] ?? ''
    return (value.trim() || step.optional) && !wrongValue(step, value)
  })
}

/**
 * A step’s page with the person’s own values in it, as in "…?client_id={app}"; undefined while one
 * of them is missing.
 */
export function pageOf(
  { open = '' }: WayStep,
  way: Pick<ShownWay, 'steps'>,
  values: readonly string[],
): string | undefined {
  const fields = fieldsOf(way)
  let whole = true
  const page = open.replace(/\{(\w+)\}/g, (_, name: string) => {
    const value = values[fields.findIndex((field) => field.name === name)]?.trim()
    whole &&= Boolean(value)
    return encodeURIComponent(value ?? '')
  })
  return whole && page ? page : undefined
}
