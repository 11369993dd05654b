import type { DevicesView } from '../views.ts'

export type PairingShown = NonNullable<DevicesView['pairing']>
export type OfferShown = NonNullable<PairingShown['offer']>

/** Presses a route of the pairing: "start", "accept". */
export type PressPairing = (step: string, body?: object) => void

const ENDED = {
  // The relay may say so first when it was ended here.
  there: 'The pairing was ended. Nothing joined.',
  here: 'The pairing was ended. Nothing joined.',
  proof: 'A device offered itself without the right proof, so it was refused. Nothing joined.',
  pick: 'That isn’t the picture on your device, so it was refused. Nothing joined.',
}

/** Why a pairing came to nothing; undefined for any other. */
export function endedWords({ state, why }: PairingShown): string | undefined {
  if (state === 'expired') return 'The time ran out. Nothing joined.'
  return state === 'refused' ? ENDED[why ?? 'there'] : undefined
}
