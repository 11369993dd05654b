import { fewAtOnce } from '#packages/contracts'
import { Clock, diskFiles } from '#packages/store'
import { INPUT, type NodeKind, own } from '../graph.ts'
import { type WorkingFiles, workingFiles } from '../working-files.ts'
import { codeSteps } from './code/code-steps.ts'
import { memoryIn } from './code/memory-in.ts'
import { type ItemPath, keyAt } from './item-path.ts'
import { lettersUnderWay } from './letters-under-way.ts'
import { runMemory } from './run-memory.ts'
import { planOf } from './settling/plan.ts'
import { records } from './settling/records.ts'
import { results } from './settling/results.ts'
import { settleLoop } from './settling/settle-loop.ts'
import { settleStep } from './settling/settle-step.ts'
import { turns } from './settling/turns.ts'
import { textOf } from './text.ts'
import type { GraphRunOptions, TraceLine } from './types.ts'
import type { RunUnderWay, Settled } from './under-way.ts'

/** Of the steps that cost money in a run with a limit: each may start before others are paid. */
const MOST_PAID = 2

/** The most scripts of a run that work at once. */
const MOST_SCRIPTS = 16

/** A run of which no step has begun yet. */
export function beginRun(options: GraphRunOptions): RunUnderWay {
  const { graph, folder, now = Clock.now, signal, check, dry } = options
  const memory = options.memory ?? (folder === undefined ? undefined : memoryIn(folder))
  const input = options.input ?? { by: 'hand', items: [], at: now() }
  const settled = new Map<string, Promise<Settled>>()
  const faults: unknown[] = []
  const turn = turns()

  function trace(line: TraceLine): void {
    if (faults.length > 0) return
    try {
      options.traced?.(line)
    } catch (error) {
      faults.push(error)
    }
  }

  const run: RunUnderWay = {
    options,
    way: check ? (dry ? 'dry' : 'check') : 'real',
    plan: planOf(graph),
    params: Object.fromEntries(
      graph.params.map(({ name, fallback }) => [name, own(options.values, name) ?? fallback]),
    ),
    results: results(),
    lists: new Map(),
    looped: 0,
    performing: 0,
    records: records(now, trace),
    held: [],
    memory: runMemory(memory),
    inRoom: fewAtOnce(MOST_SCRIPTS),
    paying: fewAtOnce(MOST_PAID),
    sending: lettersUnderWay(turn),
    files: has('run') ? filesAtStart(options) : {},
    // Its process takes a while to start, so it starts with the run.
    code: has('compute') || has('match') ? codeSteps(signal) : undefined,
    faults,
    now,
    stopped: () => faults.length > 0 || signal?.aborted === true || options.stopped?.() === true,
    trace,
    settle(id, path) {
      const key = keyAt(id, path)
      // Begun a moment later, when this ask is noted: it asks for others itself, in a long row.
      const settling = settled.get(key) ?? Promise.resolve().then(() => settleOne(id, path))
      settled.set(key, settling)
      return settling
    },
    turn,
  }

  run.results.set(INPUT, { data: input, text: textOf(input.items) })

  function has(kind: NodeKind): boolean {
    return graph.nodes.some((node) => node.kind === kind)
  }

  async function settleOne(id: string, path: ItemPath): Promise<Settled> {
    const step = run.plan.steps.get(id)
    const loop = run.plan.loops.get(id)
    try {
      if (step) return await settleStep(run, step, path)
      if (loop) return await settleLoop(run, loop, path)
    } catch (error) {
      faults.push(error)
    }
    return 'failed'
  }

  return run
}

/** An edit made while the run goes must not slip into it. */
function filesAtStart({ files, folder }: GraphRunOptions): WorkingFiles {
  return files ?? (folder === undefined ? {} : workingFiles(diskFiles(folder)))
}
