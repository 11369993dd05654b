import { present } from '#packages/contracts'
import { type TargetId, targetChange, targetFromWords } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { writeTargets } from '../folder/targets.ts'
import { writeMain } from '../scaffold/main-file.ts'
import { dirOf } from '../store/folders.ts'
import { patch } from '../store/projects.ts'
import type { DrawAsk } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'

export interface AddedTargets {
  /** New to screens that are there already. */
  added?: TargetId[]
  /** Files that were written for them. */
  files: string[]
  putBack(): void
}

/** Gives the design the targets that the request asks for, so that the drawer finds them there. */
export function addTargets(project: DesignProject, ask: DrawAsk, isEmpty: boolean): AddedTargets {
  const dir = dirOf(project)
  const { targets } = readDesign(dir)
  const nextTargets = wantedTargets(targets, ask, isEmpty)
  if (nextTargets.join() === targets.join()) return { files: [], putBack() {} }

  // A restart in the middle puts back the targets that stand in `drawing`.
  const { drawing } = project
  if (drawing) patch(project.id, { drawing: { ...drawing, targets } }, false)
  writeTargets(dir, nextTargets)
  const added = nextTargets.filter((target) => !targets.includes(target))
  return present({
    added: isEmpty || added.length === 0 ? undefined : added,
    files: ['design.json', 'src/target.css'],
    putBack() {
      writeTargets(dir, targets)
      writeMain(dir)
    },
  })
}

/**
 * The targets that a design has once the request is drawn: its own and those that the request adds.
 * For an empty design nobody chose any, so the request’s words decide.
 */
function wantedTargets(
  targets: TargetId[],
  { scope, request, add = [] }: DrawAsk,
  isEmpty: boolean,
): TargetId[] {
  if (add.length === 0 && scope.kind === 'project' && isEmpty) {
    return (targets.join() === 'desktop' && targetFromWords(request)) || targets
  }
  const turnsInto = add.length === 0 && scope.kind === 'project' ? targetChange(request) : undefined
  return [...new Set([...targets, ...add, ...(turnsInto ?? [])])]
}
