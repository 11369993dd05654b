import { missing, present } from '#packages/contracts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { writeTargets } from '../folder/targets.ts'
import { writeMain } from '../generated/main-file.ts'
import { tidy } from '../generated/tidy.ts'
import { head } from '../git/git.ts'
import { dropBefore } from '../git/keep.ts'
import { restore } from '../git/restore.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { type ProjectChange, patch } from '../store/projects.ts'
import { needReact } from '../store/references.ts'
import { screensOf } from '../store/rows.ts'
import type { DrawAsk, Drawn, DrawWork } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { stepOn } from './drawing.ts'
import { noteSecs } from './estimates.ts'
import { lineFrom } from './line-from.ts'
import { nameUntitled } from './name-untitled.ts'
import { sync } from './sync.ts'
import { addVersion, hasVersions } from './versions.ts'
import { wantedTargets } from './wanted-targets.ts'
import { didOf } from './words.ts'

export interface Requested {
  /** The drawer’s words. */
  said: string
  /** Ids of the screens that the change reaches. */
  screens: string[]
  /** Absent when nothing changed. */
  v?: VersionRow
  /** Why the request needs more than its scope. */
  wider?: string
  /** It was answered in words instead. */
  answer?: string
}

/**
 * Has a request drawn into a design, as its next version. Whatever else comes of it leaves the
 * files as they were.
 */
export async function request(
  { id }: DesignProject,
  ask: DrawAsk,
  work: DrawWork,
): Promise<Requested> {
  const { e, projects } = design()
  const project = projects.get(id)
  if (!project) throw missing('That design isn’t here any more.')
  needReact(project)
  const dir = dirOf(project)
  const started = e.store.now()
  const isEmpty = screensOf(id).length === 0
  const targets = addTargets(project, ask, isEmpty)

  let drawn: Drawn
  try {
    const asked = present({ ...ask, added: targets.added })
    drawn = await hooks.drawIn(dir, project.name, id, asked, work, (text, state, own) => {
      stepOn(id, present({ text, state, run: own ? undefined : work.run }))
    })
  } catch (error) {
    targets.putBack()
    throw error
  }

  const { said, screens, wider, answer } = drawn
  const ended: ProjectChange = { drawing: undefined, error: undefined, wider: undefined }
  if (work.by !== 'builtin' && drawn.session) {
    ended.session = { helper: work.by, id: drawn.session, model: work.model }
  }
  if (wider !== undefined || answer !== undefined) {
    dropBefore(dir, drawn.kept)
    targets.putBack()
    if (wider !== undefined) {
      ended.wider = { why: wider, request: ask.request, scope: { kind: 'project' } }
    }
    end(id, ended)
    return present({ said, screens: [], wider, answer })
  }

  const { v, added } = keepDrawn(project, ask, work, drawn, targets)
  noteSecs(ask.name || isEmpty ? 'screen' : 'change', (e.store.now() - started) / 1000)
  if (v) nameUntitled(project, ask, added)
  end(id, { ...ended, drawnBy: work.by, ...(work.by === 'builtin' && { model: work.model }) })
  return present({ said, screens, v })
}

function end(project: string, change: ProjectChange) {
  patch(project, change)
  design().e.events.emit({ kind: 'signals' })
}

interface AddedTargets {
  /** New to screens that are there already. */
  added?: TargetId[]
  /** Files that were written for them. */
  files: string[]
  putBack(): void
}

/** Gives the design the targets that the request asks for, so that the drawer finds them there. */
function addTargets(project: DesignProject, ask: DrawAsk, isEmpty: boolean): AddedTargets {
  const dir = dirOf(project)
  const { targets } = readDesign(dir)
  const wanted = wantedTargets(targets, ask, isEmpty)
  if (wanted.join() === targets.join()) return { files: [], putBack() {} }

  // A restart in the middle puts back the targets that stand in `drawing`.
  const { drawing } = project
  if (drawing) patch(project.id, { drawing: { ...drawing, targets } }, false)
  writeTargets(dir, wanted)
  const added = wanted.filter((target) => !targets.includes(target))
  return present({
    added: isEmpty || added.length === 0 ? undefined : added,
    files: ['design.json', 'src/target.css'],
    putBack() {
      writeTargets(dir, targets)
      writeMain(dir)
    },
  })
}

/** Makes what was drawn the next version; when that fails, the folder is as it was. */
function keepDrawn(
  project: DesignProject,
  ask: DrawAsk,
  work: DrawWork,
  drawn: Drawn,
  targets: AddedTargets,
) {
  const dir = dirOf(project)
  const last = head(dir)
  try {
    return addDrawn(project, ask, work, { ...drawn, changed: [...drawn.changed, ...targets.files] })
  } catch (error) {
    if (hasVersions(project) && head(dir) === last) {
      restore(dir, drawn.changed, undefined, drawn.kept)
      targets.putBack()
      sync(project)
      tidy(dir)
    }
    throw error
  } finally {
    dropBefore(dir, drawn.kept)
  }
}

function addDrawn(project: DesignProject, ask: DrawAsk, work: DrawWork, drawn: Drawn) {
  const fromPicture = ask.see?.length ? 'figma' : 'picture'
  const from = ask.scope.kind === 'picture' ? fromPicture : undefined
  const added = sync(project, present({ ours: 'all', from }))
  followDirection(dirOf(project))

  const { by, model } = work
  const modelName =
    by === 'builtin' ? (design().providers.modelOf(model)?.name ?? model) : undefined
  const version = {
    files: drawn.changed,
    line: lineFrom(drawn.said, didOf(project, ask, added)),
    request: ask.request,
    said: drawn.said || undefined,
    usd: drawn.usd || undefined,
  }
  return { v: addVersion(project, present({ ...version, by, model, modelName })), added }
}

/** A design whose screens all read from right to left does so itself. */
function followDirection(dir: string) {
  const file = readDesign(dir)
  const { screens, direction, lang = 'ar' } = file
  if (direction || screens.length === 0) return
  if (!screens.every((screen) => screen.direction === 'rtl')) return
  writeDesign(dir, { ...file, direction: 'rtl', lang })
  writeMain(dir)
}
