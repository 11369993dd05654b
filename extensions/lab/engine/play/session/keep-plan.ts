import { join } from 'node:path'
import { whenOf } from '#packages/contracts'
import { fitStem } from '../../places/names.ts'
import { lab } from '../../state/lab.ts'
import type { PlaySession } from '../../types/play.ts'
import { onOneLine } from '../answers/statements.ts'
import { shortProgram } from './asks.ts'
import { currentFolder } from './current-folder.ts'
import { canHide } from './hidden-limit.ts'

/** How an answer becomes a file. */
export interface KeepPlan {
  /** The full path, when it is free. */
  path: string
  /** The lines that have the program write it. None: the engine writes the rows that it holds. */
  lines: string[]
}

/**
 * Plans the file of an answer in the folder that the program is in. The engine writes it when the query
 * would change something again, or when a terminal would cut a line of it.
 */
export function keepPlan(session: PlaySession, query: string, name?: string): KeepPlan {
  const { dialect, program } = session
  const stem = fitStem(nameStem(name) || `${shortProgram(program)} answer ${stampNow()}`)
  const pathAs = (ending: string) =>
    join(currentFolder(session), `${stem.replace(/[/\\:'\p{Cc}]/gu, '-')}.${ending}`)

  const path = pathAs(dialect?.keepAs ?? 'csv')
  const lines = linesFor(session, query, path)
  // The name may still get a number.
  const isTyped = lines.length > 0 && lines.every((line) => canHide(`${line} 999`))
  return isTyped ? { path, lines } : { path: pathAs('csv'), lines: [] }
}

/** The lines that have the program write the query’s answer there, a query of several lines on one. */
export function linesFor({ dialect, program }: PlaySession, query: string, path: string): string[] {
  const [version] = /\d+(?:\.\d+)+/.exec(shortProgram(program)) ?? []
  const lines = dialect?.keep(query, path, version) ?? []
  return lines.map((line) => (canHide(line) ? line : (onOneLine(line) ?? line)))
}

/** "2027-01-02 09.30", for a file’s name. */
export function stampNow(): string {
  return whenOf(lab().now()).replace(':', '.')
}

function nameStem(name = '') {
  return name.trim().replace(/\.(?:parquet|csv)$/i, '')
}
