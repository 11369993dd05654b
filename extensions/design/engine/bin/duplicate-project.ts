import { constants, cpSync, existsSync, readdirSync } from 'node:fs'
import { join, relative, sep } from 'node:path'
import { present } from '#packages/contracts'
import { POSTERS } from '../assets/asset-files.ts'
import { relinkModels } from '../assets/live-models.ts'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { DONE } from '../git/trees.ts'
import { notDrawing } from '../life/drawing.ts'
import { makeDesign } from '../life/layout.ts'
import { oneLine } from '../life/one-line.ts'
import { sync } from '../life/sync.ts'
import { addVersion, hasVersions } from '../life/versions.ts'
import { shotDir } from '../pictures/source.ts'
import { tidy } from '../scaffold/tidy.ts'
import { design } from '../store/design.ts'
import { dirOf, needFolder } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { needReact } from '../store/references.ts'
import type { DesignProject } from '../types/project.ts'
import type { NewDesign } from '../types/store.ts'
import { putInBin } from './bin.ts'

const MOST_NAME = 80

/** What belongs to the one folder alone: its history, what can be made again, what was exported. */
const NOT_COPIED = new Set(['.git', '.design', 'node_modules', 'dist', 'Exports', 'refs', DONE])

/** Copies a design without its history; while it is being drawn, as it is in its last version. */
export function duplicateProject(given: DesignProject, name?: string): DesignProject {
  const project = design().projects.get(given.id) ?? given
  const { from, drawnBy, model, about, refs, size } = project
  needFolder(project)
  const title = oneLine(name?.trim() || `${project.name} copy`, MOST_NAME)
  const fields = present<NewDesign>({ name: title, from, drawnBy, model, about, refs })
  if (project.kind === 'svg') {
    const copy = hooks.makeSvgDesign(fields)
    return orBin(copy, () => hooks.copySvg(project, copy))
  }
  needReact(project)
  // Without versions there is only what the drawer is at.
  if (!hasVersions(project)) notDrawing(project, 'Duplicate it')
  const source = shotDir(project)
  const copy = makeDesign({ ...fields, size })
  return orBin(copy, () => fill(copy, source, project))
}

/** A copy that broke off goes with the rest of the bin. Answers the copy as it is stored. */
function orBin(copy: DesignProject, work: () => void): DesignProject {
  try {
    work()
  } catch (error) {
    putInBin(copy)
    throw error
  }
  return design().projects.get(copy.id) ?? copy
}

function fill(copy: DesignProject, source: string, of: DesignProject) {
  const dir = dirOf(copy)
  cpSync(source, dir, {
    recursive: true,
    // A live 3D model stays a link, as long as it was.
    verbatimSymlinks: true,
    mode: constants.COPYFILE_FICLONE,
    filter: (path) => isCopied(relative(source, path)),
  })
  // Nothing takes them again. Those of live 3D models are links as well.
  const posters = join(dirOf(of), POSTERS)
  if (existsSync(posters)) {
    cpSync(posters, join(dir, POSTERS), { recursive: true, verbatimSymlinks: true })
  }
  // A damaged description is only whole in the last version, which the copy lacks.
  writeDesign(dir, { ...readDesign(source), name: copy.name })
  relinkModels(dir)
  sync(copy, { ours: 'all' })
  tidy(dir)
  const files = readdirSync(dir).filter(isCopied)
  addVersion(copy, { files, by: 'you', line: `A copy of ${of.name}`, edit: true })
}

function isCopied(path: string) {
  const parts = path.split(sep)
  return !parts.some((part) => NOT_COPIED.has(part)) && !parts.at(-1)?.startsWith('.shot-')
}
