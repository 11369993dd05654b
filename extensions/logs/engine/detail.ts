import { INTERRUPTED, present, type Run, type ThingRef } from '#packages/contracts'
import { canRepeat, retriedBy } from './again.ts'
import { logs } from './bound.ts'
import { rowsOf } from './rows.ts'
import { startedBy } from './started-by.ts'
import type { LogsRun, LogsStep, MadeGroup, RunDetail } from './types.ts'

/** Kinds of things that are called as they are; every other is a file. */
const SAID = new Set(
  'video sound message change chart text page project table dataset dashboard flow chat model'.split(
    ' ',
  ),
)

/** One run opened; undefined when there is none. */
export function detail(id: string): RunDetail | undefined {
  const { runs } = logs().e
  const run = runs.get(id)
  if (!run) return undefined

  const under = runs.under(id)
  const [row, ...kids] = rowsOf([run, ...under], under)
  if (!row) return undefined
  const parent = run.parent === undefined ? undefined : runs.get(run.parent)
  const failed = row.result === 'failed'
  return present({
    run: row,
    by: startedBy(run, parent),
    steps: stepsOf(run),
    made: madeBy(run),
    // A parent’s cost is a sum, which its own estimate says nothing of.
    estimate: run.cost === undefined || under.length ? undefined : run.estimate,
    failure: failed ? failureOf(run) : undefined,
    interrupted:
      run.state === 'interrupted'
        ? { line: `${INTERRUPTED}. Nothing else was lost.`, again: canRepeat(run) }
        : undefined,
    repeats: (runs.isEnded(run) && canRepeat(run)) || undefined,
    asks: row.result === 'waiting' || undefined,
    seen: failed ? run.seen === true : undefined,
    retried: retriedBy(id),
    where: placeOf(run),
    parent: parent && rowsOf([parent])[0],
    kids: kids.length ? withDepths(id, kids) : undefined,
    automation: run.opens,
    chat: run.chat,
  })
}

/** What a run that ended left undone came to nothing, unless all of it worked. */
function stepsOf({ id, state: of }: Run): LogsStep[] {
  const lastState =
    of === 'worked' ? 'done' : of === 'working' || of === 'waiting' ? 'doing' : 'failed'
  return logs()
    .e.runs.lastStepsOf(id)
    .map(({ text, app, logo, state, detail, secs }) =>
      present({ text, app, logo, state: state === 'doing' ? lastState : state, detail, secs }),
    ) as LogsStep[]
}

function madeBy({ made }: Run): MadeGroup[] {
  const groups = Map.groupBy(made, ({ app, kind }) => `${app} ${wordFor(kind)}`)
  return [...groups.values()].flatMap((things) => {
    const [first] = things
    if (!first) return []
    const titles = new Set(things.map(({ title }) => title).filter(Boolean))
    return present({
      kind: wordFor(first.kind),
      n: things.length,
      name: titles.size === 1 ? [...titles][0] : undefined,
      app: first.app,
    })
  })
}

function wordFor(kind: string) {
  if (kind === 'image') return 'picture'
  if (kind === 'card') return 'chart'
  return SAID.has(kind) ? kind : 'file'
}

function failureOf({ error }: Run): RunDetail['failure'] {
  return error && present({ line: error.line, fix: error.fix, technical: error.detail })
}

function placeOf({ made, app }: Run): ThingRef {
  return made[0] ?? { id: '', app, kind: 'file', title: '', open: `#/${app}` }
}

/** Each comes after its parent. */
function withDepths(top: string, rows: LogsRun[]) {
  const depths = new Map([[top, 0]])
  return rows.map((row) => {
    const depth = (depths.get(row.parent ?? top) ?? 0) + 1
    depths.set(row.id, depth)
    return { ...row, depth }
  })
}
