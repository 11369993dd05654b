import type { LighterTarget } from '../types/changes.ts'

export const LIGHTER_TARGETS: Record<
  LighterTarget,
  { label: string; of(triangles: number): number }
> = {
  half: { label: 'Half', of: (triangles) => triangles / 2 },
  quarter: { label: 'A quarter', of: (triangles) => triangles / 4 },
  '50k': { label: '50,000', of: () => 50_000 },
}

/** The triangles that a model of so many is made to have. */
export function targetOf(target: LighterTarget, triangles: number): number {
  const fewer = Math.round(LIGHTER_TARGETS[target].of(triangles))
  return Math.min(triangles, Math.max(1000, fewer))
}

/** How long that takes. */
export function secondsFor(triangles: number): number {
  return Math.ceil(1 + triangles / 1_000_000)
}
