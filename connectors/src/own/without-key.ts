import { TessaryError } from '#packages/contracts'

/** In letters: a shorter word guards nothing, and may stand in others. */
const SHORTEST = 6
const IN_ITS_PLACE = '***'

/**
 * What a server answers, or how it failed, without the key that it was sent, nor the query of its
 * link, which may hold one. Some repeat them, and what they say is kept in runs, chats and logs.
 */
export async function withoutKey<Answer>(
  key: string | undefined,
  link: string | undefined,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const query = link && URL.parse(link)?.search.slice(1)
  const forms = [key ?? '', encodeURIComponent(key ?? ''), query ?? ''].filter(
    ({ length }) => length >= SHORTEST,
  )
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
