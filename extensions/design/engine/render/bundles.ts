import { type Family, familyOf, type TargetId } from '#packages/parts/src/design/devices.ts'
import { Clock } from '#packages/store'
import type { ScreenBundle } from '../types/rendering.ts'
import { buildBundle } from './build-bundle.ts'
import { bundleKey } from './bundle-key.ts'
import { startBundle } from './contexts.ts'
import { renderer } from './renderer.ts'

/** What failed for want of time or memory may go well later; at once it would hold all up. */
const RETRY_MS = 60_000

/** All screens and components of a target’s family, built and started. */
export async function bundleOf(dir: string, target: TargetId): Promise<ScreenBundle> {
  return bundleIn(dir, familyOf(target))
}

/**
 * What one screen is drawn with. One screen that fails doesn’t keep the others from being drawn:
 * each is then built alone.
 */
export async function bundleFor(
  dir: string,
  target: TargetId,
  screen: string,
): Promise<ScreenBundle> {
  const whole = await bundleOf(dir, target)
  const works = whole.error === undefined && whole.evalError === undefined
  if (works || !whole.screens.includes(screen)) return whole
  return bundleIn(dir, whole.family, screen)
}

/** Lets go of all that was built from a folder, and ends its process. */
export function forget(dir: string) {
  const { processes } = renderer()
  dropBelow(dir)
  processes.end(dir)
}

/** The same bundle for as long as the sources stay the same. */
function bundleIn(dir: string, family: Family, only?: string): Promise<ScreenBundle> {
  const { bundles } = renderer()
  const slot = [dir, family, ...(only ? [only] : [])].join('\n')
  const key = bundleKey(dir, family)
  const last = bundles.get(slot)
  const building = last?.key === key ? last.building : buildAndStart(dir, key, family, slot, only)
  bundles.set(slot, { key, building, used: Clock.now() })
  return building
}

async function buildAndStart(
  dir: string,
  key: string,
  family: Family,
  slot: string,
  only?: string,
): Promise<ScreenBundle> {
  const { after, bundles } = renderer()
  const letGo = () => {
    if (bundles.get(slot)?.key === key) bundles.delete(slot)
  }
  try {
    const bundle = await buildBundle(dir, key, family, only)
    // It may hold files as they were only meanwhile, and the old ones may come back.
    if (bundleKey(dir, family) !== key) letGo()
    if (bundle.error !== undefined) {
      if (!bundle.problems) after(RETRY_MS, 'design: letting go of what broke the bundler', letGo)
      return bundle
    }

    const { how, text } = await startBundle(dir, bundle)
    if (how === 'start late' || how === 'start lost') {
      after(RETRY_MS, 'design: letting go of what didn’t start', letGo)
    }
    if (how !== 'said') {
      return { ...bundle, evalError: only ? text : `The design didn’t start: ${text}` }
    }
    if (!only) dropBelow(slot)
    return bundle
  } catch (error) {
    letGo()
    throw error
  }
}

function dropBelow(slot: string) {
  const { bundles } = renderer()
  for (const other of bundles.keys()) if (other.startsWith(`${slot}\n`)) bundles.delete(other)
}
