/**
 * The one JSON text of a value: members sorted, those without a value left out. Keys and seals are
 * digests of it.
 */
export function canonical(value: unknown): string {
  return jsonOf(value) ?? 'null'
}

function jsonOf(value: unknown): string | undefined {
  if (Array.isArray(value)) return `[${value.map(canonical).join(',')}]`
  if (!isPlain(value)) return JSON.stringify(value)
  const members: string[] = []
  for (const name of Object.keys(value).sort()) {
    const json = jsonOf(value[name])
    if (json !== undefined) members.push(`${JSON.stringify(name)}:${json}`)
  }
  return `{${members.join(',')}}`
}

/** A date and the like write themselves. Somebody’s JSON may have a member of that name. */
export function isPlain(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false
  return !('toJSON' in value) || typeof value.toJSON !== 'function'
}
