/** In bytes: the longest known API descriptions have 12 million. */
const MOST = 50_000_000

/** A response’s text. Throws for one that would fill the engine’s memory. */
export async function readText({ body }: Response): Promise<string> {
  const decoder = new TextDecoder()
  let text = ''
  let bytes = 0
  for await (const piece of body ?? []) {
    bytes += piece.length
    if (bytes > MOST) throw new Error(`the answer is longer than ${MOST / 1e6} million bytes`)
    text += decoder.decode(piece, { stream: true })
  }
  return text + decoder.decode()
}
