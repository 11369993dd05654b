import { TessaryError } from '#packages/contracts'

/** In letters: a shorter word guards nothing, and may stand in others. */
const SHORTEST = 6
/** A link’s other values are words that answers need, as in the address of their next page. */
const SHORTEST_IN_LINK = 16
const IN_ITS_PLACE = '***'

/**
 * What a server answers, or how it failed, without the key that it was sent, nor one that stands in
 * its link. Some repeat them, and what they say is kept in runs, chats and logs.
 */
export async function withoutKey<Answer>(
  key: string | undefined,
  link: string | undefined,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const query = [...(URL.parse(link ?? '')?.searchParams.values() ?? [])]
  const forms = [
    ...[key ?? '', encodeURIComponent(key ?? '')].filter(({ length }) => length >= SHORTEST),
    ...query.filter(({ length }) => length >= SHORTEST_IN_LINK),
  ]
  if (forms.length === 0) return work()
  const cut = (text: string) =>
    forms.reduce((left, one) => left.replaceAll(one, IN_ITS_PLACE), text)
  try {
    const answer = await work()
    const json = JSON.stringify(answer)
    if (!forms.some((one) => json.includes(one))) return answer
    return JSON.parse(json, (_, value) => (typeof value === 'string' ? cut(value) : value))
  } catch (error) {
    if (error instanceof TessaryError && error.detail) error.detail = cut(error.detail)
    throw error
  }
}
