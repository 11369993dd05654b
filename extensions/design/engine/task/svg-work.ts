import { present, type Task } from '#packages/contracts'
import { dirOf } from '../store/folders.ts'
import { lastAsk } from '../svg/asks.ts'
import { readSvg } from '../svg/design-file.ts'
import { shapeOf, svgPath } from '../svg/variations.ts'
import type { DesignProject } from '../types/project.ts'
import type { DesignWork, WorkPage } from '../types/work.ts'
import { taskDrawer } from './drawer.ts'
import { isWorking, taskError } from './task-state.ts'

/** The longer side of a drawing on the card. */
const SIDE = 512

/** The main variation first, then the others, then what is still to come. */
export function svgWork(task: Task, project: DesignProject): DesignWork {
  const { main, variations } = readSvg(dirOf(project))
  const working = isWorking(task)
  const ordered = variations.toSorted((a, b) => Number(b.file === main) - Number(a.file === main))
  const pages = ordered.map(({ name, file }): WorkPage => {
    const { w, h } = shapeOf(project, file)
    const scale = SIDE / Math.max(w, h)
    const size = { w: Math.round(w * scale), h: Math.round(h * scale) }
    const picture = svgPath(project, file)
    return { name, state: 'drawn', picture, version: project.version || 1, size }
  })
  const ask = lastAsk(project)
  const coming = working && ask?.state === 'working' ? ask.cands : []
  const error = taskError(task, project)
  return present<DesignWork>({
    task: task.id,
    project: project.id,
    name: project.name,
    open: task.open,
    target: 'desktop',
    targets: ['desktop'],
    pages: [
      ...pages,
      ...coming.flatMap(({ name, state }): WorkPage[] =>
        state === 'waiting' || state === 'drawing'
          ? [{ name, state, size: { w: SIDE, h: SIDE } }]
          : [],
      ),
    ],
    by: taskDrawer(task.id),
    note: working ? 'Drawing the SVGs' : undefined,
    steps: project.drawing?.steps ?? [],
    error: error && { ...error, fix: error.fix.slice(-1) },
  })
}
