import type { TestContext } from 'node:test'
import { z } from 'zod'
import { type Caller, defineFunction, type TessaryError } from '#packages/contracts'
import { studio } from '../../state/studio.ts'
import { entryOf, onRunware, REGISTRY } from '../models/registry.ts'
import { priceKeyOf } from '../prices/price-view.ts'
import { startRunner } from '../runner/start-runner.ts'
import { testServices } from '../services/test-services.ts'
import type { MakingAsk, SentRequest } from '../types/ask.ts'
import { send } from './send.ts'

export const VEO = 'google/veo-3.1-fast'

/** A video that costs $0.90. */
export const WAVES: MakingAsk = {
  part: 'v-words',
  prompt: 'waves',
  attachments: [],
  params: { seconds: 6, resolution: '720p', audio: true },
}

/** What is answered, or what happens while the person is asked; that may answer, too. */
type Answer = string | (() => string | undefined)

/** Studio with its services played and today’s prices, and a function that sends an ask. */
export async function testSending(t: TestContext) {
  const services = await testServices(t)
  const { e, here } = services
  await e.models.who.refresh(true)
  here(startRunner)
  here(listPrices)
  let latest: { sent?: SentRequest } = {}
  e.add(
    defineFunction({
      name: 'studio.try_sending',
      tier: 'action',
      says: 'Sends an ask',
      input: z.record(z.string(), z.unknown()),
      effect: ['spends'],
      story: { doing: () => 'Sending', done: () => 'Sent' },
      async run(ask, ctx) {
        const sent = await send(ask as unknown as MakingAsk, ctx)
        latest = { sent }
        return sent.job === null
          ? { state: 'failed', summary: 'Not made' }
          : { summary: 'Sent', job: sent.job }
      },
    }),
  )

  return {
    ...services,
    /** Has the person’s library run Veo on Runware as well. */
    addsRunware() {
      const connection = e.models.providers.get('runware')
      const id = entryOf(VEO)?.runwareRoute?.runware.air
      if (!connection || !id) throw new Error('Runware isn’t connected')
      const offer = { id, name: 'Veo', section: 'video', price: null, same: VEO } as const
      e.models.library.add(connection, offer)
    },

    /** Calls it, and answers what it asks one after another. */
    async sends(ask: MakingAsk, caller: Caller, ...answers: Answer[]) {
      latest = {}
      const titles: string[] = []
      const call = here(() => e.dispatch('studio.try_sending', ask, caller))
      const ended: Promise<{ error?: TessaryError }> = call.then(
        () => ({}),
        (error: TessaryError) => ({ error }),
      )
      for (const answer of answers) {
        let question = e.asks.waiting()[0]
        while (!question) {
          await new Promise(setImmediate)
          question = e.asks.waiting()[0]
        }
        titles.push(question.title)
        const value = typeof answer === 'function' ? here(answer) : answer
        if (value) e.asks.answer(question.id, value)
      }
      return { titles, ...(await ended), ...latest }
    },
  }
}

/** As if all had just been read, and cost what their entries say. */
export function listPrices(times = 1) {
  const { e, prices } = studio()
  for (const entry of REGISTRY.flatMap((one) => [one, onRunware(one) ?? one])) {
    const values = Object.entries(entry.researched ?? {}).map(([key, usd]) => [
      key,
      { value: usd * times, prev: null, changed: null },
    ])
    prices.put({
      id: priceKeyOf(entry),
      values: Object.fromEntries(values),
      fetched: e.store.now(),
      problem: null,
      provider: null,
      status: null,
      uptime: null,
    })
  }
}
