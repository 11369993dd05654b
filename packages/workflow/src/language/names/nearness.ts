import type { CompileContext } from '../context.ts'

/** A program may name anything, and comparing costs its length times that of each name. */
const LONGEST = 100

/** So many problems of a compile get names offered: each compares all of them. */
const MOST_OFFERS = 20

/** The nearest names, the nearest first; of equally near ones in the order of the alphabet. */
export function nearest(
  { problems }: Pick<CompileContext, 'problems'>,
  wanted: string,
  names: Iterable<string>,
  count: number,
): string[] {
  if (problems.length >= MOST_OFFERS) return []
  const closest: { name: string; far: number }[] = []
  for (const name of names) {
    const far = closeness(wanted, name)
    const further = closest.findIndex(
      (other) => far < other.far || (far === other.far && name.localeCompare(other.name) < 0),
    )
    closest.splice(further < 0 ? closest.length : further, 0, { name, far })
    if (closest.length > count) closest.pop()
  }
  return closest.map(({ name }) => name)
}

/** The one name that is near enough to offer in place of a wrong one. */
export function closeTo(
  context: Pick<CompileContext, 'problems'>,
  wanted: string,
  names: Iterable<string>,
): string | undefined {
  const [name] = nearest(context, wanted, names, 1)
  if (name === undefined) return undefined
  const most = wanted.length < 4 ? 1 : Math.max(2, Math.floor(Math.min(wanted.length, LONGEST) / 3))
  return distance(wanted, name) <= most ? name : undefined
}

/** How far a name is, where its owner’s prefix may be left out. */
function closeness(wanted: string, name: string): number {
  const whole = distance(wanted, name)
  const dot = name.indexOf('.')
  if (dot < 0) return whole
  return Math.min(whole, distance(wanted, name.slice(dot + 1)) + (wanted.includes('.') ? 0 : 1))
}

/** How many characters to insert, delete or replace. */
function distance(from: string, to: string): number {
  const a = from.slice(0, LONGEST)
  const b = to.slice(0, LONGEST)
  const row = new Uint8Array(b.length + 1)
  for (let j = 1; j <= b.length; j += 1) row[j] = j
  for (let i = 0; i < a.length; i += 1) {
    let diagonal = i
    row[0] = i + 1
    for (let j = 1; j <= b.length; j += 1) {
      const above = row[j] ?? 0
      const replaced = diagonal + (a.charCodeAt(i) === b.charCodeAt(j - 1) ? 0 : 1)
      row[j] = Math.min(replaced, above + 1, (row[j - 1] ?? 0) + 1)
      diagonal = above
    }
  }
  return row[b.length] ?? 0
}
