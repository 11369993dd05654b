import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { messageOf, missing, present, TessaryError } from '#packages/contracts'
import { missingTool } from '#packages/os'
import { makeId } from '#packages/store'
import { dropKept } from '../draw/kept-folder.ts'
import { readDesign } from '../folder/design-file.ts'
import { isGenerated } from '../folder/sources.ts'
import {
  branchesFrom,
  branchFiles,
  branchOff,
  checkOutAgain,
  dropWorktree,
  takeFrom,
} from '../git/branches.ts'
import { commit } from '../git/commit.ts'
import { hasGit, isRepo } from '../git/git.ts'
import { forget } from '../render/bundles.ts'
import { tidy } from '../scaffold/tidy.ts'
import { design } from '../store/design.ts'
import { cacheDir, dirOf } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { patch } from '../store/projects.ts'
import type { DrawAsk, DrawWork } from '../types/drawing.ts'
import type { DesignOption, DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { AUTHOR } from './commits.ts'
import { notDrawing, stepOn } from './drawing.ts'
import { lineFrom } from './line-from.ts'
import { oneLine } from './one-line.ts'
import { sync } from './sync.ts'
import { addVersion, keepUncommitted, replaceFiles } from './versions.ts'

/** Only branches that Design made are ever deleted. */
const BRANCH = 'design/option-'

type Place = Pick<DesignOption, 'id' | 'k' | 'of' | 'branch'> & { dir: string }

/** Draws `n` answers to one request side by side, those that failed included. */
export async function drawOptions(
  project: DesignProject,
  ask: DrawAsk,
  work: DrawWork,
  n: number,
): Promise<DesignOption[]> {
  if (!hasGit()) throw missingTool('git')
  if (!isRepo(dirOf(project))) {
    throw new TessaryError('Options need the design’s versions, and this design has none yet.', {
      fix: 'Make one change first, then ask for options again.',
      status: 409,
    })
  }

  // Branches begin at the last commit: what nobody committed would be missing from each.
  keepUncommitted(project)
  const { e } = design()
  const set = makeId('o').slice('o-'.length)
  try {
    const places = makePlaces(project, set, n)
    const options = await Promise.all(places.map((place) => drawOption(project, ask, work, place)))
    if (options.every(({ error }) => error !== undefined)) {
      throw new TessaryError(`No options came back: ${options[0]?.error ?? 'nothing was drawn'}`, {
        fix: 'Ask again, or ask for one version instead.',
      })
    }
    const { scope, request } = ask
    const optionSet = { id: set, scope, request, options, at: e.store.now() }
    patch(project.id, { drawing: undefined, options: optionSet })
    return options
  } finally {
    dropOldPlaces(project)
  }
}

/** Takes an option’s files over as the design’s next version, and lets the others go. */
export function pickOption(project: DesignProject, id: string): VersionRow {
  notDrawing(project)
  const set = design().projects.get(project.id)?.options
  const option = set?.options.find((option) => option.id === id)
  if (!set || !option || option.error !== undefined) throw missing('That option isn’t here.')

  const dir = dirOf(project)
  const { files, by, model, usd } = option
  const added = replaceFiles(project, () => {
    // The design’s own description may have gained assets or devices since.
    takeFrom(
      dir,
      option.branch,
      files.filter((path) => !isGenerated(path)),
    )
    sync(project, { ours: 'all' })
    tidy(dir)
    const line = `Picked option ${option.k}: ${option.line}`
    return addVersion(project, present({ files, by, line, request: set.request, model, usd }))
  })
  dropOptions(project)
  if (!added) {
    throw new TessaryError('That option is the design as it is.', {
      fix: 'Pick another option, or keep the design as it is.',
      status: 409,
    })
  }
  return added
}

/** Lets a design’s options go; the design stays as it is, and so do others that are being drawn. */
export function dropOptions(project: DesignProject): void {
  const set = design().projects.get(project.id)?.options
  patch(project.id, { options: undefined })
  if (set) dropPlaces(project, (option) => isOf(set.id, option))
}

/** Where an option’s files are. Clearing the cache takes the folder, and leaves its branch. */
export function optionDir(project: DesignProject, option: string): string {
  const dir = optionPlace(project, option)
  if (!existsSync(dir)) checkOutAgain(dirOf(project), BRANCH + option, dir)
  return dir
}

function optionPlace(project: DesignProject, option: string) {
  return join(cacheDir(project), 'options', option)
}

/** Removes what no set holds any more, also what a restart cut. */
export function dropOldPlaces(project: DesignProject): void {
  const set = design().projects.get(project.id)?.options
  dropPlaces(project, (option) => !set || !isOf(set.id, option))
}

function isOf(set: string, option: string) {
  return option.startsWith(`${set}-`)
}

/** Removes the folders and branches of options. */
function dropPlaces(project: DesignProject, goes: (option: string) => boolean) {
  const dir = dirOf(project)
  if (!hasGit() || !isRepo(dir)) return
  for (const branch of branchesFrom(dir, BRANCH)) {
    const option = branch.slice(BRANCH.length)
    if (!goes(option)) continue
    const place = optionPlace(project, option)
    dropWorktree(dir, branch, place)
    forget(place)
  }
}

/** All before the first draw: one that can’t be made must not leave others drawing. */
function makePlaces(project: DesignProject, set: string, of: number): Place[] {
  mkdirSync(join(cacheDir(project), 'options'), { recursive: true })
  return Array.from({ length: of }, (_, at) => {
    const k = at + 1
    const id = `${set}-${k}`
    const place = { id, k, of, branch: BRANCH + id, dir: optionPlace(project, id) }
    branchOff(dirOf(project), place.branch, place.dir)
    return place
  })
}

async function drawOption(
  project: DesignProject,
  ask: DrawAsk,
  work: DrawWork,
  { dir, ...place }: Place,
): Promise<DesignOption> {
  const { k, of } = place
  const { run, by, model } = work
  const failed = (line: string, error = line): DesignOption => {
    return { ...place, line, changes: [], screens: [], files: [], by, error }
  }

  try {
    const key = `${project.id}~${place.id}`
    const optionAsk = { ...ask, option: { k, of } }
    const result = await hooks.drawInFolder(
      dir,
      project.name,
      key,
      optionAsk,
      work,
      (text, state, own) => {
        // Several drawers’ steps would read as one that can’t make up its mind.
        if (k === 1) stepOn(project.id, present({ text, state, run: own ? undefined : run }))
      },
    )
    dropKept(dir, result.kept)
    if (result.wider !== undefined) return failed(result.wider)
    if (result.answer !== undefined) {
      return failed(`It answered: ${result.answer}`, 'It answered instead of drawing')
    }

    const subject = lineFrom(result.said, oneLine(ask.request, 60))
    commit(dir, `Option ${k} of ${of} · ${subject}`, { name: AUTHOR[by] })
    const line = lineFrom(result.said, `Option ${k}`)
    const reached = result.screens.length > 0 ? result.screens : screenIds(dir)
    return present({
      ...place,
      line,
      changes: [line],
      screens: reached,
      files: branchFiles(dirOf(project), place.branch),
      by,
      model,
      usd: result.usd || undefined,
    })
  } catch (error) {
    return failed(`Option ${k} didn’t come`, messageOf(error))
  }
}

function screenIds(dir: string) {
  return readDesign(dir).screens.map(({ id }) => id)
}
