import { type By, usd } from '#packages/contracts'
import { norm } from '../../facts/matching.ts'
import { listUsd, THREED_PICKS } from '../../facts/threed.ts'
import type { ThreedPick } from '../../facts/types.ts'
import type { Library } from '../../library/types.ts'
import type { Refusal, RoleRow, Worker } from '../types.ts'
import { withLine } from '../words/lines.ts'
import { type Choosing, refusal } from './choosing.ts'
import { helperNamed, isBuiltin } from './helper-models.ts'

const PICKS: readonly [key: string, pick: ThreedPick][] = Object.entries(THREED_PICKS)

/**
 * One of 3D’s own picks: the one named, else the one `set`. It is answered also while nothing runs
 * its model: 3D says so itself, once it is asked to make something.
 */
export function threedWorker(
  { library, providers, helpers }: Choosing,
  row: RoleRow,
  by: By,
  set: By | undefined,
): Worker | Refusal {
  const { helper } = by
  if (helper && !isBuiltin(helper)) {
    const name = helperNamed(helper, helpers())?.name ?? helper
    return refusal(
      `3D can’t hand its work to ${name}: its own 3D models do it.`,
      'Leave by out for Quick, or name quick, good or best.',
    )
  }
  const namedPick = by.model?.trim()
  const defaultPick = namedPick || helper ? undefined : set?.model
  const pickName = namedPick || defaultPick || 'quick'
  const entry = pickNamed(pickName, library)
  if (!entry) {
    return refusal(
      `3D has no pick called “${pickName}”. It makes models as Quick, Good or Best.`,
      'Name quick, good or best, or leave by out for Quick.',
    )
  }

  const [key, pick] = entry
  const model = library.get(pick.model)
  const runs = model ? library.runsOf(model) : []
  const run = runs.find(({ provider }) => provider === 'runware') ?? runs[0]
  const price = pick.about ? usd(pick.usd, { about: true }) : listUsd(pick.usd)
  return withLine(
    row,
    {
      kind: 'builtin',
      id: `threed/${key}`,
      model: pick.model,
      name: `${pick.name} (${model?.name ?? pick.model})`,
      logo: model?.logo ?? 'generic',
      provider: run?.providerName ?? 'Runware',
      providerId: run?.provider ?? 'runware',
      tier: 'paid',
      priceWords: `${price} a model`,
      estimate: pick.usd,
      by: namedPick ? 'you' : defaultPick ? 'set' : 'default',
    },
    providers,
  )
}

function pickNamed(said: string, library: Library) {
  const name = norm(said.replace(/^threed\//i, ''))
  return PICKS.find(([key, { model }]) =>
    [key, model, library.get(model)?.name ?? ''].map(norm).includes(name),
  )
}
