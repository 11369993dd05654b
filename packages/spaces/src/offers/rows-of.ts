import { isRecord, present } from '#packages/contracts'
import type { OfferRow, SpaceOffer } from '../types.ts'
import { render } from './render.ts'

/** The rows to pick from in a list function’s answer. */
export function rowsOf({ row: template }: SpaceOffer, data: unknown): OfferRow[] {
  if (!Array.isArray(data) || !template) return []
  return data.filter(isRecord).flatMap((row) => {
    const words = (part = '') => (part && render(part, row)) || undefined
    const address = words(template.address)
    if (!address) return []
    const when = template.when === undefined ? undefined : row[template.when]
    return present<OfferRow>({
      address,
      title: words(template.title) ?? address,
      line: (template.line ?? [])
        .map((part) => render(part, row, true))
        .filter(Boolean)
        .join(' · '),
      when: typeof when === 'number' || (typeof when === 'string' && when) ? when : undefined,
      tag: words(template.tag),
      private: template.private !== undefined && row[template.private] ? true : undefined,
      email: words(template.email)?.toLowerCase(),
      group: words(template.group),
    })
  })
}
