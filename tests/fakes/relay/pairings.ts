import { isRecord, PAIR_DIGITS_TAKEN, PAIR_MS, type PairNews } from '#packages/contracts'
import { type DevicePublic, isDevicePublic } from '#packages/contracts/tessary-crypto.ts'
import { type Answer, type DeviceLists, refusal } from './lists.ts'

interface Pairing {
  hash: string
  digits?: string
  purpose: unknown
  until: number
  state: 'open' | 'offered' | 'refused' | 'joined'
  person: string
  /** The computer that started it. */
  mac: DevicePublic & { name: string }
  offer?: Offer
}

type Offer = Extract<PairNews, { pair: 'offered' }>

/** The pairings that a relay brokers between a computer and a device that wants to join. */
export function brokeredPairings(
  { lists, ownerOf, next }: DeviceLists,
  tell: (device: string, news: PairNews) => void,
) {
  const pairings = new Map<string, Pairing>()
  const names = new Map<string, string>()

  function live(fits: (pairing: Pairing) => boolean): Pairing | undefined {
    return [...pairings.values()].find(
      (pairing) =>
        fits(pairing) &&
        Date.now() < pairing.until &&
        (pairing.state === 'open' || pairing.state === 'offered'),
    )
  }

  return {
    start(device: string, body: Record<string, unknown>): Answer {
      const owner = ownerOf(device)
      if (!owner || typeof body.hash !== 'string') return refusal(400, 'not a pairing')
      if (pairings.has(body.hash)) return refusal(409, 'that link is in use')
      const digits = typeof body.digits === 'string' ? body.digits : undefined
      if (digits && live((other) => other.digits === digits)) return refusal(409, PAIR_DIGITS_TAKEN)
      const { id, signPub, sealPub } = owner.device
      const name = String(body.name ?? '')
      const until = Date.now() + PAIR_MS
      names.set(id, name)
      pairings.set(body.hash, {
        hash: body.hash,
        ...(digits && { digits }),
        purpose: body.purpose,
        until,
        state: 'open',
        person: owner.handle,
        mac: { id, signPub, sealPub, name },
      })
      return { status: 200, body: { until } }
    },

    read(hash: string): Answer {
      const pairing = pairings.get(hash)
      if (!pairing) return refusal(404, 'no such pairing')
      const { state, person, purpose, mac, until } = pairing
      const about = { pairing: { person, purpose, mac } }
      if (state !== 'joined') {
        const expired = state !== 'refused' && Date.now() >= until
        return { status: 200, body: { state: expired ? 'expired' : state, ...about } }
      }
      const chain = lists.get(person) ?? []
      const macs = (chain.at(-1)?.devices ?? [])
        .filter(({ kind }) => kind === 'mac')
        .map(({ id, signPub, sealPub }) => ({ id, signPub, sealPub, name: names.get(id) ?? '' }))
      return {
        status: 200,
        body: { state: 'offered', joined: true, ...about, chain, person, macs },
      }
    },

    /** A device offers itself, by the pairing’s hash or by the digits. */
    offer(body: Record<string, unknown>): Answer {
      const device = body.device as DevicePublic
      if (!isRecord(device) || !isDevicePublic(device)) return refusal(400, 'not a device')
      const pairing = live(({ hash, digits }) =>
        body.by === 'digits' ? digits !== undefined && digits === body.digits : hash === body.hash,
      )
      if (!pairing) return refusal(410, 'that pairing has run out')
      if (ownerOf(device.id)) return refusal(409, 'that device is already known')
      if (pairing.offer && pairing.offer.device.id !== device.id) {
        return refusal(409, 'another device offered itself')
      }
      const { hash, mac, person } = pairing
      const { by, proof, form, system, browser, name } = body
      const about = { by, proof, form, system, browser }
      pairing.offer = { hash, pair: 'offered', name: String(name ?? ''), device, ...about }
      pairing.state = 'offered'
      tell(mac.id, pairing.offer)
      return { status: 200, body: { hash, mac, person } }
    },

    accept(body: Record<string, unknown>): Answer {
      const pairing = live(({ hash, state }) => hash === body.hash && state === 'offered')
      const device = isRecord(body.device) ? body.device.id : undefined
      if (!pairing?.offer || pairing.offer.device.id !== device) {
        return refusal(410, 'that pairing has run out')
      }
      const answer = next(pairing.person, body.link)
      if (answer.status !== 200) return answer
      pairing.state = 'joined'
      const { name, form, browser } = pairing.offer
      names.set(pairing.offer.device.id, name)
      return { status: 200, body: { joined: true, device: { name, form, browser } } }
    },

    refuse(hash: unknown): Answer {
      const pairing = live((other) => other.hash === hash)
      if (!pairing) return refusal(404, 'no such pairing')
      pairing.state = 'refused'
      tell(pairing.mac.id, { hash: pairing.hash, pair: 'refused' })
      return { status: 200, body: {} }
    },

    /** What a computer that connects may have missed. */
    waitingFor: (mac: string) =>
      [...pairings.values()].flatMap(({ mac: { id }, offer, state }) =>
        id === mac && offer && state === 'offered' ? [offer] : [],
      ),
  }
}
