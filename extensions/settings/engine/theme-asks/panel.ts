import { notHereYet } from '../not-here-yet.ts'
import type { ThemePanel } from '../types.ts'

/** The panel of one theme. */
export async function panel(_id: string): Promise<ThemePanel> {
  return notHereYet('panel')
}

export function openPanel(_id: string, _open: boolean): void {
  notHereYet('openPanel')
}

/** Who changes themes by asking. */
export async function pick(_who: unknown): Promise<void> {
  notHereYet('pick')
}

/** With the theme goes what was asked of it. */
export function forgetAsks(_id: string): void {
  notHereYet('forgetAsks')
}
