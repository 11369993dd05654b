import { present } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { ACCOUNT, AT, NEWEST_FIRST, NOT_MINE } from '../items/order.ts'
import { everyMs } from '../looks/look.ts'
import { lookOf } from '../looks/look-rows.ts'
import { chipOf } from '../organize/chip-of.ts'
import { serviceName } from '../shared.ts'
import type { InboxItem, ServiceLine } from '../types.ts'
import { inPlace, isPlaceOn, knownPlaces, placeOf } from './places.ts'

const WEEK_MS = 7 * 24 * 60 * 60_000

/** What the Inbox reads of a service, or of one account of it. */
export interface SourceCard {
  /** "slack:acme", or the service alone. */
  id: string
  service: string
  name: string
  account?: string
  who: string
  /** How often it is read. */
  line: string
  lastLook?: number
  /** Why its last look failed. */
  failed?: string
  /** How many of its places are read. */
  on: number
  places: SourcePlace[]
  always?: string
}

export interface SourcePlace {
  id: string
  name: string
  on: boolean
  /** A bot wrote there this week. */
  bot: boolean
  /** How many messages came from it this week. */
  week: number
}

/** Messages of this week that came from one place. */
interface Heard {
  /** One of them. */
  item: InboxItem
  messages: number
  bots: number
}

export function sourceCards(services: ServiceLine[]): SourceCard[] {
  const week = heardThisWeek()
  const allPlaces = knownPlaces()
  return services.flatMap(({ id: service, accounts = [] }) => {
    const places = allPlaces.filter((place) => placeOf(place).service === service)
    const heard = week.filter(({ item }) => item.service === service)
    if (accounts.length === 0) {
      const { at: lastLook, error: failed } = lookOf(service) ?? {}
      const who = lastAccount(service) ?? serviceName(service)
      return cardOf({ service, who, lastLook, failed }, places, heard, true)
    }
    return accounts.map(({ id: account, who, lastLook, error: failed }, at) => {
      const first = at === 0
      const own = places.flatMap((place) => placeIn(place, account, first) ?? [])
      return cardOf({ service, account, who, lastLook, failed }, own, heard, first)
    })
  })
}

/** The place as one account’s; the first account also takes what names none. */
function placeIn(id: string, account: string, first: boolean) {
  const { service, account: its, place } = placeOf(id)
  if (its === account) return id
  return first && !its ? `${service}:${account}:${place}` : undefined
}

function cardOf(
  about: Pick<SourceCard, 'service' | 'account' | 'who' | 'lastLook' | 'failed'>,
  ids: string[],
  heard: Heard[],
  first: boolean,
): SourceCard {
  const { service, account } = about
  const places = [...new Set(ids)].toSorted().map((id): SourcePlace => {
    const here = heard.filter(({ item }) => inPlace(item, id, first))
    return {
      id,
      name: chipOf(service, id).name,
      on: isPlaceOn(id),
      bot: here.some(({ bots }) => bots > 0),
      week: here.reduce((sum, { messages }) => sum + messages, 0),
    }
  })
  return present({
    id: account ? `${service}:${account}` : service,
    name: serviceName(service),
    ...about,
    line: `read ${everyWords()}`,
    on: places.filter(({ on }) => on).length,
    places,
    always: service === 'slack' ? 'Mentions of you in any channel always come in.' : undefined,
  })
}

function everyWords() {
  const minutes = everyMs() / 60_000
  return minutes === 1 ? 'every minute' : `every ${minutes} minutes`
}

/** Counted where they lie: a week may hold many thousands. */
function heardThisWeek(): Heard[] {
  const { e, items } = inbox()
  const rows = items.sql<{ json: string; messages: number; bots: number }>(
    `select json, count(*) as messages, count(json_extract(json, '$.bot')) as bots from @t
     where id like 'm-%' and ${NOT_MINE} and ${AT} >= ?
     group by service, ${ACCOUNT}, json_extract(json, '$.place'), json_extract(json, '$.story'),
       json_extract(json, '$.facts.direct')`,
    e.store.now() - WEEK_MS,
  )
  return rows.map(({ json, ...counts }) => ({ item: JSON.parse(json), ...counts }))
}

/** From before the service listed its accounts. */
function lastAccount(service: string) {
  const [item] = inbox().items.find(
    `service = ? and ${ACCOUNT} != '' and ${AT} >= ? and ${NOT_MINE}`,
    [service, inbox().e.store.now() - WEEK_MS],
    NEWEST_FIRST,
    1,
  )
  return item?.account
}
