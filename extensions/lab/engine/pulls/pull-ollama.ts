import { expectedFailure, isRecord, messageOf, TessaryError } from '#packages/contracts'
import { OLLAMA } from '#packages/models'
import type { GoingPull } from '../types/pulls.ts'
import type { CountedRun } from '../types/runs.ts'
import { progress } from './progress.ts'
import { reach } from './reach.ts'

/**
 * Has Ollama pull a model into its own store; gives the bytes of its layers. No silence is too long: it
 * checks a big model without a word. https://github.com/ollama/ollama/blob/main/docs/api.md#pull-a-model
 */
export async function pullOllama(
  run: CountedRun & { signal: AbortSignal },
  pull: GoingPull,
): Promise<number> {
  const { body, ok, status } = await reach(`${OLLAMA}/api/pull`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ model: pull.plan.id, stream: true }),
    signal: run.signal,
  }).catch((error) => {
    throw expectedFailure(error) ?? failure(`Ollama didn’t start the pull (${messageOf(error)}).`)
  })
  if (!ok || !body) throw failure(`Ollama didn’t start the pull (${status}).`)

  const layers = new Map<string, { total: number; completed: number }>()
  const sumOf = (which: 'total' | 'completed') =>
    [...layers.values()].reduce((sum, layer) => sum + layer[which], 0)
  const tell = progress(run, pull.plan.bytes, pull)
  let isWhole = false
  for await (const line of linesOf(body)) {
    const news: unknown = JSON.parse(line)
    if (!isRecord(news)) continue
    if (news.error) throw failure(`Ollama: ${String(news.error)}`)
    if (typeof news.digest === 'string') {
      const { total, completed } = news
      layers.set(news.digest, { total: Number(total) || 0, completed: Number(completed) || 0 })
      tell(sumOf('completed'))
    } else if (news.status === 'success') isWhole = true
    else if (news.status) run.line(`Ollama: ${String(news.status)}`)
  }
  if (!isWhole) {
    throw failure(
      'Ollama’s pull ended before it was all here.',
      'Pull it again: Ollama goes on from where it was.',
    )
  }
  const bytes = sumOf('total')
  tell(bytes, true)
  return bytes
}

/** Those that say something; the last may have no end. */
async function* linesOf(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder()
  let rest = ''
  try {
    for await (const bytes of body) {
      const lines = (rest + decoder.decode(bytes, { stream: true })).split('\n')
      rest = lines.pop() ?? ''
      yield* lines.filter((line) => line.trim())
    }
  } catch {
    // Ollama was quit: that is an end, too.
  }
  rest += decoder.decode()
  if (rest.trim()) yield rest
}

function failure(line: string, fix?: string) {
  return new TessaryError(line, { ...(fix && { fix }), status: 502 })
}
