import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { LIGHTS } from '../models/lights-of.ts'
import { paintedPage } from '../viewer/painted-page.ts'
import { inScratch } from './in-scratch.ts'
import { takeFile } from './take-file.ts'

const GLB = 'model.glb'

/** Lends the page of a model to the painter, with its GLB as it is at this moment. */
export function withPage<Result>(
  { glb, lights = LIGHTS }: { glb: string; lights?: ModelLights },
  work: (page: string) => Promise<Result>,
): Promise<Result> {
  return inScratch(async (folder) => {
    const page = join(folder, 'page.html')
    takeFile(glb, join(folder, GLB))
    await writeFile(page, await paintedPage(GLB, { lights }))
    return work(page)
  })
}
