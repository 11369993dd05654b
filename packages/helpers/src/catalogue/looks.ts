import { delimiter } from 'node:path'
import { present } from '#packages/contracts'
import { findOnPath } from '#packages/os'
import { Clock } from '#packages/store/light.ts'
import { learnedOnce } from '../shared/learned.ts'
import { placeFolders } from '../shared/place-folders.ts'
import { scriptEnv } from '../shared/script-env.ts'
import type { CatalogueOptions } from './catalogue.ts'
import { helperOf } from './table.ts'
import type { Catalogue, CatalogueDetection, HelperRow } from './types.ts'

const KEPT_MS = 60_000
const VERSION_MS = 15_000

/** Looks for the helpers’ programs. An answer is kept for a minute, and callers share a look. */
export function helperLooks({
  drivers,
  programs,
  home,
  env = process.env,
}: CatalogueOptions): Pick<Catalogue, 'detect' | 'forget'> {
  const looks = new Map<string, { at: number; found: Promise<CatalogueDetection> }>()

  const versions = learnedOnce(async (bin) => {
    const options = { env: scriptEnv(bin, env, { home, env }), waitMs: VERSION_MS }
    const { out } = await programs.read(bin, ['--version'], options)
    return /\d+(\.\d+)+/.exec(out)?.[0]
  })

  async function look(row: HelperRow): Promise<CatalogueDetection> {
    const driver = row.drive === 'driven' ? drivers[row.id] : undefined
    const detection = driver ? await driver.detect() : lookFor(row, env)
    if (!detection.bin) return detection
    await versions.ask(detection.bin)
    return present({ ...detection, version: versions.known(detection.bin) })
  }

  return {
    detect(id) {
      const row = helperOf(id)
      if (!row) return Promise.resolve({ state: 'not_installed' })
      const lastLook = looks.get(id)
      if (lastLook && Clock.now() - lastLook.at < KEPT_MS) return lastLook.found
      const detection = look(row).catch((): CatalogueDetection => ({ state: 'not_installed' }))
      looks.set(id, { at: Clock.now(), found: detection })
      return detection
    },
    forget: (id) => void looks.delete(id),
  }
}

function lookFor({ bin, places = [] }: HelperRow, env: NodeJS.ProcessEnv): CatalogueDetection {
  const PATH = [env.PATH, ...places.flatMap((place) => placeFolders(place))].join(delimiter)
  for (const program of bin) {
    const path = findOnPath(program, { env: { ...env, PATH } })
    if (path) return { state: 'installed', bin: path }
  }
  return { state: 'not_installed' }
}
