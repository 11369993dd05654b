/** In the order in which every list of all targets names them. */
export const TARGETS = [
  'desktop',
  'tablet',
  'mobile',
  'phone-app',
  'tablet-app',
  'desktop-app',
] as const
export type TargetId = (typeof TARGETS)[number]

/** Targets of one family share their files. */
export const FAMILIES = ['web', 'phone-app', 'tablet-app', 'desktop-app'] as const
export type Family = (typeof FAMILIES)[number]

export type DeviceFrame = 'none' | 'browser' | 'phone' | 'tablet' | 'window'

export interface Target {
  id: TargetId
  name: string
  family: Family
  /** What it is, for the person. */
  line: string
  /** The same inside a sentence. */
  noun: string
  input: 'mouse' | 'touch' | 'mouse, keys'
  /** The screen in CSS pixels. */
  w: number
  h: number
  /** Nothing hovers. */
  touch: boolean
  /** Pictured with a mobile browser’s viewport. */
  mobile: boolean
  chrome: DeviceFrame
  /** Pixels that the status bar and the home indicator cover in its frame. */
  safe: { top: number; bottom: number }
}

export const TARGET: Readonly<Record<TargetId, Target>> = {
  desktop: {
    id: 'desktop',
    name: 'Desktop',
    family: 'web',
    line: 'The website on a computer, at 1440',
    noun: 'the website on a computer',
    input: 'mouse',
    w: 1440,
    h: 900,
    touch: false,
    mobile: false,
    chrome: 'none',
    safe: { top: 0, bottom: 0 },
  },
  tablet: {
    id: 'tablet',
    name: 'Tablet',
    family: 'web',
    line: 'The same website on a tablet, at 834',
    noun: 'the website on a tablet',
    input: 'touch',
    w: 834,
    h: 1112,
    touch: true,
    mobile: true,
    chrome: 'none',
    safe: { top: 0, bottom: 0 },
  },
  mobile: {
    id: 'mobile',
    name: 'Mobile',
    family: 'web',
    line: 'The same website on a phone, at 390',
    noun: 'the website on a phone',
    input: 'touch',
    w: 390,
    h: 780,
    touch: true,
    mobile: true,
    chrome: 'browser',
    safe: { top: 0, bottom: 0 },
  },
  'phone-app': {
    id: 'phone-app',
    name: 'Phone app',
    family: 'phone-app',
    line: 'A native iPhone app: its own patterns and controls',
    noun: 'a native iPhone app',
    input: 'touch',
    w: 390,
    h: 844,
    touch: true,
    mobile: true,
    chrome: 'phone',
    safe: { top: 47, bottom: 34 },
  },
  'tablet-app': {
    id: 'tablet-app',
    name: 'Tablet app',
    family: 'tablet-app',
    line: 'A native iPad app: a sidebar or a split view',
    noun: 'a native iPad app',
    input: 'touch',
    w: 834,
    h: 1194,
    touch: true,
    mobile: true,
    chrome: 'tablet',
    safe: { top: 24, bottom: 20 },
  },
  'desktop-app': {
    id: 'desktop-app',
    name: 'Desktop app',
    family: 'desktop-app',
    line: 'A Mac app in its own window: a sidebar, a toolbar, dense rows',
    noun: 'a Mac app',
    input: 'mouse, keys',
    w: 1280,
    h: 800,
    touch: false,
    mobile: false,
    chrome: 'window',
    safe: { top: 0, bottom: 0 },
  },
}

export function isTarget(value: unknown): value is TargetId {
  return TARGETS.some((id) => id === value)
}

/** The target that a function’s caller names; "tablet" is the website on a tablet. */
export function asTarget(value: unknown): TargetId | undefined {
  if (isTarget(value)) return value
  if (value === 'website') return 'desktop'
  if (value === 'phone') return 'phone-app'
  return undefined
}

export function familyOf(target: TargetId): Family {
  return TARGET[target].family
}

export function ofFamily(targets: readonly TargetId[], family: Family): TargetId[] {
  return targets.filter((target) => familyOf(target) === family)
}

/** "Desktop, Tablet and Mobile". */
export function namesOf(targets: readonly TargetId[]): string {
  const names = targets.map((target) => TARGET[target].name)
  const last = names.pop() ?? ''
  return names.length > 0 ? `${names.join(', ')} and ${last}` : last
}

/** The targets of a description from before it listed them; there "tablet" was the tablet app. */
export function targetsFromOld(target: unknown, sizes: unknown): TargetId[] {
  if (target === 'phone') return ['phone-app']
  if (target === 'tablet') return ['tablet-app']
  if (isTarget(target)) return [target]

  const targets = (Array.isArray(sizes) ? sizes : []).flatMap((size): TargetId[] => {
    if (size === 'phone') return ['mobile']
    return size === 'desktop' || size === 'tablet' ? [size] : []
  })
  return targets.length > 0 ? [...new Set(targets)] : ['desktop']
}

const OWN_FILE = new RegExp(`^(.+?)\\.(${FAMILIES.join('|')})\\.([a-z]+)$`)

/** "src/screens/Learn.phone-app.tsx" is Learn, phone-app and tsx. */
export function splitFile(path: string): { base: string; family?: Family; ext: string } {
  const name = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1)
  const [, base, family, ext] = OWN_FILE.exec(name) ?? []
  if (base && family && ext) return { base, family: family as Family, ext }

  const dot = name.lastIndexOf('.')
  return dot > 0 ? { base: name.slice(0, dot), ext: name.slice(dot + 1) } : { base: name, ext: '' }
}
