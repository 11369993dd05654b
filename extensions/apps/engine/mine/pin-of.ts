import { glyphProblem, type Identity } from '#packages/engine'
import type { MineRow, PinVerdict } from '../types/mine.ts'
import { freeId, isTaken } from './free-id.ts'
import { hasScreen } from './has-screen.ts'
import { declaredName, idOfName, idWrong, slug } from './ids.ts'
import { lineOf, liveAt } from './live-read.ts'

/** A made one has no name until it declares one, or the person gives it an id. */
export function isUnnamed({ kind, path, name, words, id }: MineRow): boolean {
  if (kind !== 'made' || declaredName(liveAt(path).manifest?.identity)) return false
  return !name || (words === true && name === id)
}

/** Whether it can go on the rail. */
export function pinOf(row: MineRow): PinVerdict {
  const { id, path } = row
  const { manifest } = liveAt(path)
  if (isUnnamed(row)) return no('It can be pinned once it has a name')
  if (idWrong(id) || isTaken(id, id)) {
    const name = declaredName(manifest?.identity) ?? row.name
    return {
      ok: false,
      why: `Its id “${id}” can’t go on the rail. Name it for the rail: letters and digits.`,
      rename: freeId(idOfName(name) || slug(id), path),
    }
  }
  if (!row.on) return no('Switch it on to pin it')
  if (!manifest) return no('It can be pinned once its extension.ts reads')
  if (manifest.identity?.rail === 'hidden') {
    return no('Its extension.ts keeps it off the rail (rail: hidden)')
  }
  if (!hasScreen(path)) return no('It can be pinned once it has a screen: ui/index.tsx')
  return { ok: true }
}

/** As the rail and the other apps know it; undefined while it can’t be pinned. */
export function identityOf(row: MineRow): Identity | undefined {
  if (!pinOf(row).ok) return undefined
  const { id, name, path } = row
  const identity = liveAt(path).manifest?.identity
  const what = lineOf(identity?.what)
  return {
    id,
    name: declaredName(identity) ?? name,
    logo: logoOf(identity?.logo) ?? '',
    what,
    line: what,
    group: lineOf(identity?.group) || 'Made by you',
    rail: 'pinnable',
  }
}

/** Only a drawing of plain shapes: it goes into the window’s own page. */
export function logoOf(logo: unknown): string | undefined {
  return typeof logo === 'string' && !glyphProblem(logo) ? logo : undefined
}

function no(why: string): PinVerdict {
  return { ok: false, why }
}
