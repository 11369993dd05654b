/** "a", "a and b", "a, b and c". */
export function listed(names: readonly string[]): string {
  return joined(names, 'and')
}

/** "a", "a or b", "a, b or c". */
export function either(names: readonly string[]): string {
  return joined(names, 'or')
}

/** "1 level", "3 levels". */
export function counted(count: number, one: string, many: string): string {
  return `${count} ${count === 1 ? one : many}`
}

function joined(names: readonly string[], word: string): string {
  if (names.length < 2) return names.join('')
  return `${names.slice(0, -1).join(', ')} ${word} ${names.at(-1)}`
}
