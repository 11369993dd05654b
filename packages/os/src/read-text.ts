/*
 * What others send may never end. Whoever reads an answer whole does it by these.
 */

/** In bytes: the longest known API descriptions have 12 million. */
const MOST = 50_000_000

/** A response’s text. Throws for one of more bytes: it would fill the engine’s memory. */
export async function readText({ body, bodyUsed }: Response, most = MOST): Promise<string> {
  if (bodyUsed) throw new TypeError('the answer was already read')
  if (!body) return ''
  const decoder = new TextDecoder()
  let text = ''
  let bytes = 0
  // The other half of a clone may never be read, and cancelling waits for both.
  for await (const piece of body.values({ preventCancel: true })) {
    bytes += piece.length
    if (bytes > most) break
    text += decoder.decode(piece, { stream: true })
  }
  if (bytes <= most) return text + decoder.decode()
  void body.cancel().catch(() => {})
  throw new Error(`the answer is longer than ${most / 1e6} million bytes`)
}

/** A fetch whose responses read their `text` and `json` so. A `body` has no limit: it may be a file. */
export function fetchWithin(fetch: typeof globalThis.fetch): typeof globalThis.fetch {
  return async (link, init) => readsWithin(await fetch(link, init))
}

/** The response with another body, which is read as that of `fetchWithin`. */
export function withBody(response: Response, body: ReadableStream<Uint8Array>): Response {
  const other = new Response(body, response)
  return readsWithin(Object.defineProperty(other, 'url', { value: response.url }))
}

function readsWithin(response: Response): Response {
  return Object.assign(response, {
    text: () => readText(response),
    json: async () => JSON.parse(await readText(response)),
    clone: () => readsWithin(Response.prototype.clone.call(response)),
  })
}
