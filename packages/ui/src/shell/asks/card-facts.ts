import { type Ask, dateWords, isRecord, upperFirst } from '#packages/contracts'

export interface Fact {
  label: string
  value: string
}

/** What an offer’s card only tells the window. */
const NOT_SAID = ['element', 'connector', 'helper', 'provider', 'place', 'why', 'open']

/**
 * What an ask’s card holds, whatever function it is of: the person says yes to all of it. `text` is
 * what goes along word by word.
 */
export function readCard(card: Ask['card']): { title?: string; text?: string; facts: Fact[] } {
  if (!isRecord(card))
    return { facts: typeof card === 'string' ? [{ label: '', value: card }] : [] }
  const { title, text, ...others } = card
  const facts = Object.entries(others).flatMap(([key, value]) => {
    const words = NOT_SAID.includes(key) ? '' : wordsOf(value)
    return words ? { label: upperFirst(key.replaceAll('_', ' ')), value: words } : []
  })
  return { title: wordsOf(title) || undefined, text: wordsOf(text) || undefined, facts }
}

function wordsOf(value: unknown): string {
  if (Array.isArray(value)) return value.map(wordsOf).filter(Boolean).join(', ')
  if (isRecord(value)) return Object.values(value).map(wordsOf).filter(Boolean).join(' · ')
  if (typeof value === 'string') return timeWords(value) ?? value
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : ''
}

/** "2027-05-12T09:00:00Z" as the person reads it, with its weekday. */
function timeWords(value: string): string | undefined {
  if (!/^\d{4}-\d\d-\d\dT\d\d:\d\d/.test(value)) return undefined
  const time = Date.parse(value)
  if (Number.isNaN(time)) return undefined
  return dateWords(time, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  })
}
