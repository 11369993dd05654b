import { AsyncLocalStorage } from 'node:async_hooks'
import {
  type Effect,
  type FunctionContext,
  type FunctionDef,
  oneLine,
  TessaryError,
  type Tier,
} from '#packages/contracts'
import type { ChildCaller, ManifestFunction } from '#packages/extension-sdk/src/types.ts'
import type { Child } from './child.ts'
import type { Host } from './host.ts'
import { inputSchema } from './input-schema.ts'
import { recordOf } from './values.ts'

/** Letters of what it says that runs, steps and the log keep. */
const MOST_SAID = 10_000

/** What stands in the registry for a function that an extension’s child runs. */
export function proxyFunction(host: Host, row: ManifestFunction): FunctionDef {
  const { name, says } = row
  return {
    name,
    app: host.id,
    tier: row.tier as Tier,
    says,
    effect: row.effect as Effect[],
    input: inputSchema(row.input),
    story: {
      doing: () => row.doing ?? `${host.name()}: ${oneLine(says).replace(/\.$/, '')}`,
      done: (_input, { summary }) => summary || row.done || 'Done',
    },
    async run(input, ctx) {
      const child = host.child()
      const id = nextId(child)
      child?.inflight.set(id, { ctx, inside: AsyncLocalStorage.snapshot() })
      try {
        const { result, error } = await host.ask({
          t: 'run',
          id,
          name,
          input,
          caller: callerOf(ctx),
        })
        if (error) {
          const fix = error.fix?.slice(0, MOST_SAID)
          throw new TessaryError(error.line.slice(0, MOST_SAID), { fix, status: 500 })
        }
        const { summary, data } = recordOf(result)
        return {
          ...(typeof summary === 'string' ? { summary: summary.slice(0, MOST_SAID) } : {}),
          ...(data === undefined || data === null ? {} : { data }),
        }
      } finally {
        child?.inflight.delete(id)
      }
    },
  }
}

/** For the next run or route of a child; 0 where there is none to ask. */
export function nextId(child: Child | undefined): number {
  if (!child) return 0
  child.next += 1
  return child.next
}

function callerOf({ caller, run }: FunctionContext): ChildCaller {
  const { origin, app, agent, user } = caller
  return {
    origin,
    ...(app ? { app } : {}),
    ...(agent ? { agent } : {}),
    ...(user ? { user } : {}),
    run: run.id,
  }
}
