import { computerLink, isWorkForm, present, workOf } from '#packages/contracts'
import { deviceOf } from '../device/records.ts'
import { originOf } from '../device/settings.ts'
import { pairingIsOpen } from '../link/reconcile.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { OfferAbout, Pairing } from '../types/pairing.ts'
import { about } from '../view/about.ts'
import { phoneLink } from './phone-link.ts'

/** The pairing as the window shows it. A machine’s has a view of its own: `machineJoinOf`. */
export function pairingView(n: FeatureState) {
  const { pairing } = n
  const mac = deviceOf(n)?.id
  if (!pairing || !mac || pairing.machine) return null
  const { state, until, offer, choices, joined, why } = pairing
  const isOver = state === 'joined' || state === 'refused'
  return {
    state: isOver || pairingIsOpen(n) ? state : 'expired',
    // By the clock of the view, which a replay swaps.
    until: until - n.sw.wall() + n.sw.now(),
    mac,
    ...present({
      offer:
        state === 'offered' && offer
          ? present({
              id: offer.device.id,
              name: offer.name,
              ...aboutOffer(offer, offer.by === 'link'),
              by: offer.by,
              choices,
            })
          : undefined,
      joined:
        state === 'joined' && joined
          ? {
              id: joined.id,
              name: joined.name,
              kind: joined.kind,
              ...aboutOffer(joined, joined.kind !== 'web'),
            }
          : undefined,
      why: state === 'refused' ? why : undefined,
    }),
    ...wayIn(n, pairing, mac),
  }
}

/** What the person carries over to the new device. */
function wayIn(n: FeatureState, pairing: Pairing, mac: string) {
  const { secret = '', digits, link, computer, square } = pairing
  if (link) return { digits, link: link.text, pasted: link.text, by: 'link', newMac: link.mac }
  if (computer) return { digits, link: computerLink(originOf(n), secret, mac), by: 'computer' }
  return { digits: digits.replace(/^.../, '$& '), link: phoneLink(n, secret), square }
}

function aboutOffer(device: OfferAbout & { name: string }, works: boolean): OfferAbout {
  return works && isWorkForm(device.form) ? workOf(device) : about(device)
}
