import { FACES_BYTES } from '#packages/contracts'

/**
 * For one answer to a phone, which travels in one frame: gives a person’s picture while there is
 * room for it, so that whoever comes last goes without.
 */
export function facesThatFit() {
  let room = FACES_BYTES
  return ({ pic }: { pic?: string }) => {
    if (!pic || pic.length > room) return undefined
    room -= pic.length
    return pic
  }
}
