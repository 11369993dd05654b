import { statSync } from 'node:fs'
import { perEngine } from '#packages/engine'
import { partsOfGlb } from '../glb/parts-of-glb.ts'
import { glbHead } from '../models/glb-head.ts'
import { threed } from '../models/threed.ts'
import type { ModelPart } from '../types/glb.ts'
import type { ThreedModel } from '../types/model.ts'

/** By model: the parts read last, and of which file. */
const latest = perEngine(() => new Map<string, { file: string; parts: ModelPart[] }>())

/** The parts of the version in use, read from the JSON of its GLB alone. */
export function partsNow({ id, folder, current }: ThreedModel): ModelPart[] {
  if (!current) return []
  const path = threed().files.path(`${folder}/model.glb`)
  const file = `${current} ${statSync(path, { throwIfNoEntry: false })?.size}`
  const before = latest().get(id)
  if (before?.file === file) return before.parts
  const parts = partsOfGlb(glbHead(path))
  latest().set(id, { file, parts })
  return parts
}
