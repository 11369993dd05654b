import { type Card, isRecord, present } from '#packages/contracts'

/** What a step gets of a card; `own` says that the call had a run of its own. */
export function dataOf(
  { data, summary, made, open }: Pick<Card, 'data' | 'summary' | 'made' | 'open'>,
  own: boolean,
): { data: Record<string, unknown>; said?: string } {
  if (data === undefined || data === null) {
    return { data: present({ summary, made: own ? made : undefined, open }) }
  }
  const record = isRecord(data) ? data : Array.isArray(data) ? { items: data } : { value: data }
  return present({ data: record, said: summary || undefined })
}
