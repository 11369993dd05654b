import { basename } from 'node:path'
import type { Thing } from '#packages/contracts'
import type { SpaceOffer } from '../types.ts'
import { hostOf, isLink, isPath, pathOf } from './addresses.ts'

/** What a source is called that nobody gave a title. */
export function titleOf(
  kind: string,
  address: string,
  { thing, offer }: { thing?: Pick<Thing, 'title'>; offer?: SpaceOffer } = {},
): string {
  if (kind === 'thing') return thing?.title ?? address
  if (address === '') return ''
  if (offer?.title) return offer.title.replaceAll('{address}', () => address)
  if (isLink(address)) return hostOf(address)
  return isPath(address) ? basename(pathOf(address)) || address : address
}
