import { Clock, Ids } from './seams.ts'

/** The endings given out in the latest millisecond: a million ids at once hold some of them twice. */
const latest = { at: 0, endings: new Set<string>() }

/**
 * A new id for a record of ours: the prefix, "-", the time in base 36 and six hexadecimal
 * digits, as in "run-mfx2k9qa4f09c1". Whoever must know an id of ours in a text relies on this
 * form: nothing after the "-" but letters and digits.
 */
export function makeId(prefix: string) {
  const at = Clock.now()
  return `${prefix}-${at.toString(36)}${Ids.real() ? newEnding(at) : Ids.hex(3)}`
}

/** Only for the secure source: a swapped one must give the same ids at each replay. */
function newEnding(at: number) {
  if (latest.at !== at) latest.endings.clear()
  latest.at = at
  let ending = Ids.hex(3)
  while (latest.endings.has(ending)) ending = Ids.hex(3)
  latest.endings.add(ending)
  return ending
}
