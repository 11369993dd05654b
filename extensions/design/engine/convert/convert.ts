import { existsSync, mkdirSync, readdirSync, renameSync, rmdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { present, TessaryError } from '#packages/contracts'
import { Ids } from '#packages/store'
import { sourceFiles } from '../folder/sources.ts'
import { changedFrom } from '../git/commit.ts'
import { hasGit, init, isRepo } from '../git/git.ts'
import { notDrawing } from '../life/drawing.ts'
import { sync } from '../life/sync.ts'
import { addVersion, hasVersions } from '../life/versions.ts'
import { tidy } from '../scaffold/tidy.ts'
import { design, tellChanged } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { pageHtml } from '../store/old-pages.ts'
import { patch } from '../store/projects.ts'
import { needReact } from '../store/references.ts'
import { commentsOf, isReact, pagesOf, screenKey } from '../store/rows.ts'
import type { DesignProject } from '../types/project.ts'
import type { OldPage } from '../types/rows.ts'
import { buildApp } from './build-app.ts'

/** Where the pages lie afterwards, and what of the folder stays in its place. */
const BEFORE = 'Before'
const STAYS = new Set([BEFORE, 'refs'])

/**
 * Makes a design of HTML pages a React app. The app is built apart and then takes the pages’ place;
 * whatever fails leaves the design as it was.
 */
export function convert(project: DesignProject): DesignProject {
  const { id, name, kind } = project
  if (isReact(project)) {
    throw new TessaryError(`${name} is a React app already.`, { status: 409 })
  }
  if (kind === 'svg') needReact(project)
  notDrawing(project, 'Make it a React app')

  const dir = dirOf(project)
  const pages = pagesOf(id)
  const app = join(dir, '.design', `app-${Ids.hex(4)}`)
  const undo: (() => void)[] = []
  try {
    const screens = buildApp(app, { name, ...oldFiles(project, pages) })
    takePlace(dir, app, undo)
    if (hasGit() && !isRepo(dir)) {
      undo.push(() => rmSync(join(dir, '.git'), { recursive: true, force: true }))
      init(dir)
    }
    design().projects.batch(() => listScreens(project, pages, screens))
  } catch (error) {
    for (const step of undo.reverse()) {
      try {
        step()
      } catch (fault) {
        design().e.log(`design: ${name}: not all of it was put back`, fault)
      }
    }
    throw error
  } finally {
    rmSync(app, { recursive: true, force: true })
  }
  tellChanged(id)
  return design().projects.get(id) ?? project
}

/** What an engine that ended midway had moved already is read from where it lies. */
function oldFiles(project: DesignProject, pages: OldPage[]) {
  const places = [project, { ...project, dir: join(project.dir, BEFORE) }]
  const htmlOf = (page: OldPage) => {
    for (const place of places) {
      const html = pageHtml(place, page)
      if (html !== undefined) return html
    }
    return undefined
  }
  return {
    pages: pages.map((page) => ({ ...page, html: htmlOf(page) })),
    pictures: places.map((place) => join(dirOf(place), 'pictures')).find(existsSync),
  }
}

/** Moves the app into the design’s folder, and what it replaces aside. */
function takePlace(dir: string, app: string, undo: (() => void)[]) {
  const move = (from: string, to: string) => {
    renameSync(from, to)
    undo.push(() => renameSync(to, from))
  }
  const before = join(dir, BEFORE)
  if (!existsSync(before)) {
    mkdirSync(before)
    undo.push(() => rmdirSync(before))
  }
  const coming = readdirSync(app).filter((name) => name !== '.design')
  for (const name of readdirSync(dir)) {
    if (STAYS.has(name) || (name.startsWith('.') && !coming.includes(name))) continue
    const isTaken = existsSync(join(before, name))
    move(join(dir, name), join(before, isTaken ? `${name}-${Ids.hex(4)}` : name))
  }
  for (const name of coming) move(join(app, name), join(dir, name))
}

/** Lists the screens with what the person made of their pages, and the first version. */
function listScreens(given: DesignProject, pages: OldPage[], screens: ReadonlyMap<string, string>) {
  const { screens: rows, comments } = design()
  const project = patch(given.id, { kind: 'react', version: 0, error: undefined }, false)
  const dir = dirOf(project)
  tidy(dir)
  sync(project, { ours: 'all' })
  // Read before any changes its place: a screen may get the id that another page had.
  const pinned = new Map(pages.map(({ id }) => [id, commentsOf(id)]))
  for (const { id, state, order, pos, sizes, about } of pages) {
    const screen = screens.get(id) ?? ''
    const row = rows.get(screenKey(project.id, screen))
    if (!row) continue
    const isDrawn = state === 'drawing'
    const fields = { state: isDrawn ? 'review' : state, order, pos, sizes, about } as const
    rows.put(present({ ...row, ...fields }))
    for (const comment of pinned.get(id) ?? []) {
      comments.put({ ...comment, key: row.id, page: screen })
    }
  }
  const files = hasVersions(project) ? changedFrom(dir) : sourceFiles(dir)
  addVersion(project, { files, by: 'you', line: 'Made it a React app', edit: true })
}
