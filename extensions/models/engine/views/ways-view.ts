import type { ConnectionView } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { WayRow, WaysView } from '../types.ts'

export async function waysView(): Promise<WaysView> {
  return notHereYet('waysView')
}

export function wayProvider(_view: ConnectionView): WayRow {
  return notHereYet('wayProvider')
}
