import { isRecord } from '#packages/contracts'
import { usageText } from '../../prices/usage-text.ts'
import type { SoundPart } from '../../types/media.ts'
import type { MakingRunContext, ProviderCall, ProviderResult } from '../../types/run.ts'
import { costIn, postJson } from './send-paid.ts'
import { type PaidCall, settleCost } from './settle-cost.ts'

/** Speech as text, a request for each part of the sound. */
export async function writeDown(
  ctx: MakingRunContext,
  calls: ProviderCall[],
  parts: readonly SoundPart[],
): Promise<ProviderResult> {
  const { task, params, signal } = ctx
  const texts: string[] = []
  const paid: PaidCall[] = []
  for (const [index, call] of calls.entries()) {
    const { json, generationId } = await postJson(ctx, call)
    texts.push(transcriptLines(json, parts[index]?.offset ?? 0))
    paid.push({ cost: costIn(json), id: generationId })
    ctx.progress((index + 1) / calls.length)
  }
  const text = texts.join('\n').trim()
  if (!text) throw new Error('No speech was found')
  return {
    outputs: [{ kind: 'text', text }],
    ...(await settleCost(paid, signal)),
    usage: usageText(task, params, 1),
  }
}

/** A line for each segment, with the time at which it begins in the whole sound. */
function transcriptLines({ segments, text }: Record<string, unknown>, offset: number): string {
  if (!Array.isArray(segments) || segments.length === 0) {
    return typeof text === 'string' ? text.trim() : ''
  }
  return segments
    .filter(isRecord)
    .map(
      ({ start, text }) => `[${clockAt(offset + Number(start ?? 0))}] ${String(text ?? '').trim()}`,
    )
    .join('\n')
}

/** "10:05" */
function clockAt(seconds: number): string {
  const whole = Math.floor(seconds)
  return [Math.floor(whole / 60), whole % 60].map((part) => String(part).padStart(2, '0')).join(':')
}
