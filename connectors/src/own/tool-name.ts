const MOST = 60

/** Any text as the last part of a function’s name. */
export function toolName(text: string): string {
  return namePart(text) || 'tool'
}

/** The same, but empty for a text without letters or digits. */
export function namePart(text: string): string {
  return text
    .replace(/([a-z0-9])([A-Z])/g, '$1_$2')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, MOST)
}

/** Gives each name once: one that is taken gets "_2" until it is free. */
export function uniqueNames() {
  const names = new Set<string>()
  return (name: string) => {
    let free = name
    while (names.has(free)) free += '_2'
    names.add(free)
    return free
  }
}
