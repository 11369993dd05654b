/** A program may name anything, and comparing costs its length times that of each name. */
const LONGEST = 100

/** The nearest names, the nearest first; of equally near ones in the order of the alphabet. */
export function nearest(wanted: string, names: Iterable<string>, count: number): string[] {
  return [...names]
    .map((name) => ({ name, far: closeness(wanted, name) }))
    .sort((a, b) => a.far - b.far || a.name.localeCompare(b.name))
    .slice(0, count)
    .map(({ name }) => name)
}

/** The one name that is near enough to offer in place of a wrong one. */
export function closeTo(wanted: string, names: Iterable<string>): string | undefined {
  const [name] = nearest(wanted, names, 1)
  if (name === undefined) return undefined
  const most = wanted.length < 4 ? 1 : Math.max(2, Math.floor(wanted.length / 3))
  return distance(wanted, name) <= most ? name : undefined
}

/** How far a name is, where its owner’s prefix may be left out. */
function closeness(wanted: string, name: string): number {
  const bare = name.slice(name.indexOf('.') + 1)
  return Math.min(distance(wanted, name), distance(wanted, bare) + (wanted.includes('.') ? 0 : 1))
}

/** How many characters to insert, delete or replace. */
function distance(from: string, to: string): number {
  const a = from.slice(0, LONGEST)
  const b = to.slice(0, LONGEST)
  let above = Array.from({ length: b.length + 1 }, (_, column) => column)
  for (let row = 1; row <= a.length; row += 1) {
    const current = [row]
    for (let column = 1; column <= b.length; column += 1) {
      const replaced = (above[column - 1] ?? 0) + (a[row - 1] === b[column - 1] ? 0 : 1)
      const shorter = Math.min(above[column] ?? 0, current[column - 1] ?? 0) + 1
      current.push(Math.min(replaced, shorter))
    }
    above = current
  }
  return above.at(-1) ?? 0
}
