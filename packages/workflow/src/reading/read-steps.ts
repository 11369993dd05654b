import { present } from '#packages/contracts'
import type { WorkflowGraph } from '../graph.ts'
import type { NodeRun, TraceLine } from '../run/types.ts'
import { STOPPED } from '../run/under-way.ts'
import type { NodeView, RunReading } from '../types.ts'
import { inputOf, valueWords } from './input-of.ts'
import { doing, type Says } from './node-words.ts'
import { stepOutput } from './step-output.ts'

export type StepsRead = ReturnType<typeof readSteps>

/** A step at one item. */
interface Seen {
  id: string
  item?: number[]
  started: number
  /** Once it ended. */
  run?: NodeRun
  view?: NodeView
}

type About = Pick<NodeView, 'id' | 'kind' | 'function' | 'does' | 'input'>

/**
 * A run’s steps as screens show them. It is told the trace line by line, so that a screen which
 * looks at a running run again and again costs only what is new.
 */
export function readSteps(graph: WorkflowGraph | undefined, says: Says) {
  const nodes = new Map(graph?.nodes.map((node) => [node.id, node]))
  const seen = new Map<string, Seen>()
  const abouts = new Map<string, About>()

  function about(id: string): About {
    const known = abouts.get(id) ?? describe(id)
    abouts.set(id, known)
    return known
  }

  function describe(id: string): About {
    const node = nodes.get(id)
    if (node) {
      const called = node.kind === 'call' ? node.function : undefined
      const { kind } = node
      return { id, kind, function: called, does: doing(node, says), input: inputOf(node) }
    }
    const loop = graph?.loops.find((each) => each.id === id)
    const input = loop ? `each ${loop.item} of ${valueWords(loop.over)}` : ''
    return { id, kind: 'each', does: 'Gathering each item', input }
  }

  function see(step: Seen): void {
    seen.set([step.id, ...(step.item ?? [])].join('#'), step)
  }

  function endedView(run: NodeRun): NodeView {
    const { id, kind, item, ended, reason, started, ms, cost } = run
    return present({
      ...about(id),
      ...{ kind, function: run.function, item: fromOne(item) },
      ...{ state: ended, reason, started, ms, cost },
      output: ended === 'done' ? stepOutput(run) : null,
    })
  }

  return {
    add(line: TraceLine): void {
      if (line.event === 'node_started') see({ id: line.id, item: line.item, started: line.at })
      if (line.event !== 'node_ended') return
      const { run } = line
      see({ id: run.id, item: run.item, started: run.started, run })
    },
    /** The records of those that ended. */
    records: () => [...seen.values()].flatMap(({ run }) => run ?? []),
    /**
     * In the order first seen. `until` is now or, for a run that goes no more, its end: that is as
     * long as a step took of which no end is known.
     */
    views(state: RunReading['state'], until: number): NodeView[] {
      const isRunning = state === 'running'
      const cutOff = state === 'stopped' ? STOPPED : 'the run ended before it did'
      const views = [...seen.values()].map((step): NodeView => {
        const { id, item, started, run } = step
        if (run) step.view ??= endedView(run)
        if (step.view) return step.view
        return present({
          ...{ ...about(id), item: fromOne(item) },
          ...{ state: isRunning ? 'running' : 'failed', reason: isRunning ? undefined : cutOff },
          ...{ started, ms: Math.max(0, until - started), cost: 0, output: null },
        })
      })
      if (!isRunning) return views
      const waiting = [...nodes.values()].filter(({ id, loop }) => loop === null && !seen.has(id))
      return [
        ...views,
        ...waiting.map(({ id }): NodeView => {
          const none = { started: null, ms: 0, cost: 0, output: null }
          return present({ ...about(id), state: 'waiting', ...none })
        }),
      ]
    },
  }
}

/** Items as screens count them. */
function fromOne(item: number[] | undefined): number[] | undefined {
  return item?.map((index) => index + 1)
}
