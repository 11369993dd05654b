import { notBuilt } from '../../not-built.ts'
import type { OverChoice } from '../../types/play-settings.ts'

/** The files in Documents that SQLite’s or DuckDB’s card can open or read; `fill` names them from `from`. */
export function overChoices(tool: string, from?: string): OverChoice[] {
  return notBuilt('the files that a card can run over', tool, from)
}
