import { RunwareError, runwareFailure, runwareRequest } from '#packages/models'
import type { MakingRunContext } from '../../types/run.ts'
import { VideoFailed } from '../video-failed.ts'
import { takeTime } from './take-time.ts'

/** What services said when they failed. `charged` is there for a job that had been taken. */
const FAILURES: Record<string, { ms: number; charged?: number; message: string }> = {
  input: {
    ms: 800,
    message: `OpenRouter: HTTP 400: ${JSON.stringify({
      error: {
        code: 'InputImageSensitiveContentDetected',
        message:
          "The request failed because the input image 'content[2]' may contain sensitive information. Request id: 0217mock",
      },
    })}`,
  },
  refs: {
    ms: 2500,
    charged: 0,
    message:
      'Video generation failed: Video references were rejected by content moderation. Submit a new request with different references.',
  },
  output: {
    ms: 4000,
    charged: 0,
    message: 'Video generation failed: Generated video rejected by content moderation.',
  },
  copyright: {
    ms: 4000,
    charged: 0,
    message:
      'Video generation failed: The request failed because the output audio may be related to copyright restrictions. Request id: 0217mock',
  },
  provider: {
    ms: 1500,
    charged: 0,
    message: 'Runware: lumaai responded with HTTP 422. Additional information below.',
  },
  ratelimit: {
    ms: 600,
    message:
      'OpenRouter: Provider returned error (Google AI Studio): it is temporarily rate-limited upstream. Please retry shortly.',
  },
}

/** What Runware answered with the status 400. Its client reads them as it does any answer. */
const RUNWARE_ERRORS: Record<string, Record<string, unknown>> = {
  'runware-width': {
    code: 'invalidWidth',
    message:
      'Invalid value for width parameter. Width must be one of 864, 960, 1248, 1280, 1504, 1920.',
    parameter: 'width',
    type: 'integer',
    taskType: 'videoInference',
  },
  'runware-refused': {
    code: 'providerError',
    message: 'ByteDance responded with HTTP 400. Additional information below.',
    taskType: 'videoInference',
    responseContent: JSON.stringify({
      error: {
        code: 'InputImageSensitiveContentDetected',
        message:
          'The request failed because the input image may contain real person. Request id: 0217mock',
      },
    }),
  },
}

/** Fails as the prompt’s "[mock:fail:<name>]" says, if it has one. */
export async function failAsAsked(ctx: MakingRunContext) {
  const name = /\[mock:fail:([a-z-]+)\]/.exec(ctx.run.prompt)?.[1] ?? ''
  const error = Object.hasOwn(RUNWARE_ERRORS, name) && RUNWARE_ERRORS[name]
  if (error) await failAsRunware(ctx, error)

  const failure = Object.hasOwn(FAILURES, name) && FAILURES[name]
  if (!failure) return
  const { ms, charged, message } = failure
  await takeTime(ctx, ms)
  throw charged === undefined ? new Error(message) : new VideoFailed(message, charged)
}

async function failAsRunware(ctx: MakingRunContext, error: Record<string, unknown>) {
  await takeTime(ctx, 900)
  const fetch = async () => Response.json({ errors: [error] }, { status: 400 })
  try {
    await runwareRequest('mock', [{ taskType: 'videoInference' }], { fetch, signal: ctx.signal })
  } catch (refusal) {
    if (!(refusal instanceof RunwareError)) throw refusal
    throw Object.assign(refusal, { failure: runwareFailure(refusal, 'send') })
  }
  throw new Error("Runware's mock answer didn't fail")
}
