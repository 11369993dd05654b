import { isRecord } from '#packages/contracts'
import type { SpaceOffer } from '../types.ts'
import { render, said } from './render.ts'

/** What a space keeps of a read function’s answer; without an offer, in the plainest words. */
export function textOf(
  offer: SpaceOffer | undefined,
  data: unknown,
  summary = '',
): { title?: string; text: string } {
  if (Array.isArray(data)) {
    const line = (row: unknown) => {
      if (!isRecord(row)) return said(row)
      return offer?.text === undefined ? members(row).join(', ') : render(offer.text, row)
    }
    return { text: data.map(line).filter(Boolean).join('\n') }
  }
  if (!isRecord(data)) return { text: summary }

  const { text, title, name } = data
  const titled = typeof title === 'string' && title !== '' ? { title } : undefined
  if (typeof text === 'string') return { ...titled, text }
  return {
    ...(titled ?? (typeof name === 'string' && { title: name })),
    text: [summary, ...members(data)].filter(Boolean).join('\n'),
  }
}

/** "<member>: <value>" for each that has something. */
function members(row: Record<string, unknown>): string[] {
  return Object.entries(row).flatMap(([member, value]) => {
    const words = said(value)
    return words === '' ? [] : `${member}: ${words}`
  })
}
