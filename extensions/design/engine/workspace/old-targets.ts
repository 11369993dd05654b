import { ofFamily, TARGETS, type TargetId } from '#packages/parts/src/design/devices.ts'

/*
 * Designs were once drawn for a `target` and for `settings.sizes`, and a screen said its own size in
 * its code.
 */

const FROM_TARGET: Readonly<Record<string, TargetId>> = {
  phone: 'phone-app',
  tablet: 'tablet-app',
  'desktop-app': 'desktop-app',
}

const FROM_SIZE: Readonly<Record<string, TargetId>> = {
  desktop: 'desktop',
  tablet: 'tablet',
  phone: 'mobile',
}

/** By the size that a screen says: its target, and the ending of the file that is its alone. */
export const FROM_OWN = {
  website: { target: 'desktop', ending: 'web' },
  phone: { target: 'phone-app', ending: 'phone-app' },
  tablet: { target: 'tablet-app', ending: 'tablet-app' },
  'desktop-app': { target: 'desktop-app', ending: 'desktop-app' },
} as const

export function targetsFrom(target: unknown, sizes: unknown): TargetId[] {
  const own = valueIn(FROM_TARGET, target)
  if (own) return [own]
  const fromSizes = (Array.isArray(sizes) ? sizes : []).map((size) => valueIn(FROM_SIZE, size))
  const targets = TARGETS.filter((id) => fromSizes.includes(id))
  return targets.length > 0 ? targets : ['desktop']
}

/** Adds targets; the website’s only where there is none yet, since its widths share their files. */
export function withMore(base: readonly TargetId[], more: readonly TargetId[]): TargetId[] {
  const targets = [...base]
  for (const target of TARGETS) {
    if (!more.includes(target) || targets.includes(target)) continue
    if (target === 'desktop' && ofFamily(targets, 'web').length > 0) continue
    targets.push(target)
  }
  return targets
}

function valueIn<Value>(table: Readonly<Record<string, Value>>, key: unknown): Value | undefined {
  return typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined
}
