import { usageText } from '../../prices/usage-text.ts'
import type { MakingRunContext, ProviderCall, ProviderResult } from '../../types/run.ts'
import { saveSound } from '../save-sound.ts'
import { postStream } from './post-stream.ts'
import { settleCost } from './settle-cost.ts'

export async function makeMusic(
  ctx: MakingRunContext,
  call: ProviderCall,
): Promise<ProviderResult> {
  const { task, params, signal } = ctx
  const { text, audio, transcript, cost, id, provider } = await postStream(ctx, call)
  if (!audio) {
    throw new Error(`The model didn't return any music${text && `: ${text.slice(0, 200)}`}`)
  }
  const { output } = await saveSound(audio, ctx)
  const words = transcript || text
  return {
    outputs: [words ? { ...output, text: words } : output],
    ...(await settleCost([{ cost, id, provider }], signal)),
    usage: usageText(task, params, 1),
  }
}
