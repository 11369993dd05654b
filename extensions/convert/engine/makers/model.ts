import { badInput, TessaryError } from '#packages/contracts'
import { convertState } from '../state/convert-state.ts'
import type { MadeBy, Making } from '../types/conversion.ts'
import type { ModelTo } from '../ways/formats.ts'

const EXPORT = 'threed.make_export'

/** Has the 3D app write a GLB as another kind. */
export async function makeModel(
  { ctx, facts, src, out, say }: Making,
  { to }: { to: ModelTo },
): Promise<MadeBy> {
  if (facts.format !== 'glb') {
    throw badInput(`${facts.name} isn’t a GLB.`, { fix: 'Pick a .glb file.' })
  }
  if (!modelCan()) throw new TessaryError('3D isn’t here to write it.', { status: 409 })
  say('3D is writing it')
  const { state, summary, error } = await ctx.call(EXPORT, { file: src, format: to, out })
  if (state === 'done') return {}
  throw new TessaryError(summary || '3D couldn’t write it.', {
    fix: error?.fix,
    detail: error?.detail,
  })
}

/** Whether the 3D app is here to export. */
export function modelCan(): boolean {
  return convertState().e.registry.get(EXPORT) !== undefined
}
