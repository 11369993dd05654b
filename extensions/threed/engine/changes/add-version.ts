import { TessaryError } from '#packages/contracts'
import { drawCard } from '../make/draw-card.ts'
import { glbFacts } from '../models/glb-facts.ts'
import { type ChangedModel, keepVersion, type NewVersion } from '../models/keep-version.ts'

/** Keeps a GLB as the next version and puts it in use. */
export async function addVersion(
  id: string,
  glb: Uint8Array,
  version: NewVersion,
): Promise<ChangedModel> {
  const facts = glbFacts(glb)
  if (!facts) throw new TessaryError('What came out isn’t a model.')
  const changed = await keepVersion(id, { glb, facts, version: () => version })
  drawCard(id)
  return changed
}
