import { computerLink, isWebForm, isWorkForm, joinLink, present, workOf } from '#packages/contracts'
import { formOfName } from '../device/form.ts'
import { deviceOf } from '../device/records.ts'
import { originOf } from '../device/settings.ts'
import { pairingIsOpen } from '../link/reconcile.ts'
import { squareOf } from '../square.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { OfferAbout, Pairing } from '../types/pairing.ts'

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
function wayIn(n: FeatureState, { secret = '', digits, link, computer }: Pairing, mac: string) {
  if (link) return { digits, link: link.text, pasted: link.text, by: 'link', newMac: link.mac }
  const origin = originOf(n)
  if (computer) return { digits, link: computerLink(origin, secret, mac), by: 'computer' }
  const join = joinLink(origin, secret, mac)
  return { digits: digits.replace(/^.../, '$& '), link: join, square: squareOf(join) }
}

function aboutOffer(
  { name, form, system, browser }: OfferAbout & { name: string },
  works: boolean,
): OfferAbout {
  if (works && isWorkForm(form)) return workOf({ form, system })
  return present({ form: isWebForm(form) ? form : formOfName(name), browser })
}
