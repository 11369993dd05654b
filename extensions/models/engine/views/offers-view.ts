import { present } from '#packages/contracts'
import { models } from '../bound.ts'
import type { OffersView } from '../types.ts'
import { failureLine } from './failure-line.ts'
import { offerRows } from './offer-rows.ts'
import { wayProvider } from './ways-view.ts'

/**
 * What can be added from a connection, without waiting long for its list. Undefined for a
 * connection that the person hasn’t.
 */
export async function offersView(
  id: string,
  { fresh }: { fresh?: boolean } = {},
): Promise<OffersView | undefined> {
  const { core, pulls } = models()
  const view = (await core.providers.views()).find((one) => one.id === id)
  const provider = view && wayProvider(view)
  if (!provider) return undefined
  const pulling = () =>
    [...pulls.values()]
      .filter((pull) => pull.provider === id)
      .map(({ provider: _, ...pull }) => pull)
  if (!provider.here) {
    return present({ provider, rows: [], pulling: pulling(), failed: provider.failed })
  }

  try {
    const { offers, reading, part } = await core.providers.offersSoon(id, { fresh })
    return present({
      provider,
      rows: offerRows(id, offers),
      at: reading ? undefined : core.providers.get(id)?.listedAt,
      pulling: pulling(),
      reading: reading || undefined,
      part,
    })
  } catch (error) {
    return { provider, rows: [], pulling: pulling(), failed: failureLine(error) }
  }
}
