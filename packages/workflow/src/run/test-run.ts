import assert from 'node:assert/strict'
import { compile } from '../language/compile.ts'
import type { CompileOptions } from '../language/context.ts'
import { runGraph } from './run-graph.ts'
import type { CallOutcome, GraphReport, GraphRunOptions, WorldFn } from './types.ts'

type Args = Record<string, unknown>

/** What the functions of a test do: each gives its data, or a whole outcome. */
export type TestFunctions = Record<string, (args: Args) => unknown>

const any = { type: 'any', optional: true } as const
const params = { n: any, a: any, b: any }
const same = (args: Args) => args

/**
 * Compiles and runs a program. Functions that begin "send." change something, and so may
 * stand alone; `get.same` and `send.same` give back what they are given.
 */
export function run(
  program: string,
  given: TestFunctions = {},
  more: Partial<GraphRunOptions> = {},
  options: CompileOptions = { out: 'optional' },
): Promise<GraphReport> {
  const does: TestFunctions = { 'get.same': same, 'send.same': same, ...given }
  const functions: Record<string, WorldFn> = Object.fromEntries(
    Object.keys(does).map((name) => [name, { params, changes: name.startsWith('send.') }]),
  )
  const compiled = compile(program, { functions }, options)
  assert.ok(compiled.ok, compiled.ok ? '' : compiled.error)
  const world = {
    functions,
    async run(name: string, args: Args): Promise<CallOutcome> {
      const data = await does[name]?.(args)
      return isOutcome(data) ? data : { ok: true, data: data as Args }
    },
  }
  return runGraph({ graph: compiled.graph, values: {}, cwd: '/', world, ...more })
}

/** A step’s end in one line: "read#0 done", "send skipped: the run was stopped". */
export function ends({ nodes }: GraphReport): string[] {
  return nodes.map(({ id, item = [], ended, reason }) => {
    const why = reason ? `: ${reason}` : ''
    return `${[id, ...item].join('#')} ${ended}${why}`
  })
}

function isOutcome(data: unknown): data is CallOutcome {
  return typeof data === 'object' && data !== null && 'ok' in data
}
