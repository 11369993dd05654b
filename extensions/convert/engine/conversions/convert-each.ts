import { basename } from 'node:path'
import {
  type FunctionContext,
  type FunctionResult,
  present,
  problemOf,
  type ThingRef,
} from '#packages/contracts'
import { makeId } from '#packages/store'
import { convertState } from '../state/convert-state.ts'
import type { Conversion, ConversionPlan, Place } from '../types/conversion.ts'
import { kindOf, labelOf } from '../ways/formats.ts'
import { checkIsThere, convert } from './convert.ts'
import { intoFor } from './into-for.ts'
import { placesWords } from './place-words.ts'
import { endConversion, getConversion, putConversion } from './records.ts'
import { Stopped } from './stopped.ts'

/** Converts each file by itself, one after another; one that fails ends none of the others. */
export async function convertEach(
  ctx: FunctionContext,
  files: string[],
  planOf: (file: string) => ConversionPlan,
): Promise<FunctionResult> {
  const sources = [...new Set(files)]
  const [only = '', ...others] = sources
  if (others.length === 0) {
    const result = await convert(ctx, planOf(only))
    const data = result.data as object
    return { ...result, data: { ...data, results: [{ from: only, ...data }] } }
  }

  sources.forEach(checkIsThere)
  const batch = waitingBatch(ctx, sources.map(planOf))
  const results: object[] = []
  const made: ThingRef[] = []
  const places: Place[] = []
  const failures: { error: unknown; words: string }[] = []
  let open: string | undefined

  for (const [at, { plan, id }] of batch.entries()) {
    const [from = ''] = plan.files
    try {
      if (ctx.run.stopped()) throw new Stopped()
      const result = await convert(ctx, plan)
      const data = result.data as { into: Place }
      results.push({ from, ...data })
      made.push(...(result.made ?? []))
      places.push(data.into)
      if (result.open !== '#/convert') open ??= result.open
    } catch (error) {
      if (error instanceof Stopped || ctx.run.stopped()) {
        for (const rest of batch.slice(at)) endWaiting(rest.id, { state: 'stopped' })
        throw new Stopped()
      }
      const { line } = problemOf(error)
      endWaiting(id, { state: 'failed', error: { line } })
      results.push({ from, conversion: id, error: line })
      failures.push({ error, words: `${basename(from)}: ${line}` })
    }
  }

  const [failure] = failures
  if (failure && places.length === 0) throw failure.error
  const count = `${failure ? `${places.length} of` : 'all'} ${batch.length}`
  const what = `Made ${count} as ${labelOf(batch[0]?.plan.to ?? '')} ${placesWords(places)}`
  return present({
    state: failure && ('partial' as const),
    summary: [what, ...failures.map(({ words }) => words)].join('; '),
    made,
    data: { count: batch.length, made: places.length, results },
    open: open ?? '#/convert',
  })
}

/** Writes all records at once, so that the person sees what is still to come. */
function waitingBatch(ctx: FunctionContext, plans: ConversionPlan[]) {
  const batch = makeId('cb')
  const started = ctx.now()
  return plans.map((plan, at) => {
    const { fn, to, ticket, files } = plan
    const [path = ''] = files
    const slot = {
      id: makeId('cv'),
      // The first is the newest.
      at: started - at,
      batch: { id: batch, n: at + 1, of: plans.length },
    }
    putConversion({
      ...slot,
      run: ctx.run.id,
      state: 'waiting',
      fn,
      to,
      label: labelOf(to),
      from: { path, name: basename(path), kind: kindOf(path) },
      into: intoFor(plan, path),
      ticket,
    })
    return { id: slot.id, plan: { ...plan, slot } }
  })
}

/** For a conversion that ended before it began; the others wrote their own end. */
function endWaiting(id: string, end: Pick<Conversion, 'state' | 'error'>) {
  if (convertState().closed.aborted) return
  if (getConversion(id)?.state === 'waiting') endConversion(id, end)
}
