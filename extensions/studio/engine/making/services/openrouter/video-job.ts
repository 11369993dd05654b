import { isRecord } from '#packages/contracts'
import { AiError } from './ai-error.ts'
import { nonEmptyText } from './non-empty-text.ts'
import { readError } from './read-error.ts'
import { call } from './request.ts'
import { costIn } from './send-paid.ts'

export interface VideoJob {
  id: string
  generationId?: string
  status: string
  /** How many videos. */
  outputs: number
  /** US dollars. */
  cost?: number
  error?: string
  errorCode?: string
}

export async function videoStatus(id: string, signal: AbortSignal): Promise<VideoJob> {
  const path = `/videos/${encodeURIComponent(id)}`
  const answer = await call<Record<string, unknown>>(path, { auth: true, signal })
  // An error may come with a good status.
  if (!answer.status && isRecord(answer.error)) {
    const { message, failure } = readError(Number(answer.error.code) || 502, JSON.stringify(answer))
    throw new AiError(`OpenRouter: ${message}`, { failure })
  }
  return toJob(answer, id)
}

export function toJob(answer: Record<string, unknown>, id = ''): VideoJob {
  const { error, unsigned_urls: links } = answer
  const details = isRecord(error) ? error : {}
  const code = details.code ?? undefined
  return {
    id: nonEmptyText(answer.id) ?? id,
    generationId: nonEmptyText(answer.generation_id),
    status: nonEmptyText(answer.status) ?? 'pending',
    outputs: Array.isArray(links) ? Math.max(1, links.length) : 1,
    cost: costIn(answer),
    error: nonEmptyText(error) ?? nonEmptyText(details.message),
    errorCode: code === undefined ? undefined : String(code),
  }
}
