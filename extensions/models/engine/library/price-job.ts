import { type FunctionResult, missing, usd } from '#packages/contracts'
import { type PriceJob, type PriceUnit, throughWords, upperFirst } from '#packages/models'
import { models } from '../bound.ts'
import type { PriceData } from '../types.ts'

/** What a price counts, one and many. */
const UNIT: Readonly<Record<PriceUnit, readonly [one: string, many: string]>> = {
  message: ['message', 'messages'],
  question: ['question', 'questions'],
  image: ['image', 'images'],
  second: ['second', 'seconds'],
  song: ['song', 'songs'],
  letters: ['thousand letters', 'thousand letters'],
  hour: ['hour of sound', 'hours of sound'],
  model: ['3D model', '3D models'],
  mwords: ['million words', 'million words'],
}

/** What a job would cost on a library model. */
export async function priceJob(asked: { model: string; job: PriceJob }): Promise<FunctionResult> {
  const { core } = models()
  const { library } = core
  const { job } = asked
  await core.ready()
  const model = library.resolve(asked.model)
  if (!model) throw missing(`There is no model “${asked.model}” in your library.`)
  const { name } = model
  const run = library.run(asked.model) ?? library.runsOf(model)[0]
  const on = { model: run?.id ?? model.id, provider: run?.provider ?? null }
  if (run?.tier === 'free') {
    const per = model.price?.per ?? 'message'
    const data: PriceData = { usd: 0, n: job.n ?? model.example, per, ...on }
    return { summary: `Free: ${name} runs on ${run.providerName}.`, data }
  }

  const price = library.price(on.model, job)
  if (!price) {
    const line = `The price of ${name} can’t be told`
    return {
      state: 'failed',
      summary: `${line}.`,
      error: { line: `${line}, so no app runs it for money.` },
    }
  }
  const [one, many] = UNIT[price.per]
  const amount = upperFirst(usd(price.usd, { about: true }))
  const units = `${price.n} ${price.n === 1 ? one : many}`
  const quality = job.quality ? ` at ${job.quality}` : ''
  const where = run ? `, ${throughWords(run)}` : ' (nothing runs it now)'
  const summary = `${amount} for ${units}${quality} on ${name}${where}`
  const data: PriceData = { ...price, ...on }
  return { summary, data }
}
