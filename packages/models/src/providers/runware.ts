import { ADDRESSES } from '../addresses.ts'
import { ListedPart } from './errors.ts'
import { keyFor } from './provider-key.ts'
import { unreachable, wrongKey } from './refusals.ts'
import { RunwareError, refusesKey, runwareAccount } from './runware-api.ts'
import { RUNWARE_MADE, videoOffers } from './runware-offers.ts'
import { livePrices } from './runware-prices.ts'
import { searchRunware } from './runware-search.ts'
import type { Money, ProviderContext, ProviderDef } from './types.ts'

const ACCOUNT = ADDRESSES.runwareAccount.replace('https://', '')
const ACCOUNT_MS = 20_000

/** Pictures, video and 3D on the person’s Runware account. It writes no words. */
export const runware: ProviderDef = {
  id: 'runware',
  name: 'Runware',
  logo: 'runware',
  kind: 'key',
  role: 'model',
  way: 'list',
  tier: 'paid',
  makes: ['image', 'video', '3d'],
  line: 'Pictures, video, 3D',
  connect: {
    how: 'key',
    page: `${ADDRESSES.runwareAccount}/keys`,
    steps: [
      `Sign in at **${ACCOUNT}** and open **API Keys**.`,
      'Click **Create key**, name it **The Tessary**, and copy it.',
      'Paste it here. Runware takes credit you add in advance.',
    ],
  },

  async check(conn, ctx) {
    return { money: await moneyOf(await keyFor(runware, conn, ctx), ctx) }
  },

  first: () => [...videoOffers(), ...RUNWARE_MADE],

  async offers(conn, ctx) {
    const key = await keyFor(runware, conn, ctx)
    const firstIds = runware.first?.(conn, ctx).map(({ id }) => id) ?? []
    const [prices, found] = await Promise.all([
      livePrices(ctx.fetch),
      searchRunware(key, firstIds, ctx.fetch),
    ])
    const offers = [...videoOffers(prices), ...RUNWARE_MADE, ...found.offers]
    if (found.missing === undefined) return offers
    const why = found.missing.replace(/[.\s]+$/, '')
    throw new ListedPart(`its search for more models failed (${why})`, offers)
  },

  async balance(conn, ctx) {
    const key = await ctx.key(conn)
    return key ? moneyOf(key, ctx) : { kind: 'none' }
  },
}

async function moneyOf(key: string, { fetch, now }: ProviderContext): Promise<Money> {
  try {
    const signal = AbortSignal.timeout(ACCOUNT_MS)
    const { balance } = await runwareAccount(key, { fetch, signal })
    if (balance === undefined) return { kind: 'none' }
    return { kind: 'balance', usd: Math.round(balance * 100) / 100, at: now() }
  } catch (error) {
    if (error instanceof RunwareError && refusesKey(error)) throw wrongKey(runware)
    throw unreachable(runware.name, error)
  }
}
