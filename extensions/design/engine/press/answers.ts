import { present } from '#packages/contracts'
import type { DrawCard } from '../life/draw-order.ts'
import { screenOpen } from '../store/things.ts'
import type { ScreenRow, VersionRow } from '../types/rows.ts'

/** The card of a change that became a version. */
export function versionCard(
  { n, line, project }: VersionRow,
  place: '' | '/system' = '',
): DrawCard & { data: { version: number } } {
  return {
    summary: `v${n} · ${line}`,
    made: [],
    open: `#/design/${project}${place}`,
    data: { version: n },
  }
}

export function screenCard(row: ScreenRow, summary: string, data?: object): DrawCard {
  return present({ summary, made: [], open: screenOpen(row), data })
}
