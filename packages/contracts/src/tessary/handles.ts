/**
 * Whether it can name a person on the relay. "self" can’t: one’s own chat goes by that name,
 * and a friend called so would share it.
 */
export function isHandle(value: unknown): value is string {
  return typeof value === 'string' && value !== 'self' && /^[a-z0-9._]{3,24}$/.test(value)
}

/** Whether it can name a group, which is known by the hash of its first change. */
export function isGroupId(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
}

/** The handle that somebody typed, with or without its "@". */
export function readHandle(text: string): string | undefined {
  const handle = text.trim().replace(/^@/, '').toLowerCase()
  return isHandle(handle) ? handle : undefined
}

/** The first of the pinned handles that could be mistaken for this one. */
export function lookAlikeOf(handle: string, pinned: readonly string[]): string | undefined {
  return pinned.find((other) => looksLike(handle, other))
}

/** Whether one handle could be mistaken for the other. A handle isn’t its own look-alike. */
export function looksLike(a: string, b: string): boolean {
  if (a === b) return false
  const [bonesA, bonesB] = [skeleton(a), skeleton(b)]
  if (bonesA === bonesB || hasOneMore(bonesA, bonesB) || hasOneMore(bonesB, bonesA)) return true
  return lead(a) === bonesB || lead(b) === bonesA
}

/** What the eye keeps of a handle. */
function skeleton(text: string): string {
  return text
    .toLowerCase()
    .replaceAll('rn', 'm')
    .replaceAll('0', 'o')
    .replace(/[1i]/g, 'l')
    .replace(/(.)\1+/g, '$1')
}

function hasOneMore(longer: string, shorter: string): boolean {
  if (longer.length !== shorter.length + 1) return false
  let at = 0
  while (at < shorter.length && longer[at] === shorter[at]) at++
  return longer.slice(at + 1) === shorter.slice(at)
}

/** "lake" of "lake_99". */
function lead(text: string): string | undefined {
  const end = text.search(/[._]/)
  return end < 0 ? undefined : skeleton(text.slice(0, end))
}
