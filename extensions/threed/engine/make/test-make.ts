import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { z } from 'zod'
import { type Caller, defineFunction, type FunctionContext, type Run } from '#packages/contracts'
import { type Engine, engine, inEngine } from '#packages/engine'
import { pictures } from '#packages/media'
import { runware } from '../../../../tests/fakes/runware.ts'
import { vase } from '../makers/played/vase.ts'
import { allModels, mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { MakeInput } from '../types/make.ts'
import { startMake } from './start-make.ts'

const PHOTO = '<svg xmlns="http://www.w3.org/2000/svg" width="2000" height="1000"/>'
const WINDOW: Caller = { origin: 'button', user: true }
export const AGENT: Caller = { origin: 'chat', chat: 'c1' }

/** A home on which 3D makes models with a played Runware, and engines on it one after another. */
export async function makingHome(t: TestContext) {
  process.env.THREED_POLL_MS = '1'
  const home = mkdtempSync(join(tmpdir(), 'threed-make-'))
  const service = await runware(t)
  service.next = { polls: 1, cost: 0.05, result: vase() }
  let e: Engine | undefined
  t.after(() => {
    e?.close()
    rmSync(home, { recursive: true, force: true })
  })

  return {
    service,
    /** The last engine closes, as when the app quits. */
    start() {
      e?.close()
      e = engine({
        home,
        quiet: true,
        fetch: service.fetch,
        env: { RUNWARE_API_KEY: service.key },
      })
      return engineOn(e)
    },
  }
}

function engineOn(e: Engine) {
  /** Calls a function that isn’t one yet. */
  function call<Input>(
    work: (input: Input, ctx: FunctionContext) => ReturnType<typeof startMake>,
    input: Input,
    caller = WINDOW,
  ) {
    const name = 'threed.work'
    e.registry.remove(name)
    e.add(
      defineFunction({
        name,
        tier: 'action',
        says: 'Does it',
        input: z.any(),
        effect: ['makes', 'spends'],
        asks: true,
        story: { doing: () => 'Doing it', done: () => 'Did it' },
        run: work,
      }),
    )
    return inEngine(e, () => e.dispatch(name, input, caller))
  }

  return {
    e,
    call,
    make: (input: MakeInput, caller?: Caller) => call(startMake, input, caller),
    /** Draws a photo of 2000 × 1000 pixels in the home; gives its path. */
    async draw(name: string) {
      const path = join(e.store.paths.home, name)
      await inEngine(e, () => pictures().write(Buffer.from(PHOTO), path, { format: 'png' }))
      return path
    },
    /** Work with the engine in hand. */
    within: <Result>(work: () => Result) => inEngine(e, work),
    model: (id: string) => inEngine(e, () => mustModel(id)),
    models: () => inEngine(e, allModels),
    file: (path: string) => inEngine(e, () => threed().files.path(path)),
    ended: (id: string) =>
      new Promise<Run>((resolve) => {
        const run = e.runs.get(id)
        if (run && e.runs.isEnded(run)) resolve(run)
        else {
          const stop = e.runs.onEnded((ended) => {
            if (ended.id !== id) return
            stop()
            resolve(ended)
          })
        }
      }),
  }
}

/** Looks until there is a value, for some seconds. */
export async function waitFor<Value>(look: () => Value | undefined): Promise<Value> {
  for (let tries = 0; tries < 2000; tries++) {
    const value = look()
    if (value !== undefined) return value
    await setTimeout(2)
  }
  throw new Error('it never came')
}
