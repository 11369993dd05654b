import { usageText } from '../prices/usage-text.ts'
import type { MakingRunContext, ProviderOutput, ProviderResult } from '../types/run.ts'
import { failAsAsked } from './mock/failures.ts'
import { mockPictures } from './mock/pictures.ts'
import { mockSound } from './mock/sound.ts'
import { mockTexts, mockTokens } from './mock/texts.ts'
import { mockVideo } from './mock/video.ts'

/**
 * Makes the results on this computer, the same each time for a request, and "charges" the estimate.
 * "[mock:fail:input]" in a prompt has it fail as a service would; `mock/failures.ts` has them all.
 */
export async function runMock(ctx: MakingRunContext): Promise<ProviderResult> {
  const { task, params, estimate } = ctx
  await failAsAsked(ctx)
  const outputs = await mockOutputs(ctx)
  const tokens = task.output === 'text' ? mockTokens(ctx, outputs) : undefined
  return {
    outputs,
    cost: estimate,
    costSource: 'mock',
    usage: usageText(task, params, outputs.length, tokens),
  }
}

async function mockOutputs(ctx: MakingRunContext): Promise<ProviderOutput[]> {
  switch (ctx.task.output) {
    case 'image':
      return mockPictures(ctx)
    case 'video':
      return [await mockVideo(ctx)]
    case 'audio':
      return [await mockSound(ctx)]
    default:
      return mockTexts(ctx)
  }
}
