import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { z } from 'zod'
import {
  type Card,
  cardOrThrow,
  defineFunction,
  type FunctionContext,
  type FunctionResult,
} from '#packages/contracts'
import { inEngine, PRESS } from '#packages/engine'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import { makeId } from '#packages/store'
import { convert } from '../conversions/convert.ts'
import type { ConversionPlan } from '../types/conversion.ts'

export type Convertible = Partial<ConversionPlan> & Pick<ConversionPlan, 'files' | 'to' | 'make'>

/** For tests: Convert on a home of its own, a folder with the person’s files, and a press that converts. */
export async function testConvert(t: TestContext, options: TestAppOptions = {}) {
  const home = mkdtempSync(join(tmpdir(), 'convert-home-'))
  const folder = mkdtempSync(join(tmpdir(), 'convert-files-'))
  const app = await testApp(t, join(import.meta.dirname, '../..'), { home, ...options })
  // After the engine’s end, which still writes.
  t.after(() => {
    for (const path of [home, folder]) rmSync(path, { recursive: true, force: true })
  })

  /** Does work as a function does that the person pressed; a failure is its card. */
  async function press(work: (ctx: FunctionContext) => Promise<FunctionResult>): Promise<Card> {
    const name = `convert.try_${makeId('t').replace(/\W/g, '').toLowerCase()}`
    const fn = defineFunction({
      name,
      tier: 'action',
      says: 'Converts in a test',
      input: z.object({}),
      effect: ['makes'],
      story: { doing: () => 'Converting', done: () => 'Converted' },
      run: (_, ctx) => work(ctx),
    })
    app.e.add(fn)
    return inEngine(app.e, () => app.e.dispatch(name, {}, PRESS).catch(cardOrThrow))
  }

  return {
    ...app,
    folder,
    press,
    /** One conversion: `convertOne({ files, to: 'docx', make: (making) => makeDocument(making, …) })`. */
    convertOne: (plan: Convertible) => press((ctx) => convert(ctx, planOf(plan))),
  }
}

export function planOf(plan: Convertible): ConversionPlan {
  return { fn: 'convert.make_picture', media: false, doing: 'Converting', ...plan }
}
