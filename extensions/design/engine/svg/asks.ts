import { statSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { type JsonFile, jsonFile } from '#packages/store'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { SvgAsk, SvgCandidate } from '../types/svg.ts'

/*
 * What was asked of an SVG design, the oldest first, in `.design/asks.json`. Candidates that end
 * together all change the file, so nothing here waits between reading and writing.
 */

type Design = Pick<DesignProject, 'dir'>

/** How many an ask draws when nothing else says it. */
export const FIRST_COUNT = 4

export function readAsks(project: Design): readonly SvgAsk[] {
  const asks = asksFile(project)
  const mark = markOf(project)
  if (asks.mark === undefined || asks.mark !== mark) {
    Object.assign(asks, { mark, all: asks.file.read() ?? [] })
  }
  return asks.all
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
  const asks = [...readAsks(project), ask]
  asksFile(project).file.write(asks)
  return ask
}

/** Changes every ask that `change` answers another record for. */
export function changeAsks(project: Design, change: (ask: SvgAsk) => SvgAsk) {
  const asks = readAsks(project)
  const changed = asks.map(change)
  if (changed.some((ask, i) => ask !== asks[i])) asksFile(project).file.write(changed)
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
  updateAsk(project, ask, (current) => ({
    ...current,
    cands: current.cands.map((one) => (one.id === id ? { ...one, ...change(one) } : one)),
  }))
}

const FILE = '.design/asks.json'

interface AsksFile {
  dir: string
  file: JsonFile<SvgAsk[]>
  /** Of the file that `all` was read from. */
  mark?: string
  all: readonly SvgAsk[]
}

/** Of the design asked for last: the window reads its asks several times at each step of a draw. */
const lastFile = perEngine((): { asks?: AsksFile } => ({}))

function asksFile({ dir }: Design): AsksFile {
  const last = lastFile()
  if (last.asks?.dir === dir) return last.asks
  const files = design().h.files.work('Design').at(dir)
  const file = jsonFile(files, FILE, (json) =>
    Array.isArray(json) && json.every(isAsk) ? json : undefined,
  )
  last.asks = { dir, file, all: [] }
  return last.asks
}

/** Each write makes a new file, so no two in a row have the same. */
function markOf(project: Design): string | undefined {
  const stat = statSync(join(dirOf(project), FILE), { throwIfNoEntry: false })
  return stat && [stat.ino, stat.size, stat.mtimeMs].join(' ')
}

function isAsk(value: unknown): value is SvgAsk {
  return isRecord(value) && typeof value.id === 'string' && Array.isArray(value.cands)
}
