import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { inWords, TessaryError } from '#packages/contracts'
import { changedFrom } from '../git/commit.ts'
import { hasGit, isRepo } from '../git/git.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import type { SvgDesign } from '../types/svg.ts'
import { findVariation, nameOfSvg, readSvg, writeSvg } from './design-file.ts'
import { pathOf } from './variations.ts'
import { version } from './version.ts'

const BY_YOU = { by: 'you', who: 'You', edit: true } as const

/** Makes a variation, named by its file or its name, the main one. */
export function setMain(project: DesignProject, ref: string): VersionRow {
  refuseWhileDrawn(project, 'Pick the main one')
  const dir = dirOf(project)
  const drawn = readSvg(dir)
  const found = variationOf(drawn, ref, 'Ask for the design’s variations first.')
  const already = () => new TessaryError(`${found.name} is the main one already.`, { status: 409 })
  if (drawn.main === found.file) throw already()
  const change = () => {
    writeSvg(dir, { ...drawn, main: found.file })
    const row = version(project, { ...BY_YOU, line: `${found.name} is the main one now` })
    if (!row) throw already()
    return row
  }
  return orPutBack(change, () => writeSvg(dir, drawn))
}

/** Takes a variation out. It stays in the versions before, also when it was in none yet. */
export function removeVariation(project: DesignProject, ref: string): VersionRow {
  refuseWhileDrawn(project, 'Delete it')
  const dir = dirOf(project)
  const drawn = readSvg(dir)
  const found = variationOf(drawn, ref)
  keepWhatIsThere(project, drawn)

  const file = pathOf(project, found.file)
  const held = join(dir, '.design', found.file)
  const variations = drawn.variations.filter((one) => one !== found)
  const main = drawn.main === found.file ? variations[0]?.file : drawn.main
  mkdirSync(join(dir, '.design'), { recursive: true })
  renameSync(file, held)
  const change = () => {
    writeSvg(dir, { ...drawn, main, variations })
    const line = `Took out ${found.name}`
    const row = version(project, { ...BY_YOU, line, removed: [found.file] })
    if (!row) throw new TessaryError(`${found.name} wasn’t taken out.`, { status: 409 })
    return row
  }
  const row = orPutBack(change, () => {
    renameSync(held, file)
    writeSvg(dir, drawn)
  })
  rmSync(held, { force: true })
  return row
}

/** A change without its version would be refused when it is pressed again. */
function orPutBack<Result>(change: () => Result, putBack: () => void): Result {
  try {
    return change()
  } catch (error) {
    putBack()
    throw error
  }
}

/** What the person drew or put there since the last version becomes one. */
function keepWhatIsThere(project: DesignProject, drawn: SvgDesign) {
  const dir = dirOf(project)
  if (!hasGit() || !isRepo(dir)) return
  const changed = changedFrom(dir).filter((path) => drawn.variations.some((it) => it.file === path))
  if (changed.length === 0) return
  writeSvg(dir, drawn)
  version(project, { ...BY_YOU, line: `Put in ${inWords(changed.map(nameOfSvg))}` })
}

function variationOf(drawn: SvgDesign, ref: string, fix?: string) {
  const found = findVariation(drawn, ref)
  if (!found) throw new TessaryError('That variation isn’t here.', { fix, status: 404 })
  return found
}

function refuseWhileDrawn({ id, name }: DesignProject, what: string) {
  if (!design().projects.get(id)?.drawing) return
  throw new TessaryError(`${name} is being drawn. ${what} once it’s ready.`, { status: 409 })
}
