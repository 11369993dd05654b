import { notBuilt } from '../../state/not-built.ts'
import type { MakingOutput, MakingRequest } from '../types/records.ts'
import type { OutputView } from '../types/views.ts'

export function outputView(request: MakingRequest, output: MakingOutput): OutputView {
  return notBuilt('showing results', request, output)
}

/** The places of results that are being made. */
export function placeholders(request: MakingRequest): OutputView[] {
  return notBuilt('showing results', request)
}
