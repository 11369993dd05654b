import { present } from '#packages/contracts'
import { asStranger, call, inputOf, type SpaceOffer } from '#packages/spaces'
import { spaces } from '../../bound.ts'
import type { SourceItem, SourceRead } from '../../types.ts'
import { partsOf } from '../source-kinds.ts'
import { ownSource } from '../source-title.ts'
import { droppedFiles } from './dropped-files.ts'
import { feedEntries } from './feed.ts'
import { itemsOf, itemTime, timeIn } from './keys.ts'
import { repositoryItems } from './repository.ts'

/** What one source of a trigger holds now; throws why it can’t be read. */
export async function look(space: string, source: string, run?: string): Promise<SourceRead> {
  if (source === 'files') return droppedFiles(space)
  const { e } = spaces()
  const { kind, address } = partsOf(source)
  const isWeb = kind.startsWith('web.')
  const own = !isWeb || isGiven(space, address)
  if (kind === 'web.feed') return { items: await feedEntries(address, { own }) }
  const account = ownSource(space, source)?.account ?? e.spaces.offers.accountFor(kind)

  const dispatch = own ? e.dispatch : asStranger(e.dispatch)
  async function read(name: string, input: Record<string, unknown>): Promise<unknown> {
    const readInput = present({ ...input, account })
    const { data } = await call({ dispatch }, name, readInput, run ? { id: run } : undefined)
    return data
  }

  if (kind === 'github.repo') return repositoryItems(address, read)
  const offer = e.spaces.offers.find(kind)?.offer
  if (offer?.reads) {
    const input = inputOf(offer, address)
    const items = ranked(itemsOf(await read(offer.reads, input)), kind)
    const floor = floorOf(items, kind, offer, input)
    return { items: kind === 'gmail.label' ? items.map(withAnswered(account)) : items, ...floor }
  }
  if (!isWeb) throw new Error(`nothing reads a ${kind}`)
  return { items: itemsOf(await read('web.read', { link: address })) }
}

/**
 * Marks threads that the account answered last. Else an automation that answers each new mail would
 * take its own answer for the next one, for ever.
 */
function withAnswered(account = ''): (each: SourceItem) => SourceItem {
  return (each) => {
    const { from = '', messages = 1 } = each.item as { from?: string; messages?: number }
    const [, address = from] = /<([^<>]*)>\s*$/.exec(from) ?? []
    const isOwn = address.trim().toLowerCase() === account.toLowerCase()
    // A first mail of one’s own is a note to oneself.
    return isOwn && account && messages > 1 ? { ...each, answered: true } : each
  }
}

/** The person gave the space this link; any other in a program may be an agent’s. */
function isGiven(space: string, link: string): boolean {
  return spaces()
    .core.sources.list(space)
    .some(({ kind, ref, strange }) => kind.startsWith('web.') && ref === link && !strange)
}

function ranked(items: SourceItem[], kind: string): SourceItem[] {
  return items.map((each) => {
    const { firstSeen } = (each.item ?? {}) as { firstSeen?: unknown }
    // An issue’s other times change with each of its events.
    const rank = kind === 'sentry.project' ? timeIn(firstSeen) : itemTime(each.item)
    return rank === undefined ? each : { ...each, rank }
  })
}

/**
 * Most reads give the newest so many. When one goes (a mail is archived), an older one takes its
 * place at the end, which is nothing new.
 */
function floorOf(
  items: SourceItem[],
  kind: string,
  { reads = '' }: SpaceOffer,
  input: Record<string, unknown>,
): Pick<SourceRead, 'floor'> {
  const parsed = spaces().e.registry.get(reads)?.input.safeParse(input).data ?? input
  const { count } = parsed as { count?: unknown }
  const isFull = typeof count === 'number' && items.length >= count
  // Who came and left isn’t told, so a full read of a channel may hold fewer; nothing old comes in there.
  if (!isFull && kind !== 'slack.channel') return {}
  const ranks = items.flatMap(({ rank }) => rank ?? [])
  return ranks.length > 0 ? { floor: Math.min(...ranks) } : {}
}
