import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { CaptureInput, CapturePrice } from '../types/capture.ts'

export async function priceOfCapture(input: CaptureInput): Promise<CapturePrice> {
  return notBuilt('priceOfCapture', input)
}

/** Makes a model from many photos or a video on this Mac, in the background. */
export async function startCapture(
  input: CaptureInput,
  ctx: FunctionContext,
): Promise<FunctionResult> {
  return notBuilt('startCapture', input, ctx)
}
