import { missing, present, TessaryError } from '#packages/contracts'
import { design } from '../store/design.ts'
import { newProject, touch } from '../store/projects.ts'
import { targetOf } from '../store/references.ts'
import type { DesignProject, FigmaImport } from '../types/project.ts'
import { changeImport, type FigmaDesign, importRows } from './import-state.ts'
import { keptFile } from './kept-files.ts'
import { fileKey } from './links.ts'
import { busy } from './progress.ts'

export interface ImportInput {
  link: string
  /** Ids or names; every frame unless given. */
  frames?: string[]
  /** A reference to the design that takes the frames in; a new one unless given. */
  project?: string
  /** Carries the design’s last import on. */
  again?: boolean
}

/** Settles the design that a Figma file goes into and notes the import on it; nothing is read yet. */
export function beginImport(input: ImportInput, run?: string): DesignProject {
  const existing = input.project === undefined ? undefined : targetOf(input.project).pr
  if (existing?.figma) refuseWhileComing(existing.figma)
  if (input.again) return beginAgain(existing, run)

  const link = input.link.trim()
  const key = fileKey(link)
  const file = keptFile(link)?.name
  const project =
    existing ?? newProject({ name: file?.slice(0, 60) || 'From Figma', from: 'figma' })
  const figma = present<FigmaImport>({
    link,
    key,
    step: 'file',
    total: 0,
    done: 0,
    missing: 0,
    calls: 0,
    frames: input.frames?.length ? input.frames : undefined,
    run,
    fresh: existing || file ? undefined : true,
    file,
    started: design().e.store.now(),
  })
  return touch({ ...project, figma })
}

/** What the last go left out is awaited once more. */
function beginAgain(project: DesignProject | undefined, run?: string) {
  if (!project?.figma) throw missing('There is nothing to bring in again here.')
  const { e, refs } = design()
  const brought = project as FigmaDesign
  for (const { missing: why, ...row } of importRows(brought)) {
    if (why !== undefined) refs.put({ ...row, pending: true })
  }
  return changeImport(brought, {
    step: 'file',
    error: undefined,
    ended: undefined,
    done: importRows(brought).filter(({ pending }) => !pending).length,
    missing: 0,
    run,
    job: undefined,
    started: e.store.now(),
  })
}

function refuseWhileComing(figma: FigmaImport) {
  const state = figma.run && design().e.runs.get(figma.run)?.state
  if (!busy(figma) || state !== 'working') return
  throw new TessaryError(`${figma.file ?? 'A Figma file'} is still coming in.`, {
    fix: 'Wait for it to finish, or stop it in Logs.',
    status: 409,
  })
}
