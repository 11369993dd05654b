const MOST_LETTERS = 32_000
const WAIT_MS = 5000

/** The beginning of what a service says when it refuses. It may say it without end. */
export async function refusalText({ body }: Response): Promise<string> {
  if (!body) return ''
  const reader = body.getReader()
  const giveUp = () => void reader.cancel().catch(() => {})
  const timer = setTimeout(giveUp, WAIT_MS)
  const decoder = new TextDecoder()
  let text = ''
  try {
    while (text.length < MOST_LETTERS) {
      const { done, value } = await reader.read()
      if (done) break
      text += decoder.decode(value, { stream: true })
    }
  } catch {
    // What came before the connection broke is told all the same.
  } finally {
    clearTimeout(timer)
    giveUp()
  }
  return text.slice(0, MOST_LETTERS)
}
