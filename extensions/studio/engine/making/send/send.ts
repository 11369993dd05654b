import {
  type FunctionContext,
  lowerFirst,
  messageOf,
  pressed,
  TessaryError,
} from '#packages/contracts'
import { asksToSpend, askToSpend, mockMode, type Spend } from '#packages/models'
import { studio } from '../../state/studio.ts'
import { loadKeys } from '../models/keys.ts'
import { getRequest, projectOf } from '../records/lookups.ts'
import { payeeOf } from '../records/payee-of.ts'
import { closeRequest } from '../runner/close-request.ts'
import { holdPrice } from '../runner/holds.ts'
import { queueRequest } from '../runner/queue-request.ts'
import type { MakingAsk, PreparedRequest, PriceCard, SentRequest } from '../types/ask.ts'
import type { MakingProject, MakingRequest } from '../types/records.ts'
import { askForWay } from './ask-for-way.ts'
import { firstStepOf } from './first-step.ts'
import { fullEstimate } from './full-estimate.ts'
import { placeRequest } from './place-request.ts'
import { prepare } from './prepare.ts'
import { writeRequest } from './write-request.ts'

/** Prices an ask, asks the person where nobody pressed, and has it made. Throws every refusal. */
export async function send(ask: MakingAsk, ctx: FunctionContext): Promise<SentRequest> {
  const { caller, run } = ctx
  await loadKeys()
  const prepared = await prepare(ask, { strict: true })
  if (prepared.unpicked && !pressed(caller) && !caller.user) {
    return send({ ...ask, via: await askForWay(prepared, ctx) }, ctx)
  }
  const card = await sendable(prepared)
  const { cost, via } = card
  const { who, ledger } = studio().e.models
  if (!mockMode() && cost && asksToSpend(caller, cost, ledger)) {
    return sendOnceAgreed(ask, prepared, card, ctx)
  }

  const firstStep = firstStepOf(prepared, card)
  const release = await who.holdFor(cost ?? 0, undefined, payeeOf(via))
  try {
    const place = await placeRequest(ask, prepared, run)
    const request = writeRequest(ask, prepared, card, { place, status: 'queued', run, firstStep })
    if (request.job) holdPrice(request.id, release)
    else release()
    return {
      request,
      project: projectOf(request.project),
      estimate: card,
      job: request.job ?? null,
    }
  } catch (error) {
    release()
    throw error
  }
}

/** The price card of a request that may be sent. */
async function sendable(prepared: PreparedRequest): Promise<PriceCard> {
  const card = await fullEstimate(prepared)
  const { refusal, fix, overCap } = card
  if (refusal === null) return card
  throw new TessaryError(refusal, { fix: fix ?? undefined, status: overCap ? 402 : 400 })
}

/** The request shows in its project while the person is asked, and can be stopped there. */
async function sendOnceAgreed(
  ask: MakingAsk,
  prepared: PreparedRequest,
  first: PriceCard,
  ctx: FunctionContext,
): Promise<SentRequest> {
  const { run } = ctx
  const place = await placeRequest(ask, prepared, run)
  const firstStep = firstStepOf(prepared, first)
  const request = writeRequest(ask, prepared, first, { place, status: 'asking', run, firstStep })
  const { id, attachments } = request
  const project = projectOf(request.project)
  const sent = { request, project, estimate: first, job: null }
  if (request.status !== 'asking') return sent
  const way = prepared.choices?.find(({ via }) => via === first.via)?.via
  const same = { ...ask, attachments, by: { model: request.model }, via: way }

  let spend: Spend | undefined
  try {
    spend = await askToSpend(ctx, studio().e.models, {
      ...questionOf(prepared, project),
      provider: payeeOf(first.via),
      async price() {
        // An answer may take hours.
        await loadKeys()
        sent.estimate = await sendable(await prepare(same, { strict: true }))
        return sent.estimate.cost ?? 0
      },
    })
    const current = getRequest(id)
    // It was stopped meanwhile, or deleted with its project.
    if (current?.status !== 'asking') {
      spend?.release()
      return { ...sent, request: current ?? { ...request, status: 'canceled' } }
    }
    if (!spend) {
      return { ...sent, request: closeRequest(current, { status: 'canceled' }), declined: true }
    }
    const queued = queueAgreed(current, spend, sent.estimate)
    return { ...sent, request: queued, job: queued.job ?? null }
  } catch (error) {
    spend?.release()
    const current = getRequest(id)
    if (current?.status === 'asking') {
      closeRequest(current, { status: 'canceled', error: messageOf(error) })
    }
    throw error
  }
}

/** What was priced last is what is made. */
function queueAgreed(
  request: MakingRequest,
  { usd, release }: Spend,
  { params, bound }: PriceCard,
): MakingRequest {
  const { requests } = studio()
  requests.batch(() => {
    requests.put({ ...request, params, bound, status: 'queued', estimate: usd })
    queueRequest(request.id)
  })
  holdPrice(request.id, release)
  return getRequest(request.id) ?? request
}

function questionOf(
  { part, model, params }: PreparedRequest,
  project: Pick<MakingProject, 'name'>,
) {
  const seconds = params.seconds === undefined ? '' : `${params.seconds} s `
  const place = `“${project.name}” in Studio`
  return {
    app: 'Studio',
    what: part.kind === 'video' ? `a ${seconds}video` : lowerFirst(part.label),
    sub: `${model.name}, for ${place}.`,
    facts: [{ label: 'Saved to', value: place }],
  }
}
