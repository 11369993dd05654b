import { type CallFailure, present } from '#packages/contracts'
import { logs } from './bound.ts'
import { keptSince } from './days.ts'
import { shapeOf } from './shape-of.ts'

/** How many calls each shape keeps as they were. */
const EXAMPLES = 3

/** Failed calls of one kind: how many, how many of them the model got round, and the last. */
interface Counted {
  count: number
  got: number
  last: number
  /** The models that made them, the most first. */
  models: { name: string; count: number }[]
}

export interface FunctionFailures extends Counted {
  fn: string
  shapes: ShapeFailures[]
}

export interface ShapeFailures extends Counted {
  shape: string
  examples: FailureExample[]
}

/** A failed call as it was. */
export type FailureExample = Pick<
  CallFailure,
  'at' | 'model' | 'effort' | 'input' | 'error' | 'chat' | 'run' | 'got'
>

/** The calls that models made and that failed, in the last 90 days. */
export interface FailureReport {
  total: number
  got: number
  since: number
  now: number
  byFunction: FunctionFailures[]
  byShape: { shape: string; count: number; fns: string[] }[]
}

interface Shaped extends CallFailure {
  fn: string
  shape: string
}

/** Of one function only, where `fn` names it. */
export function failures({
  fn: only,
  examples = EXAMPLES,
}: {
  fn?: string
  examples?: number
} = {}): FailureReport {
  const { runs, store } = logs().e
  const now = store.now()
  const since = keptSince(now)
  const calls = runs
    .callFailures(since)
    .filter(({ fn }) => only === undefined || fn === only)
    .map((call): Shaped => ({ ...call, fn: call.fn ?? '', shape: shapeOf(call.error ?? '') }))

  const byFunction = [...Map.groupBy(calls, ({ fn }) => fn)].map(([fn, of]) => ({
    fn,
    ...counted(of),
    shapes: shapesOf(of, examples),
  }))
  const byShape = [...Map.groupBy(calls, ({ shape }) => shape)].map(([shape, of]) => ({
    shape,
    count: of.length,
    fns: [...new Set(of.map(({ fn }) => fn))],
  }))
  return {
    total: calls.length,
    got: gotRound(calls),
    since,
    now,
    byFunction: byFunction.sort(mostFirst),
    byShape: byShape.sort((a, b) => b.count - a.count || a.shape.localeCompare(b.shape)),
  }
}

function shapesOf(calls: Shaped[], examples: number): ShapeFailures[] {
  return [...Map.groupBy(calls, ({ shape }) => shape)]
    .map(([shape, of]) => ({
      shape,
      ...counted(of),
      examples: of.slice(0, examples).map(exampleOf),
    }))
    .sort(mostFirst)
}

/** The calls come newest first. */
function counted(calls: CallFailure[]): Counted {
  return {
    count: calls.length,
    got: gotRound(calls),
    last: calls[0]?.at ?? 0,
    models: tally(calls.map(({ model }) => model)),
  }
}

function mostFirst(a: Counted, b: Counted) {
  return b.count - a.count || b.last - a.last
}

function gotRound(calls: CallFailure[]) {
  return calls.filter(({ got }) => got).length
}

function tally(names: (string | undefined)[]): Counted['models'] {
  return [...Map.groupBy(names, (name) => name ?? '')]
    .filter(([name]) => name)
    .map(([name, of]) => ({ name, count: of.length }))
    .sort((a, b) => b.count - a.count || a.name.localeCompare(b.name))
}

function exampleOf(call: CallFailure): FailureExample {
  const { at, model, effort, input, error, chat, run, got } = call
  return present({ at, model, effort, input, error, chat, run, got })
}
