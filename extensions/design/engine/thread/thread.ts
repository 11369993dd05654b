import { firstSentence, present } from '#packages/contracts'
import { readDesign } from '../folder/design-file.ts'
import { withoutMarks } from '../life/line-from.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { versionsOf } from '../store/rows.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import type { Thread, ThreadOption, ThreadTurn, ThreadVersion } from '../types/thread.ts'
import { type Folded, fold } from './fold.ts'
import type { Shown } from './step-of.ts'

/** A version that came later than this after its turn’s end isn’t the turn’s. */
const VERSION_WITHIN = 120_000

const DRAWERS = new Set(['claude-code', 'codex', 'builtin'])
const PICKED = /^Picked option (\d+)/

/**
 * A design’s history as one conversation: draws as turns, every other version and each quiet line
 * in between. Nothing of it is kept, so it always shows the sessions and versions as they are.
 */
export function threadOf(project: DesignProject): Thread {
  const { sessions } = design().e
  const dir = dirOf(project)
  const { screens, targets } = readDesign(dir)
  const shown: Shown = { dir, screens, targets }
  const { turns, lines } = fold(project.id, sessions.growing(project.id), shown)
  const versions = versionsOf(project.id)
  const used = new Set<VersionRow>()

  turns.forEach((folded, i) => {
    const next = turns[i + 1]?.turn.at ?? Number.POSITIVE_INFINITY
    const isLast = i === turns.length - 1
    const match = folded.set === undefined ? drawnBy(folded, next) : pickedFrom(folded, next)
    const version = versions.find((row) => !used.has(row) && match(row))
    if (version) {
      used.add(version)
      const { n, line } = version
      folded.turn.version = { n, line, now: n === project.version }
    }
    if (folded.set === undefined) settle(folded, project, isLast)
    else addOptions(folded, project, version, isLast, shown)
  })

  const others = versions.flatMap((row, i): ThreadVersion[] => {
    if (used.has(row)) return []
    // No version shows before an older one.
    const at = Math.max(...versions.slice(0, i + 1).map((each) => each.at))
    return [committedItem(row, at, project)]
  })
  const items = [...turns.map(({ turn }) => turn), ...others, ...lines]
  return { items: items.sort((a, b) => a.at - b.at), working: project.drawing !== undefined }
}

/** Either side may not know its request. */
const sameRequest = ({ request }: Folded, row: VersionRow) =>
  !request || !row.request || request === row.request

function drawnBy(folded: Folded, next: number) {
  const { turn, ended, isGiven, last } = folded
  return (row: VersionRow) =>
    turn.state === 'done' &&
    (ended || !isGiven) &&
    DRAWERS.has(row.by) &&
    !PICKED.test(row.line) &&
    row.at >= turn.at &&
    row.at < next &&
    row.at <= last + VERSION_WITHIN &&
    sameRequest(folded, row)
}

function pickedFrom(folded: Folded, next: number) {
  return (row: VersionRow) =>
    PICKED.test(row.line) && row.at >= folded.turn.at && row.at < next && sameRequest(folded, row)
}

/** A draw without an end is under way, or was cut. */
function settle({ turn, isGiven, ended }: Folded, { drawing }: DesignProject, isLast: boolean) {
  if (!isGiven || ended) return
  turn.state = drawing && isLast ? 'working' : 'stopped'
  if (turn.state === 'working') return
  const line = 'It ended before it finished: the design stays as it was.'
  turn.end = { line, tone: 'stopped' }
}

function addOptions(
  { turn, set, of = 0 }: Folded,
  project: DesignProject,
  version: VersionRow | undefined,
  isLast: boolean,
  shown: Shown,
) {
  const { sessions } = design().e
  const picked = Number(PICKED.exec(version?.line ?? '')?.[1])
  const waits = project.options?.id === set
  const first = (k: number) => {
    const id = `${project.id}~${set}-${k}`
    return fold(project.id, sessions.growing(id), shown).turns[0]
  }
  const folds = Array.from({ length: of }, (_, i) => first(i + 1))
  for (const folded of folds) if (folded) settle(folded, project, isLast)
  turn.options = folds.map((folded, i): ThreadOption => {
    const k = i + 1
    const live = waits ? project.options?.options.find((option) => option.k === k) : undefined
    const sentence = firstSentence(withoutMarks(folded?.turn.said.at(-1) ?? ''))
    return present<ThreadOption>({
      k,
      of,
      line: live?.line || sentence || `Option ${k}`,
      picked: version && k === picked,
      waiting: waits,
      turn: folded?.turn ?? null,
    })
  })
  const all = folds.filter((folded) => folded !== undefined)
  turn.state = turnState(all, project.drawing !== undefined && isLast)
}

/** Options that a restart cut say how the set ended only when all were. */
function turnState(folds: Folded[], working: boolean): ThreadTurn['state'] {
  const ended = folds.filter((folded) => folded.ended)
  if (ended.length === 0 && working) return 'working'
  const states = (ended.length > 0 ? ended : folds).map(({ turn }) => turn.state)
  return states.includes('done') ? 'done' : (states[0] ?? 'done')
}

function committedItem(
  row: VersionRow,
  at: number,
  { version, code }: DesignProject,
): ThreadVersion {
  const { n, by, who, line, backTo } = row
  const open = by === 'code' && code ? `#/code/${encodeURIComponent(code.project)}` : undefined
  return present({ kind: 'version', at, n, by, who, line, now: n === version, backTo, open })
}
