import { isRecord } from '#packages/contracts'
import { jsonFile } from '#packages/store'
import { design } from '../store/design.ts'
import type { DesignProject } from '../types/project.ts'
import type { SvgAsk, SvgCandidate } from '../types/svg.ts'

/*
 * What was asked of an SVG design, the oldest first, in `.design/asks.json`. Candidates that end
 * together all change the file, so nothing here waits between reading and writing.
 */

type Design = Pick<DesignProject, 'dir'>

/** How many an ask draws when nothing else says it. */
export const FIRST_COUNT = 4

export function readAsks(project: Design): SvgAsk[] {
  return fileOf(project).read() ?? []
}

export function askOf(project: Design, id: string): SvgAsk | undefined {
  return readAsks(project).find((ask) => ask.id === id)
}

export function lastAsk(project: Design): SvgAsk | undefined {
  return readAsks(project).at(-1)
}

/** How many the next ask draws unless it says so itself. */
export function countOf(project: Design): number {
  return lastAsk(project)?.n ?? FIRST_COUNT
}

export function addAsk(project: Design, ask: SvgAsk): SvgAsk {
  fileOf(project).write([...readAsks(project), ask])
  return ask
}

/** Changes every ask that `change` answers another record for. */
export function changeAsks(project: Design, change: (ask: SvgAsk) => SvgAsk) {
  const asks = readAsks(project)
  const changed = asks.map(change)
  if (changed.some((ask, i) => ask !== asks[i])) fileOf(project).write(changed)
}

export function updateAsk(project: Design, id: string, change: (ask: SvgAsk) => SvgAsk) {
  changeAsks(project, (ask) => (ask.id === id ? change(ask) : ask))
}

export function updateCandidate(
  project: Design,
  ask: string,
  id: string,
  change: (candidate: SvgCandidate) => Partial<SvgCandidate>,
) {
  updateAsk(project, ask, (found) => ({
    ...found,
    cands: found.cands.map((one) => (one.id === id ? { ...one, ...change(one) } : one)),
  }))
}

function fileOf({ dir }: Design) {
  const files = design().h.files.work('Design').at(dir)
  return jsonFile(files, '.design/asks.json', (json) =>
    Array.isArray(json) && json.every(isAsk) ? json : undefined,
  )
}

function isAsk(value: unknown): value is SvgAsk {
  return isRecord(value) && typeof value.id === 'string' && Array.isArray(value.cands)
}
