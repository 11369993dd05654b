import { messageOf, present } from '#packages/contracts'
import { outNeeds, own } from '../graph.ts'
import { restAfterStop } from './after-stop.ts'
import { beginRun } from './begin-run.ts'
import { keptData } from './kept-data.ts'
import { scopeAt } from './settling/scope-at.ts'
import { NOT_ITS_CASE } from './settling/waiting.ts'
import type { GraphReport, GraphRunOptions, NodeRun } from './types.ts'
import { type RunUnderWay, STOPPED } from './under-way.ts'
import { placedText, valueAt } from './values.ts'

/** How a run ended, and what its out gave. */
interface RunEnd extends Pick<GraphReport, 'ended' | 'reason' | 'result'> {
  data?: unknown
}

/**
 * Runs a program once: each step starts as soon as what it needs is there. Nothing that a step
 * does makes it throw. What the caller handed in may, and then it does once no step runs any more.
 */
export async function runGraph(options: GraphRunOptions): Promise<GraphReport> {
  const from = performance.now()
  const run = beginRun(options)
  const over = new AbortController()
  try {
    const problems = paramProblems(options)
    if (problems.length === 0) {
      const settled = Promise.all(run.plan.top.map((id) => run.settle(id, [])))
      await Promise.race([settled, restAfterStop(run, over.signal)])
    }
    const end = saved(run, problems.length > 0 ? failedEnd(problems.join('; ')) : endOfRun(run))
    const { ended, reason } = end
    run.trace(present({ at: run.now(), event: 'run_ended', ended, reason }))
    if (run.faults.length > 0) throw run.faults[0]
    return reportOf(run, end, Math.round(performance.now() - from))
  } finally {
    over.abort()
    run.code?.close()
  }
}

function paramProblems({ graph: { params }, values }: GraphRunOptions): string[] {
  const lacking = params.filter(({ name, fallback }) => (own(values, name) ?? fallback) === null)
  const unknown = Object.keys(values).filter((given) => !params.some(({ name }) => name === given))
  return [
    ...lacking.map(({ name }) => `no value was given for the param ${name}, which has no default`),
    ...unknown.map((name) => `a value was given for ${name}, and the program has no param ${name}`),
  ]
}

function endOfRun(run: RunUnderWay): RunEnd {
  if (run.stopped()) return failedEnd(STOPPED)
  const failure = firstFailure(run.records.nodes)
  const end =
    failure === undefined ? ({ ended: 'done', result: null } as const) : failedEnd(failure)

  const { graph } = run.options
  if (outNeeds(graph).some((id) => !run.results.has(id))) return end
  const scope = scopeAt(run, [], [])
  try {
    const result = placedText(graph.out.value, scope)
    return { ...end, result, data: valueAt(graph.out.value, scope) }
  } catch (error) {
    return failedEnd(failure ?? `the result could not be read: ${messageOf(error)}`)
  }
}

function failedEnd(reason: string): RunEnd {
  return { ended: 'failed', reason, result: null }
}

/** The first that was recorded names the run’s failure, wherever it stands in the program. */
function firstFailure(nodes: readonly NodeRun[]): string | undefined {
  const first = nodes.find(({ ended }) => ended === 'failed' || ended === 'refused')
  if (!first) return undefined
  const { id, item, ended, reason } = first
  const label = item ? `${id} (item ${item.join(' of ')})` : id
  const how = ended === 'refused' ? 'was refused' : 'failed'
  return reason ? `${label} ${how}: ${reason}` : `${label} ${how}`
}

/** Keeps what the run remembered, if it ended well; a run that can’t didn’t. */
function saved({ memory }: RunUnderWay, end: RunEnd): RunEnd {
  if (end.ended === 'failed' || memory.keys().length === 0) return end
  try {
    memory.save()
    return end
  } catch (error) {
    const reason = `what it remembered could not be saved: ${messageOf(error)}`
    return { ...end, ended: 'failed', reason }
  }
}

function reportOf(run: RunUnderWay, end: RunEnd, ms: number): GraphReport {
  const { records, held, memory, way } = run
  const { ended, reason, result, data } = end
  const remembered = ended === 'done' ? memory.keys() : []
  const isCheck = way !== 'real'
  return present<GraphReport>({
    ended,
    reason,
    result,
    ...keptData(data),
    nodes: records.nodes,
    made: records.made(),
    cost: records.cost(),
    ms,
    check: isCheck || undefined,
    dry: way === 'dry' || undefined,
    held: isCheck || held.length > 0 ? held : undefined,
    reached: isCheck ? { keep: keepsReached(records.nodes) } : undefined,
    remembered: remembered.length > 0 ? remembered : undefined,
  })
}

function keepsReached(nodes: readonly NodeRun[]): number {
  const reached = nodes.filter(
    ({ kind, ended, reason }) =>
      kind === 'keep' && (ended === 'done' || (ended === 'skipped' && reason === NOT_ITS_CASE)),
  )
  return reached.length
}
