import type { FunctionContext } from '#packages/contracts'
import type { ModelViewName } from '#packages/parts/src/threed/viewer.ts'
import { notBuilt } from '../not-built.ts'
import type { RenderRecord, ThreedModel } from '../types/model.ts'

export interface RenderAsk {
  model: string
  kind: 'still' | 'turn'
  /** A still’s: 1024 or 2048. */
  size?: number
  view?: ModelViewName
}

export interface Rendered {
  model: ThreedModel
  render: RenderRecord
  line: string
}

/** A still or a turning clip of the version in use, into Studio’s Library where there is one. */
export async function render(ctx: FunctionContext, ask: RenderAsk): Promise<Rendered> {
  return notBuilt('render', ctx, ask)
}
